#pragma once

#include "core/base/DataModelAttributes.h"
#include "core/blit/RowStitcher.h"

namespace Orvi {

/// Writes runs of a row down a column.
class PixelColumnCopier {
 public:
  virtual ~PixelColumnCopier() = default;

  /// Pixels in a row of the destination, and the column that is written.
  virtual void setDestinationIncrement(int rowPixels, int column) = 0;
  virtual void copy(unsigned char* dst, int dstRow, unsigned char* src, int srcOffset,
                    int count) = 0;
};

}  // namespace Orvi

extern "C" {

/// `TopToBottom` keeps the order, every other progression puts the last pixel at the top.
/// Null for a pixel size that doesn't exist.
Orvi::PixelColumnCopier* newPixelColumnCopier(
    Orvi::DataModelAttributes::BitsPerPixel bitsPerPixel,
    Orvi::RowStitcher::Progression progression);
}
