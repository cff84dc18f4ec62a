/*
 * Decodes the whole picture to its four-byte pixels when reading begins, then converts just the
 * current row to floats in getRow.
 */
#include "formats/HDR/HDRRowIterator.h"

#include "formats/common/CodecSupport.h"

HDRRowIterator::HDRRowIterator(HDR::HDRLoader const& loader)
    : RowIteratorBase(loader.Height(), loader.Width(), loader.Width() * pixelBytes),
      loader_(loader) {}

bool HDRRowIterator::beginReadingRows() {
  // Frees the old pixels first; otherwise a second reading would hold two pictures at once.
  pixels_.reset();
  pixels_ = loader_.LoadRGBE();
  if (!pixels_) CodecSupport::failCorrupt("NULL data");
  return RowIteratorBase::beginReadingRows();
}

void HDRRowIterator::doneReadingRows() { pixels_.reset(); }

void HDRRowIterator::getRow(Orvi::DataBuffer* row) {
  if (!pixels_ || currentRow_ >= rows_) CodecSupport::failCorrupt("NULL data");
  std::size_t const bytes = std::size_t{HDR::rgbeBytes} * columns_;
  HDR::RGBEToFloat<4>({&pixels_[currentRow_ * bytes], bytes},
                      reinterpret_cast<float*>(row->dataPtr()));
}
