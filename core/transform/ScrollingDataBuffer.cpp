/*
 * Keeps a fixed number of rows in one block and scrolls by rotating the pointers to them, so that
 * no row bytes are moved.
 */
#include "core/transform/ScrollingDataBuffer.h"

#include <algorithm>
#include <new>

#include "core/base/ORVIException.h"

namespace Orvi {

ScrollingDataBuffer::ScrollingDataBuffer(int rows, int bytesPerRow) {
  set(rows, bytesPerRow);
}

int ScrollingDataBuffer::numBytes() const { return bytesPerRow_; }

unsigned char* ScrollingDataBuffer::dataPtr() {
  return rows_.empty() ? nullptr : rows_.back();
}

unsigned char const* ScrollingDataBuffer::dataPtr() const {
  return rows_.empty() ? nullptr : rows_.back();
}

void ScrollingDataBuffer::set(int rows, int bytesPerRow) {
  // Emptied first, so that a size below 1 or a failed allocation leaves a buffer without rows.
  rows_.clear();
  block_.reset();
  bytesPerRow_ = 0;
  if (rows < 1 || bytesPerRow < 1) return;
  block_.reset(new (std::nothrow) unsigned char[std::size_t(rows) * bytesPerRow]);
  if (!block_) throw new ORVIException(AsciiStringBuffer("Allocation failed!"));
  bytesPerRow_ = bytesPerRow;
  for (int i = 0; i < rows; ++i)
    rows_.push_back(block_.get() + std::size_t(i) * bytesPerRow);
}

void ScrollingDataBuffer::scroll() {
  // Without rows nothing is rotated, as stepping past the end of an empty vector isn't allowed.
  std::rotate(rows_.begin(), rows_.begin() + (rows_.empty() ? 0 : 1), rows_.end());
}

}  // namespace Orvi
