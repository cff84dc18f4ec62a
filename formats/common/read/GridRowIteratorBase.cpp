/*
 * Delivers a row whole, or clears it and throws. A grid without rows or columns counts as one
 * pixel of 0, which is delivered without asking readRow.
 */
#include "formats/common/read/GridRowIteratorBase.h"

#include <algorithm>
#include <vector>

#include "formats/common/CodecSupport.h"

namespace CodecSupport {

// A count below 1 makes both 1: 0 rows of 50 columns become 1 by 1.
GridRowIteratorBase::GridRowIteratorBase(int rows, int columns, int pixelBytes)
    : RowIteratorBase(columns > 0 ? std::max(rows, 1) : 1,
                      rows > 0 ? std::max(columns, 1) : 1,
                      checkedSize({rows > 0 ? std::max(columns, 1) : 1, pixelBytes})),
      isEmpty_(rows < 1 || columns < 1) {}

void GridRowIteratorBase::getRow(Orvi::DataBuffer* buffer) {
  std::span<std::uint8_t> const pixels(buffer->dataPtr(),
                                       static_cast<std::size_t>(buffer->numBytes()));
  bool const exists = currentRow_ < rows_;
  if (exists && !isEmpty_) {
    // A shorter buffer gets what it has room for.
    std::vector<std::uint8_t> whole(buffer->numBytes() < rowBytes_ ? rowBytes_ : 0);
    if (readRow(currentRow_, whole.empty() ? pixels : whole)) {
      if (!whole.empty()) std::copy_n(whole.begin(), pixels.size(), pixels.begin());
      return;
    }
  }
  std::ranges::fill(pixels, 0);
  // The one row of an empty grid is no error, but a second one is.
  if (!exists || !isEmpty_) failCorrupt();
}

}  // namespace CodecSupport
