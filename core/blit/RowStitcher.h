#pragma once

#include "core/base/DataModelAttributes.h"
#include "core/base/ImagePixel.h"

namespace Orvi {

/// Fills a destination row from runs of source pixels, one `blit` after the other.
/// Offsets and counts are pixels unless bytes are named.
class RowStitcher {
 public:
  enum Progression : int {
    /// A source row, as it is.
    LeftToRight = 0,
    /// A source row, mirrored.
    RightToLeft = 1,
    /// A source column, its top at the left.
    TopToBottom = 2,
    /// A source column, its top at the right.
    BottomToTop = 3
  };

  virtual ~RowStitcher() = default;

  /// Rows: every later `blit` starts `k` rows of `rowBytes` further on.
  /// Columns: `rowBytes` lie between two source rows, and column `k` is read.
  virtual void setSourceIncrement(int rowBytes, int k) = 0;
  /// The range that the following `blit`s fill, from its left end or, mirrored, from its
  /// right.
  virtual void setDestination(unsigned char* dst, int start, int count) = 0;
  /// `offset` is the first source pixel; for columns the first source row.
  virtual void blit(unsigned char* src, int offset, int count) = 0;
};

}  // namespace Orvi

extern "C" {

/// Null for a pixel size or a progression that doesn't exist.
/// Opaque stitchers of columns of 8 to 128 bits are `ColumnStitcher`s. For transparent
/// ones a zero bit, the key's value or, at 32 bits with a key that isn't plain data, an
/// alpha of 0 leaves the destination as it was.
Orvi::RowStitcher* newRowStitcher(Orvi::DataModelAttributes::BitsPerPixel bitsPerPixel,
                                  Orvi::RowStitcher::Progression progression,
                                  bool transparent, Orvi::ImagePixel const* key);
}
