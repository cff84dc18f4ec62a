/*
 * Picks the way to read a frame's rows from its layout and wraps each read in the same handling of
 * failures. The subclasses supply readRow; getRow calls it for the current row and, if that fails,
 * clears the buffer before it reports corrupt data.
 */
#include "formats/TIFF/TiffRowIterator.h"

#include <cstring>

#include "core/base/DataBuffer.h"
#include "formats/common/CodecSupport.h"
#include "formats/TIFF/TiffBlockRowIterator.h"
#include "formats/TIFF/TiffRowIterator1BitCCITT.h"
#include "formats/TIFF/TiffRowIteratorUC.h"
#include "formats/TIFF/TiffScanlineRowIterator.h"

namespace {

/// Larger strips are decoded row by row.
constexpr std::int64_t largestStrip = 10 << 20;

}  // namespace

std::unique_ptr<TiffRowIterator> TiffRowIterator::create(TiffHandle& handle,
                                                         TiffLayout const& layout,
                                                         int sample) {
  // libtiff makes some defaults when they are first asked for.
  std::scoped_lock const lock(handle.lock());
  bool const isOnePlane = !layout.isSeparate || layout.isGray();
  // This test comes first, so tiles and samples to be converted go through blocks even when they
  // are uncompressed or CCITT.
  if (layout.isTiled || layout.needsConversion())
    return std::make_unique<TiffBlockRowIterator>(handle, layout, sample);
  if (layout.compression == TiffLayout::NoCompression)
    return std::make_unique<TiffRowIteratorUC>(handle, layout, sample);
  if (layout.isCcitt()) return std::make_unique<TiffRowIterator1BitCCITT>(handle, layout);
  // libtiff decodes JBIG only as a whole.
  if (isOnePlane && layout.rowsPerStrip * layout.decodedRowBytes() > largestStrip &&
      layout.compression != TiffLayout::Jbig)
    return std::make_unique<TiffScanlineRowIterator>(handle, layout, sample);
  // Left are strips of at most 10485760 decoded bytes, JBIG of whatever size, and colour in
  // separate planes.
  return std::make_unique<TiffBlockRowIterator>(handle, layout, sample);
}

TiffRowIterator::TiffRowIterator(TiffHandle& handle, TiffLayout const& layout)
    : RegionRowIteratorBase(static_cast<int>(layout.rows),
                            static_cast<int>(layout.columns),
                            static_cast<int>(layout.rowBytes())),
      handle_(handle),
      layout_(layout) {}

void TiffRowIterator::getRow(Orvi::DataBuffer* row) {
  std::uint8_t* const pixels = row->dataPtr();
  // With 10 columns this is byte 1, of which only 2 bits are pixels; clearing it first keeps old
  // contents of the buffer out of the other 6.
  if (layout_.bitsPerSample == 1) pixels[(numColumns() - 1) / 8] = 0;  // its last bits
  if (currentRow_ <= endRow_ && readRow(currentRow_, pixels)) return;
  std::memset(pixels, 0, static_cast<std::size_t>(row->numBytes()));
  CodecSupport::failCorrupt();
}
