#include "core/file/SkippingRowProvider.h"

#include "core/file/FileDescriptorException.h"

namespace Orvi {

void SkippingRowProvider::skipNextRow() {
  --rowsRemaining_;
  skips_ = true;
}

void SkippingRowProvider::getNextRow(DataBuffer& row) {
  int const next = size().height - rowsRemaining_;
  if (skips_ || next == regionEnd_) {
    // After a gap others are likely, so that codecs which read ahead would do it in vain.
    int const left = size().height - next;
    rowsAhead_ = skips_ ? 1 : rowsAhead_ > left / 2 ? left : 2 * rowsAhead_;
    regionEnd_ = next + rowsAhead_;
    region_.setStart(next, 0);
    region_.setEnd(regionEnd_ - 1, size().width - 1);
    if (!region_.beginReadingRows())
      throw new FileDescriptorException(
          AsciiStringBuffer("FileReadDescriptorImp::scaledRead"),
          FileDescriptorException::NoRows);
    skips_ = false;
  }
  ReadRowProviderImp::getNextRow(row);
}

}  // namespace Orvi
