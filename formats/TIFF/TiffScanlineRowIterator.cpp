/*
 * Reads rows of compressed strips through libtiff's scanline decoder, one line in memory at a
 * time. readRow looks up the row's strip under the handle's lock, then either fills the line as a
 * gap or has findLine decode up to the row, and delivers the wanted columns.
 */
#include "formats/TIFF/TiffScanlineRowIterator.h"

#include <tiffio.h>

#include <algorithm>
#include <utility>

TiffScanlineRowIterator::TiffScanlineRowIterator(TiffHandle& handle,
                                                 TiffLayout const& layout, int sample)
    : TiffRowIterator(handle, layout),
      pixels_(layout, sample),
      gap_(layout),
      line_(std::max<std::int64_t>((layout.columns * pixels_.pixelBits() + 7) / 8,
                                   TIFFScanlineSize(handle.get()))) {}

bool TiffScanlineRowIterator::readLine(std::int64_t row) {
  return TIFFReadScanline(handle_.get(), line_.data(), static_cast<std::uint32_t>(row),
                          static_cast<std::uint16_t>(pixels_.planes()[0])) >= 0;
}

bool TiffScanlineRowIterator::findLine(std::int64_t row, std::uint32_t strip) {
  // The decoder can't jump: where others moved it, it comes from the strip's start.
  bool const isThere =
      TIFFCurrentStrip(handle_.get()) == strip && TIFFCurrentRow(handle_.get()) == row;
  // With 100 rows per strip and row 250 wanted, a decoder that stands elsewhere reads rows 200 to
  // 249 first, each overwriting the line.
  std::int64_t next = isThere ? row : row - row % layout_.rowsPerStrip;
  while (next < row && readLine(next)) ++next;
  return next == row && readLine(row);
}

bool TiffScanlineRowIterator::readRow(std::int64_t row, std::uint8_t* pixels) {
  if (row < nextReadable_) return false;
  {
    std::scoped_lock const lock(handle_.lock());
    std::uint32_t const strip =
        TIFFComputeStrip(handle_.get(), static_cast<std::uint32_t>(row),
                         static_cast<std::uint16_t>(pixels_.planes()[0]));
    std::uint64_t const offset = handle_.offsetOf(strip);
    // The flag changes before anything is decoded, since decoding overwrites the gap in the line.
    bool const heldGap = std::exchange(holdsGap_, offset == 0);
    if (offset == 0) {
      // Left-out rows are all alike, and can be long.
      if (!heldGap)
        gap_.fill(handle_.get(), {line_.data(), static_cast<std::size_t>(line_.size())});
    } else if (offset == TiffHandle::unknownOffset || !findLine(row, strip)) {
      // Later rows of a strip need the earlier ones: damage in row 250 gives up all rows before
      // 300.
      nextReadable_ = row - row % layout_.rowsPerStrip + layout_.rowsPerStrip;
      return false;
    }
  }
  std::uint8_t const* const line = line_.data();
  pixels_.deliver({&line, 1}, startColumn_, numColumns(), pixels, 0);
  return true;
}
