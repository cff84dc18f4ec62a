#include "core/file/ReadRowProviderImp.h"

#include <cstring>
#include <utility>

#include "core/file/FileDescriptorException.h"

namespace Orvi {

ReadRowProviderImp::ReadRowProviderImp(RowIteratorInterface* rows, DataModel const* model,
                                       std::shared_ptr<ReadImageFileFrameInterface> frame)
    : frame_(std::move(frame)), rows_(rows), model_(model->clone()) {
  size_.width = rows_->numColumns();
  size_.height = rows_->numRows();
  if (!rows_->beginReadingRows())
    throw new FileDescriptorException(AsciiStringBuffer("FileReadDescriptorImp::read"),
                                      FileDescriptorException::NoRows);
  rowsRemaining_ = rows_->numRows();
}

ReadRowProviderImp::~ReadRowProviderImp() {
  try {
    rows_->doneReadingRows();
  } catch (ORVIException* thrown) {
    delete thrown;
  } catch (...) {
    // The rows are delivered; what the codec can't tidy up is no reason to end the host.
  }
}

void ReadRowProviderImp::getNextRow(DataBuffer& row) {
  clearPadding(row);  // codecs write the pixels only
  try {
    rows_->getRow(&row);
  } catch (...) {
    // Who draws the row all the same draws no rests of other pictures.
    std::memset(row.dataPtr(), 0, row.numBytes());
    throw;
  }
  --rowsRemaining_;
  if (rowsRemaining_ > 0) rows_->incrementRowPointer();
}

int ReadRowProviderImp::rowsRemaining() { return rowsRemaining_; }

Size ReadRowProviderImp::size() const { return size_; }

DataModel const* ReadRowProviderImp::dataModel() const { return model_.get(); }

}  // namespace Orvi
