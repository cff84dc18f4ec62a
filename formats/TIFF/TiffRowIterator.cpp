#include "formats/TIFF/TiffRowIterator.h"

#include <tiffio.h>

#include "core/base/DataBuffer.h"
#include "formats/common/CodecSupport.h"

TiffRowIterator::TiffRowIterator(TiffHandle& handle, TiffLayout const& layout)
    : handle_(handle), layout_(layout) {}

int TiffRowIterator::rowBytes() { return static_cast<int>(layout_.rowBytes()); }
int TiffRowIterator::numRows() { return static_cast<int>(layout_.rows); }
int TiffRowIterator::numColumns() { return static_cast<int>(layout_.columns); }

bool TiffRowIterator::beginReadingRows() {
  currentRow_ = 0;
  return true;
}

void TiffRowIterator::getRow(Orvi::DataBuffer* row) {
  std::uint8_t* const pixels = row->dataPtr();
  if (TIFFScanlineSize(handle_.get()) > row->numBytes() ||
      TIFFReadScanline(handle_.get(), pixels, currentRow_, 0) < 0)
    CodecSupport::failCorrupt();
  if (layout_.model == Orvi::DataModelAttributes::TypeRgb && layout_.samplesPerPixel == 3)
    for (std::int64_t i = layout_.columns - 1; i >= 0; --i) {
      pixels[4 * i + 3] = 255;
      for (int sample = 2; sample >= 0; --sample)
        pixels[4 * i + sample] = pixels[3 * i + sample];
    }
}

bool TiffRowIterator::incrementRowPointer() {
  ++currentRow_;
  return true;
}

void TiffRowIterator::doneReadingRows() {}
