/*
 * Decodes rows on demand and in order into one buffer, from which requests are answered.
 */
#include "formats/common/read/CodedRowIterator.h"

#include <algorithm>

#include "core/base/DataBuffer.h"

namespace CodecSupport {

CodedRowIterator::CodedRowIterator(int rows, int columns, int rowBytes)
    : RowIteratorBase(rows, columns, rowBytes), row_(rowBytes) {}

void CodedRowIterator::getRow(Orvi::DataBuffer* row) {
  try {
    // After rows 0 to 2, asking for 5 decodes 3, 4 and 5; asking for 2 again only copies.
    for (; decodedRows_ <= std::min(currentRow_, rows_ - 1); ++decodedRows_)
      decodeRow(row_);
  } catch (...) {
    std::fill_n(row->dataPtr(), rowBytes_, 0);
    throw;
  }
  std::ranges::copy(row_, row->dataPtr());
}

bool CodedRowIterator::beginReadingRows() {
  currentRow_ = decodedRows_ = 0;
  return restart();
}

}  // namespace CodecSupport
