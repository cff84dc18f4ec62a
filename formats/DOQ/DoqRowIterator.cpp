#include "formats/DOQ/DoqRowIterator.h"

DoqRowIterator::DoqRowIterator(FormatStreamIo* stream, int rows, int columns,
                               std::int64_t dataOffset, int pixelBytes)
    : RawRowIterator(*stream, rows, columns,
                     CodecSupport::checkedSize({columns, pixelBytes})),
      dataOffset_(dataOffset) {}

std::int64_t DoqRowIterator::rowStart(int bands) const {
  return dataOffset_ + std::int64_t{currentRow_} * columns_ * bands;
}

DoqRowIteratorGray::DoqRowIteratorGray(FormatStreamIo* stream, int rows, int columns,
                                       std::int64_t dataOffset)
    : DoqRowIterator(stream, rows, columns, dataOffset, 1) {}

void DoqRowIteratorGray::getRow(Orvi::DataBuffer* row) {
  readPixels(rowStart(1), 1, *row);
}

DoqRowIteratorRgbPixelInterleaved::DoqRowIteratorRgbPixelInterleaved(
    FormatStreamIo* stream, int rows, int columns, std::int64_t dataOffset)
    : DoqRowIterator(stream, rows, columns, dataOffset, 4) {}

void DoqRowIteratorRgbPixelInterleaved::getRow(Orvi::DataBuffer* row) {
  readRgbPixels(rowStart(3), *row);
}
