/*
 * Decodes run-length codes into rows of one byte a pixel. restart puts a reader at the first code,
 * and each decodeRow goes on where the row before stopped, so rows can only be decoded in order.
 * What one row leaves for the next is kept in members: the rest of a run or block, the rows and
 * column of a jump, and whether the row ended without a code.
 */
#include "formats/BMP/BmpRLERowIterator.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "core/base/DataBuffer.h"
#include "formats/common/CodecSupport.h"

namespace {

/// What follows a count of 0. Larger values are blocks of that many pixels.
enum Escape : std::uint8_t { EndOfLine = 0, EndOfBitmap = 1, Jump = 2 };

}  // namespace

BmpRLERowIterator::BmpRLERowIterator(Orvi::SeekableDataStreamInterface& stream,
                                     BmpHeader const& header, int rowBytes)
    : CodedRowIterator(static_cast<int>(header.rows()), static_cast<int>(header.width),
                       rowBytes),
      stream_(stream),
      isNibbles_(header.compression == BmpHeader::Rle4),
      dataOffset_(header.dataOffset) {}

bool BmpRLERowIterator::restart() {
  codes_.emplace(stream_, dataOffset_);
  emptyRows_ = jumpColumn_ = 0;
  rest_ = {};
  wasFull_ = atEndOfBitmap_ = false;
  return true;
}

bool BmpRLERowIterator::incrementRowPointer() {
  return currentRow_ < rows_ && CodedRowIterator::incrementRowPointer();
}

// Pixels beyond the right edge are dropped with 4-bit codes but kept in rest_ for the next row
// with 8-bit codes. A 4-bit run alternates its two halves, high one first: 0x12 with a count of 3
// gives 1, 2, 1.
int BmpRLERowIterator::writeRun(int column, int count, std::uint8_t value) {
  int const fitting = std::min(count, columns_ - column);
  if (isNibbles_) {
    std::uint8_t const pair[2] = {static_cast<std::uint8_t>(value >> 4),
                                  static_cast<std::uint8_t>(value & 15)};
    for (int i = 0; i < fitting; ++i) row_[column + i] = pair[i % 2];
  } else {
    std::fill_n(row_.begin() + column, fitting, value);
    rest_ = {count - fitting, true, value, false};
  }
  return column + fitting;
}

int BmpRLERowIterator::writeBlock(int column, int count) {
  int const fitting = std::min(count, columns_ - column);
  if (isNibbles_) {
    std::uint8_t pair = 0;
    for (int i = 0; i < fitting; ++i) {
      if (i % 2 == 0) pair = codes_->take();
      row_[column + i] = i % 2 == 0 ? pair >> 4 : pair & 15;
    }
    // Blocks are padded to 2 bytes. Of 5 pixels in 4 bytes, 3 that fit take 2 bytes, and the other
    // 2 must be skipped to reach the next code.
    codes_->skip((count + 3) / 4 * 2 - (fitting + 1) / 2);
  } else {
    for (int i = 0; i < fitting; ++i) row_[column + i] = codes_->take();
    bool const isPadded = count % 2 != 0;
    // The padding byte lies behind the pixels that are still to come, so it can only be skipped
    // here if none are left; otherwise writeRest does it.
    rest_ = {count - fitting, false, 0, isPadded};
    if (rest_.pixels == 0 && isPadded) codes_->skip(1);
  }
  return column + fitting;
}

int BmpRLERowIterator::writeRest(int column) {
  int const fitting = std::min(rest_.pixels, columns_ - column);
  for (int i = 0; i < fitting; ++i)
    row_[column + i] = rest_.isRun ? rest_.value : codes_->take();
  rest_.pixels -= fitting;
  if (rest_.pixels == 0 && rest_.isPadded) codes_->skip(1);
  return column + fitting;
}

/// Some programs also encode what pads a plain row to a multiple of four bytes, whatever
/// it holds. Only the end of line behind it tells it from pixels of the next row.
void BmpRLERowIterator::dropPadding() {
  // Looks ahead without taking anything, so that giving up leaves codes and rest_ untouched. In a
  // row 5 pixels wide, a run of 8 leaves a rest of 3; padding becomes 0, and if an end of line
  // follows, the rest is dropped. A rest of 4 is too long for padding and goes on in the next row.
  int padding = (isNibbles_ ? 7 : 3) - rest_.pixels;
  std::size_t codes = 0;
  if (rest_.pixels > 0 && !rest_.isRun) codes = rest_.pixels + rest_.isPadded;
  while (padding >= 0) {
    int const count = codes_->ahead(codes).value_or(0);
    int const value = codes_->ahead(codes + 1).value_or(EndOfBitmap);
    codes += 2;
    if (count > 0) {
      padding -= count;
    } else if (value > Jump) {
      padding -= value;
      codes += isNibbles_ ? (value + 3) / 4 * 2 : (value + 1) / 2 * 2;
    } else {
      if (value != EndOfLine) return;
      // Stops in front of the end of line, which decodeCodes then passes over because wasFull_ is
      // set.
      codes_->skip(codes - 2);
      rest_ = {};
      return;
    }
  }
}

void BmpRLERowIterator::decodeRow(std::span<std::uint8_t> row) {
  row_ = row;
  std::ranges::fill(row_, 0);
  if (emptyRows_ > 0) {
    --emptyRows_;
    return;
  }
  if (codes_) decodeCodes();
  if (!codes_ || codes_->hasEnded()) CodecSupport::failCorrupt();
}

void BmpRLERowIterator::decodeCodes() {
  int column = std::exchange(jumpColumn_, 0);
  // A full row is mostly followed by an end of line that says nothing new.
  bool skipsEndOfLine = std::exchange(wasFull_, false);
  if (rest_.pixels > 0) {
    column = writeRest(column);
    skipsEndOfLine = false;
  }
  while (column < columns_ && !atEndOfBitmap_) {
    int const count = codes_->take();
    std::uint8_t const value = codes_->take();
    if (codes_->hasEnded()) return;
    if (count > 0) {
      column = writeRun(column, count, value);
    } else if (value == EndOfLine) {
      // After a full row of 4 pixels, the first end of line only closes that row; a second one
      // right behind it makes an empty row.
      if (!skipsEndOfLine) return;
    } else if (value == EndOfBitmap) {
      atEndOfBitmap_ = true;
      return;
    } else if (value == Jump) {
      int const right = codes_->take();
      int const up = codes_->take();
      // Limited to the row width, so later writes can't start outside the row.
      column = std::min(columns_, column + right);
      if (up > 0) {
        // A jump of 4 right and 3 up from column 2 ends this row, passes 2 empty ones and goes on
        // at column 6 of the third.
        emptyRows_ = up - 1;
        jumpColumn_ = column;
        return;
      }
    } else {
      column = writeBlock(column, value);
    }
    skipsEndOfLine = false;
  }
  wasFull_ = column == columns_;
  if (wasFull_) dropPadding();
}
