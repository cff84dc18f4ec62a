#pragma once

#include "core/base/DataModelAttributes.h"
#include "core/base/ImagePixel.h"

namespace Orvi {

/// Writes runs of a source row into rows or columns of tiles.
/// Offsets and counts are pixels.
class RowSplitter {
 public:
  enum Progression : int {
    LeftToRight = 0,
    RightToLeft = 1,
    /// Down a destination column, the first pixel at the top.
    TopToBottom = 2,
    /// Down a destination column, the last pixel at the top.
    BottomToTop = 3
  };

  virtual ~RowSplitter() = default;

  /// Mirrored progressions read from the right end, so `width` counts.
  virtual void setSourceRow(unsigned char* src, int width) = 0;
  /// Columns only: pixels in a row of the destination, and the column that is written.
  virtual void setDestinationIncrement(int rowPixels, int column) = 0;
  /// `dstOffset` is the first destination pixel; for columns the first destination row.
  /// `srcOffset` counts the pixels of the source row already written, also when mirrored.
  virtual void copy(unsigned char* dst, int dstOffset, int srcOffset, int count) = 0;
};

}  // namespace Orvi

extern "C" {

/// Null for a pixel size that doesn't exist; an unknown progression mirrors rows.
/// Opaque splitters into columns of 8 to 128 bits are `ColumnSplitter`s. For transparent
/// ones a zero bit or the key's value leaves the destination as it was; they mirror
/// within each `copy`, except those of single bits. With a key of 8-bit RGBA pixels are
/// laid over the destination by their alpha; that of the key is the least that the
/// destination has.
Orvi::RowSplitter* newRowSplitter(Orvi::DataModelAttributes::BitsPerPixel bitsPerPixel,
                                  Orvi::RowSplitter::Progression progression,
                                  bool transparent, Orvi::ImagePixel const* key);

/// For rows of 8-bit RGBA: `blend` from 0, the destination, to 255, the source.
/// In a transparent one each source pixel takes part by its alpha. `key` isn't read.
Orvi::RowSplitter* newBlendingRowSplitter(Orvi::RowSplitter::Progression progression,
                                          int blend, bool transparent,
                                          Orvi::ImagePixel const* key);
}
