/*
 * Lets a codec pull rows from a provider through a buffer of one row. beginReadingRows must come
 * first, as it fetches row 0; getRow only copies the buffer, and incrementRowPointer fetches the
 * next row and answers whether to go on.
 */
#include "core/file/RowProviderToRowIterator.h"

#include <cstdint>
#include <cstring>

#include "core/session/ORVISession.h"

namespace Orvi {

RowProviderToRowIterator::RowProviderToRowIterator(RowProviderInterface* provider)
    : provider_(provider) {
  Size const size = provider_->size();
  numRows_ = size.height;
  numColumns_ = size.width;
  std::int64_t const bits =
      DataModel::bitsPerPixel(provider_->dataModel()->bitsPerPixel());
  // Rounded up to whole bytes: 10 pixels of 1 bit take (10 + 7) / 8 = 2. The product is 64 bits
  // wide, so wide rows don't overflow it.
  rowBytes_ = static_cast<int>((bits * numColumns_ + 7) / 8);
  row_.setSize(provider_->bytesPerRow());
  progressInterval_ = numRows_ > 100 ? numRows_ / 100 : 1;
}

RowProviderToRowIterator::~RowProviderToRowIterator() = default;

int RowProviderToRowIterator::rowBytes() { return rowBytes_; }

void RowProviderToRowIterator::getRow(DataBuffer* row) {
  std::memcpy(row->dataPtr(), row_.dataPtr(), rowBytes_);
}

bool RowProviderToRowIterator::incrementRowPointer() {
  ++rowsDelivered_;
  // Some codecs move on after the last row too.
  if (rowsDelivered_ < numRows_) provider_->getNextRow(row_);
  // The call that finds the counter full reports instead of counting: 1000 rows have an interval
  // of 10 and report at 11, 22 and so on.
  if (rowsSinceReport_ < progressInterval_)
    ++rowsSinceReport_;
  else
    report(rowsDelivered_);
  return continue_;
}

int RowProviderToRowIterator::numRows() { return numRows_; }

int RowProviderToRowIterator::numColumns() { return numColumns_; }

bool RowProviderToRowIterator::beginReadingRows() {
  rowsDelivered_ = 0;
  if (numRows_ > 0) provider_->getNextRow(row_);
  return true;
}

void RowProviderToRowIterator::doneReadingRows() {
  // A codec may leave out the move after its last row, so 4 moves complete 5 rows. A cancelled or
  // unfinished image gets no final report.
  bool const isComplete = continue_ && rowsDelivered_ + 1 >= numRows_;
  if (provider_ && isComplete && lastReport_ < numRows_) report(numRows_);
  provider_.reset();
}

void RowProviderToRowIterator::report(int rowsDone) {
  rowsSinceReport_ = 0;
  lastReport_ = rowsDone;
  if (gpSession && gpSession->hasRegisteredCallback())
    continue_ = gpSession->progressCallback()->onProcessRow(rowsDone, numRows_);
}

}  // namespace Orvi
