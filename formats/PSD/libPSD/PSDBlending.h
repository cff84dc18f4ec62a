#pragma once

#include "formats/PSD/libPSD/PSDLayerMeta.h"

namespace tenv::libPSD {

/// Blends the planes of a layer, which cover `bounds`, into those of a canvas, by a
/// PSDBlendMode. The layer's alpha is multiplied by the opacity where it lies on the
/// canvas. A canvas without alpha gets an opaque plane, for the caller to free().
bool PSDBlendLayers(unsigned char* red, unsigned char* green, unsigned char* blue,
                    unsigned char* alpha, float opacity, LRect bounds, int blendMode,
                    unsigned int canvasWidth, unsigned int canvasHeight,
                    unsigned char*& canvasRed, unsigned char*& canvasGreen,
                    unsigned char*& canvasBlue, unsigned char*& canvasAlpha);

/// Hue, saturation and lightness run from 0 to 1.
void TransformRGBToHSL(unsigned int r, unsigned int g, unsigned int b, double& h,
                       double& s, double& l);
void TransformHSLToRGB(double h, double s, double l, unsigned char& r, unsigned char& g,
                       unsigned char& b);

/// Packs planes into pixels with red in the lowest byte; opaque when `alpha` is null.
/// Both answer `count`.
int PSDInterleaveImageData(int count, unsigned char const* red,
                           unsigned char const* green, unsigned char const* blue,
                           unsigned char const* alpha, unsigned int* out,
                           bool premultiply);
int PSDInterleaveImageData16(int count, unsigned short const* red,
                             unsigned short const* green, unsigned short const* blue,
                             unsigned short const* alpha, unsigned int* out,
                             bool premultiply);

}  // namespace tenv::libPSD
