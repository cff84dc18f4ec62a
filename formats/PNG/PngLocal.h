#pragma once

#include "formats/PNG/PngProperties.h"

/// The names of the properties, and which of them a frame has.
namespace PngLocal {

enum Text : unsigned int {
  TransparencyText = 11103,
  DensityText = 11107,
  BackgroundText = 11135,
};

/// The number of the text; 0 for what is no identifier.
unsigned int nameText(PngFormatCodec::PngIdentifier identifier);
bool getPropertyName(PngFormatCodec::PngIdentifier identifier, Orvi::StringBuffer& name);
/// Knows density, transparency and colour, and answers false for these too.
bool getPropertyName(Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier,
                     Orvi::StringBuffer& name);

/// What an open file lists.
void addPngProperties(png_struct_def* png, png_info_def* info,
                      PngPropertySetIterator& set);
/// What an open file gives when it is asked by name.
void addNamedProperties(png_struct_def* png, png_info_def* info,
                        PngPropertySetIterator& set);

/// What a frame to be written lists.
void createPngProperties(int colorType, PngPropertySetIterator& set);
/// What it gives when it is asked by name.
void createNamedProperties(int colorType, PngPropertySetIterator& set);

}  // namespace PngLocal
