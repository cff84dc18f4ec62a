/*
 * Delivers the rows of a frame, or of a later mip level that has the scaled size, without
 * resampling. beginReadingRows settles the level and the region, getRow decodes a new band once
 * the current row has reached the end of the last one, and doneReadingRows lets the band go.
 */
#include "formats/DDS/DDSRowIterator.h"

#include <algorithm>
#include <utility>

#include "formats/common/CodecSupport.h"
#include "formats/DDS/DDSFilter/BlockDecoders.h"

DDSRowIterator::DDSRowIterator(std::shared_ptr<DDS::DDSFilter const> filter, int rows,
                               int columns, int level)
    : RegionRowIteratorBase(rows, columns, static_cast<int>(filter->BytesPerRow(level))),
      filter_(std::move(filter)),
      frameLevel_(level),
      level_(level) {}

// Searches from the frame's own level on, comparing stacked heights. For six faces of 256 x 256, a
// scaled size of 128 x 768 finds level 1.
int DDSRowIterator::wantedLevel() const {
  int level = frameLevel_;
  while (scaledSize_ && level < filter_->MipLevels() &&
         *scaledSize_ != Orvi::Size(filter_->Width(level),
                                    filter_->Height(level) * filter_->NumSurfaces(level)))
    ++level;
  return level;
}

int DDSRowIterator::rowBytes() {
  int const level = wantedLevel();
  return level < filter_->MipLevels() ? static_cast<int>(filter_->BytesPerRow(level))
                                      : rowBytes_;
}

int DDSRowIterator::numRows() {
  return scaledSize_ ? scaledSize_->height : RegionRowIteratorBase::numRows();
}

int DDSRowIterator::numColumns() {
  return scaledSize_ ? scaledSize_->width : RegionRowIteratorBase::numColumns();
}

void DDSRowIterator::setScaledSize(Orvi::Size const& size) { scaledSize_ = size; }

void DDSRowIterator::resetScaleFactor() { scaledSize_.reset(); }

bool DDSRowIterator::beginReadingRows() {
  wanted_ = {};
  // An empty band makes the first getRow decode, so no row of an earlier pass or another level is
  // delivered.
  bandStart_ = bandEnd_ = 0;
  level_ = wantedLevel();
  if (!filter_->HoldsLevel(level_)) CodecSupport::failCorrupt("NULL data");
  if (numRows() < 1 || numColumns() < 1) return false;
  currentRow_ = scaledSize_ ? 0 : startRow_;
  wanted_ = {currentRow_, scaledSize_ ? 0 : startColumn_, numRows(), numColumns()};
  return true;
}

void DDSRowIterator::doneReadingRows() {
  band_ = {};
  bandStart_ = bandEnd_ = 0;
}

void DDSRowIterator::readBand() {
  int const rowsLeft = wanted_.row + wanted_.rows - currentRow_;
  if (rowsLeft < 1) CodecSupport::failCorrupt("NULL data");
  int const height = filter_->Height(level_);
  int const row = currentRow_ % height;
  // A band ends at the edge of a block, a surface or the region, whichever comes first. With
  // blocks of 4 and surfaces 10 high, row 18 is row 8 of surface 1, and only 2 rows are read.
  int const rows =
      std::min({DDS::blockEdge - row % DDS::blockEdge, height - row, rowsLeft});
  // Both ends are set before a read that may throw, so after a failure the band counts as empty.
  bandEnd_ = bandStart_ = currentRow_;
  band_.resize(std::size_t{1} * rows * wanted_.columns * filter_->BytesPerPixel());
  if (!filter_->ReadPixels(level_, currentRow_ / height,
                           {row, wanted_.column, rows, wanted_.columns}, band_.data()))
    CodecSupport::failCorrupt("NULL data");
  bandEnd_ += rows;
}

void DDSRowIterator::getRow(Orvi::DataBuffer* row) {
  if (currentRow_ >= bandEnd_) readBand();
  // readBand leaves at least one row, so this never divides by zero.
  std::size_t const bytes = band_.size() / (bandEnd_ - bandStart_);
  std::copy_n(&band_[(currentRow_ - bandStart_) * bytes], bytes, row->dataPtr());
}
