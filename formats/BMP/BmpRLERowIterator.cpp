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
    : RowIteratorBase(static_cast<int>(header.rows()), static_cast<int>(header.width),
                      rowBytes),
      stream_(stream),
      isNibbles_(header.compression == BmpHeader::Rle4),
      dataOffset_(header.dataOffset) {}

bool BmpRLERowIterator::beginReadingRows() {
  codes_.emplace(stream_, dataOffset_);
  row_.resize(rowBytes_);
  rowsDone_ = emptyRows_ = jumpColumn_ = 0;
  rest_ = {};
  wasFull_ = atEndOfBitmap_ = false;
  decodeRow();
  return true;
}

void BmpRLERowIterator::getRow(Orvi::DataBuffer* row) {
  std::memcpy(row->dataPtr(), row_.data(), row_.size());
}

bool BmpRLERowIterator::incrementRowPointer() {
  if (rowsDone_ == rows_) return false;
  ++rowsDone_;
  decodeRow();
  return true;
}

void BmpRLERowIterator::doneReadingRows() {
  codes_.reset();
  row_ = {};
}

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
    int const bytes = (count + 1) / 2;
    for (int i = 0; i < bytes; ++i) {
      std::uint8_t const pair = codes_->take();
      if (2 * i < fitting) row_[column + 2 * i] = pair >> 4;
      if (2 * i + 1 < fitting) row_[column + 2 * i + 1] = pair & 15;
    }
    if (bytes % 2 != 0) codes_->take();
  } else {
    for (int i = 0; i < fitting; ++i) row_[column + i] = codes_->take();
    bool const isPadded = count % 2 != 0;
    rest_ = {count - fitting, false, 0, isPadded};
    if (rest_.pixels == 0 && isPadded) codes_->take();
  }
  return column + fitting;
}

int BmpRLERowIterator::writeRest(int column) {
  int const fitting = std::min(rest_.pixels, columns_ - column);
  for (int i = 0; i < fitting; ++i)
    row_[column + i] = rest_.isRun ? rest_.value : codes_->take();
  rest_.pixels -= fitting;
  if (rest_.pixels == 0 && rest_.isPadded) codes_->take();
  return column + fitting;
}

/// Some programs also encode the up to three zeros that pad a plain row. These are no
/// pixels of the next row.
void BmpRLERowIterator::dropPadding() {
  int const padding = (4 - columns_ % 4) % 4;
  bool const isRest = rest_.pixels > 0;
  int const pixels = isRest ? rest_.pixels : codes_->ahead(0).value_or(0);
  int const value = isRest ? rest_.value : codes_->ahead(1).value_or(0);
  if (pixels == 0 || pixels > padding || value != 0 || (isRest && !rest_.isRun)) return;
  std::size_t const codes = isRest ? 0 : 2;
  if (codes_->ahead(codes) != 0 || codes_->ahead(codes + 1) != EndOfLine) return;
  codes_->skip(codes);
  rest_ = {};
}

void BmpRLERowIterator::decodeRow() {
  std::fill(row_.begin(), row_.end(), 0);
  if (emptyRows_ > 0) {
    --emptyRows_;
    return;
  }
  int column = std::exchange(jumpColumn_, 0);
  // A full row is mostly followed by an end of line that says nothing new.
  bool skipsEndOfLine = std::exchange(wasFull_, false);
  if (rest_.pixels > 0) {
    column = writeRest(column);
    skipsEndOfLine = false;
  }
  while (column < columns_ && !atEndOfBitmap_ && !codes_->hasEnded()) {
    int const count = codes_->take();
    std::uint8_t const value = codes_->take();
    if (codes_->hasEnded()) return;
    if (count > 0) {
      column = writeRun(column, count, value);
    } else if (value == EndOfLine) {
      if (!skipsEndOfLine) return;
    } else if (value == EndOfBitmap) {
      atEndOfBitmap_ = true;
      return;
    } else if (value == Jump) {
      int const right = codes_->take();
      int const up = codes_->take();
      column = std::min(columns_, column + right);
      if (up > 0) {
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
