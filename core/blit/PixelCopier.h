#pragma once

#include "core/base/DataModelAttributes.h"
#include "core/base/ImagePixel.h"

namespace Orvi {

/// Copies and fills runs of pixels. Offsets and counts are pixels.
class PixelCopier {
 public:
  virtual ~PixelCopier() = default;

  virtual void copy(unsigned char* dst, int dstOffset, unsigned char* src, int srcOffset,
                    int count) = 0;
  /// Fills without a test for transparency. A single bit is set by any non-zero first
  /// byte.
  virtual void draw(unsigned char* dst, int dstOffset, ImagePixel value, int count) = 0;

  /// The same as `newPixelCopier`.
  static PixelCopier* construct(DataModelAttributes::BitsPerPixel bitsPerPixel,
                                bool transparent, ImagePixel const* key);
};

}  // namespace Orvi

extern "C" {

/// Null for a pixel size that doesn't exist.
/// A transparent one leaves out zero bits or the key's value. With a key of 8-bit RGBA in
/// that order it lays pixels over the destination by their alpha; that of the key is the
/// least that the destination has.
Orvi::PixelCopier* newPixelCopier(Orvi::DataModelAttributes::BitsPerPixel bitsPerPixel,
                                  bool transparent, Orvi::ImagePixel const* key);

/// For 8-bit RGBA: `blend` from 0, the destination, to 255, the source.
/// In a transparent one each source pixel takes part by its alpha. `key` isn't read.
Orvi::PixelCopier* newPixelBlender(int blend, bool transparent,
                                   Orvi::ImagePixel const* key);
}
