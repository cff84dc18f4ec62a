/*
 * Reads rows of one byte per pixel from a band file, using the row number times the row's byte
 * count as offset, and supplies zeros for rows the file doesn't store.
 */
#include "formats/FAST/FASTRowIterator.h"

#include <algorithm>

#include "formats/FAST/FASTDataSet.h"
#include "formats/FAST/FASTFileIO.h"

FASTRowIterator::FASTRowIterator(void* file, int rows, int columns, int rowBytes)
    : RawRowIterator(FASTFileIO::streamOf(file), rows, columns, rowBytes) {}

FASTRowIterator_8_8::FASTRowIterator_8_8(void* file, FASTDataSet const* dataSet,
                                         AdmHeader::_FASTBand const*, int rows,
                                         int columns, int rowBytes)
    : FASTRowIterator(file, rows, columns, rowBytes),
      storedRows_(dataSet ? dataSet->numStoredRows() : rows) {}

void FASTRowIterator_8_8::getRow(Orvi::DataBuffer* row) {
  // The product is taken in 64 bits, as a large band's offset can exceed an int.
  if (currentRow_ < storedRows_)
    readPixels(std::int64_t{currentRow_} * rowBytes_, 1, *row);
  else
    std::ranges::fill(pixelsOf(*row, 1), 0);
}
