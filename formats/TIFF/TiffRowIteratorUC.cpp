/*
 * Reads rows of uncompressed strips by their offsets in the file, without having libtiff decode
 * them. beginReadingRows turns the wanted columns into a byte range of a stored row and empties
 * the block, so it must run before a row is read; the constructor sees to the first time. readRow
 * serves rows from the block and calls readBlock when a row lies outside it.
 */
#include "formats/TIFF/TiffRowIteratorUC.h"

#include <tiffio.h>

#include <algorithm>
#include <array>
#include <utility>

namespace {

constexpr std::int64_t blockBytes = 256 * 1024;

}  // namespace

TiffRowIteratorUC::TiffRowIteratorUC(TiffHandle& handle, TiffLayout const& layout,
                                     int sample)
    : TiffRowIterator(handle, layout),
      pixels_(layout, sample),
      gap_(layout),
      lineBytes_((layout.columns * pixels_.pixelBits() + 7) / 8) {
  TiffRowIteratorUC::beginReadingRows();
}

bool TiffRowIteratorUC::beginReadingRows() {
  if (!TiffRowIterator::beginReadingRows()) return false;
  // Eight pixels of any width begin on a byte.
  skipped_ = startColumn_ % 8;
  firstByte_ = (startColumn_ - skipped_) * pixels_.pixelBits() / 8;
  // endColumn_ is itself wanted, hence the 1. With one bit per pixel and columns 13 to 20,
  // skipped_ is 5, firstByte_ is 1 and two bytes are read.
  bytesPerRead_ =
      ((endColumn_ + std::int64_t{1}) * pixels_.pixelBits() + 7) / 8 - firstByte_;
  blockStart_ = blockEnd_ = 0;
  holdsGap_ = false;
  return true;
}

/// 0 when the file leaves the strip out.
std::uint64_t TiffRowIteratorUC::offsetOf(std::int64_t row, int plane) const {
  std::uint32_t const strip = TIFFComputeStrip(
      handle_.get(), static_cast<std::uint32_t>(row), static_cast<std::uint16_t>(plane));
  std::uint64_t const offset = handle_.offsetOf(strip);
  if (offset == 0) return 0;
  return offset + static_cast<std::uint64_t>(row % layout_.rowsPerStrip * lineBytes_);
}

/// Rows that follow each other in the file are read at once, unless most of their bytes
/// would be read for nothing.
std::int64_t TiffRowIteratorUC::rowsAtOnce(std::int64_t firstRow) const {
  if (2 * bytesPerRead_ < lineBytes_) return 1;
  // Rows of 100000 bytes come two at a time; a row longer than a block still comes alone.
  std::int64_t const most =
      std::clamp<std::int64_t>(blockBytes / lineBytes_, 1, endRow_ + 1 - firstRow);
  std::int64_t rows = 1;
  // A row that the file leaves out never follows on, so a gap makes a block of one row.
  auto const followsOn = [&](int plane) {
    std::uint64_t const offset = offsetOf(firstRow, plane);
    return offset != 0 && offsetOf(firstRow + rows, plane) ==
                              offset + static_cast<std::uint64_t>(rows * lineBytes_);
  };
  while (rows < most && std::ranges::all_of(pixels_.planes(), followsOn)) ++rows;
  return rows;
}

void TiffRowIteratorUC::readBlock(std::int64_t firstRow) {
  std::scoped_lock const lock(handle_.lock());
  auto const planes = pixels_.planes();
  std::int64_t const rows = rowsAtOnce(firstRow);
  // The last row ends with its wanted bytes: three rows of 1000 bytes with 600 wanted take 2600.
  planeBytes_ = (rows - 1) * lineBytes_ + bytesPerRead_;
  std::int64_t const allBytes = planeBytes_ * static_cast<std::int64_t>(planes.size());
  if (allBytes > block_.size()) block_ = TiffBuffer(allBytes);
  blockStart_ = firstRow;
  blockEnd_ = readableEnd_ = firstRow + rows;
  // Left-out rows are all alike, and can be long.
  bool const isGap = std::ranges::all_of(
      planes, [&](int plane) { return offsetOf(firstRow, plane) == 0; });
  // The block still holds the gap from last time. Its rows were renumbered above, so it can serve
  // again as it is.
  if (std::exchange(holdsGap_, isGap) && isGap) return;
  std::uint8_t* plane = block_.data();
  for (int const sample : planes) {
    std::span<std::uint8_t> const bytes(plane, static_cast<std::size_t>(planeBytes_));
    plane += planeBytes_;
    std::uint64_t const offset = offsetOf(firstRow, sample);
    if (offset == 0) {
      gap_.fill(handle_.get(), bytes);
      continue;
    }
    std::int64_t const got = handle_.readSamplesAt(
        offset + static_cast<std::uint64_t>(firstByte_), layout_, bytes);
    // Counts the rows whose wanted bytes all arrived: with rows of 1000 bytes and 600 wanted, 1600
    // bytes make two rows and 1599 only one. The plane that ends first decides.
    readableEnd_ = std::min(readableEnd_,
                            firstRow + (got + lineBytes_ - bytesPerRead_) / lineBytes_);
  }
}

bool TiffRowIteratorUC::readRow(std::int64_t row, std::uint8_t* pixels) {
  if (row < blockStart_ || row >= blockEnd_) readBlock(row);
  if (row >= readableEnd_) return false;
  std::array<std::uint8_t const*, 8> lines;
  std::size_t const planes = pixels_.planes().size();
  for (std::size_t i = 0; i < planes; ++i)
    lines[i] = block_.data() + static_cast<std::int64_t>(i) * planeBytes_ +
               (row - blockStart_) * lineBytes_;
  pixels_.deliver({lines.data(), planes}, skipped_, numColumns(), pixels, 0);
  return true;
}
