/*
 * Delivers single rows from strips or tiles that are decoded as a whole. One row of neighbouring
 * blocks, as many as the region's columns touch, stays in the buffer, and readRow decodes anew
 * only when a row lies in other blocks. beginReadingRows works out which blocks these are and
 * keeps the buffer when they haven't changed.
 */
#include "formats/TIFF/TiffBlockRowIterator.h"

#include <algorithm>

TiffBlockRowIterator::TiffBlockRowIterator(TiffHandle& handle, TiffLayout const& layout,
                                           int sample)
    : TiffRowIterator(handle, layout), blocks_(handle, layout, sample) {
  blocks_.shorten();
  TiffBlockRowIterator::beginReadingRows();
}

bool TiffBlockRowIterator::beginReadingRows() {
  if (!TiffRowIterator::beginReadingRows()) return false;
  std::int64_t const width = blocks_.width();
  // With blocks 256 wide and columns 300 to 700, the first block begins at 256 and (701 - 256 +
  // 255) / 256 gives 2 blocks.
  std::int64_t const firstColumn = startColumn_ / width * width;
  std::int64_t const count = (endColumn_ + 1 - firstColumn + width - 1) / width;
  // Who leaves out rows begins anew with the next ones, which can lie in the same blocks.
  if (isReadable_ && firstColumn == firstColumn_ && count == count_) return true;
  if (count != count_) buffer_ = {};
  firstColumn_ = firstColumn;
  count_ = count;
  // No block begins at row -1, so the next readRow has to decode.
  firstRow_ = -1;
  isReadable_ = false;
  return true;
}

void TiffBlockRowIterator::readBlocks(std::int64_t firstRow) {
  bool const isNewMemory = buffer_.size() == 0;
  if (isNewMemory) buffer_ = TiffBuffer(count_ * blocks_.bytes());
  // Noted before decoding, so that blocks that fail aren't tried again for each of their rows.
  firstRow_ = firstRow;
  isReadable_ = true;
  std::uint8_t* block = buffer_.data();
  for (std::int64_t column = firstColumn_; column <= endColumn_ && isReadable_;
       column += blocks_.width(), block += blocks_.bytes())
    isReadable_ = blocks_.read(firstRow, column, block, isNewMemory);
}

bool TiffBlockRowIterator::readRow(std::int64_t row, std::uint8_t* pixels) {
  std::int64_t const line = row % blocks_.length();
  if (row - line != firstRow_) readBlocks(row - line);
  if (!isReadable_) return false;
  std::uint8_t const* block = buffer_.data();
  for (std::int64_t column = firstColumn_; column <= endColumn_;
       column += blocks_.width(), block += blocks_.bytes()) {
    // The first and last block can reach beyond the region. With a block at 256 and a region from
    // 300, delivery skips 44 pixels of the block and starts at pixel 0 of the row.
    std::int64_t const first = std::max<std::int64_t>(column, startColumn_);
    std::int64_t const end =
        std::min<std::int64_t>(column + blocks_.width(), endColumn_ + 1);
    blocks_.deliver(block, line, first - column, end - first, pixels,
                    first - startColumn_);
  }
  return true;
}
