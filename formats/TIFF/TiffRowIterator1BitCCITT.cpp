/*
 * Decodes CCITT strips one row at a time, keeping the decoder's place between calls. Rows can only
 * be decoded forwards within a strip, so readRow goes on from nextRow_ or starts the strip again.
 * When decoding breaks off, the rest of the strip comes out blank or, for Group 3, from a second
 * reading of the whole strip.
 */
#include "formats/TIFF/TiffRowIterator1BitCCITT.h"

#include <tiffio.h>

#include <algorithm>

TiffRowIterator1BitCCITT::TiffRowIterator1BitCCITT(TiffHandle& handle,
                                                   TiffLayout const& layout)
    : TiffRowIterator(handle, layout),
      blocks_(handle, layout, 0),
      decoder_(handle, layout, layout.columns),
      line_(static_cast<std::size_t>((layout.columns + 7) / 8)) {}

bool TiffRowIterator1BitCCITT::beginReadingRows() {
  // No strip counts as started at -1, so the next row starts its own.
  nextRow_ = -1;
  return TiffRowIterator::beginReadingRows();
}

/// False when the strip can't be read at all.
bool TiffRowIterator1BitCCITT::startStrip(std::int64_t firstRow) {
  std::scoped_lock const lock(handle_.lock());
  std::uint32_t const strip =
      TIFFComputeStrip(handle_.get(), static_cast<std::uint32_t>(firstRow), 0);
  // If the start fails, this also makes the next call try the strip again.
  nextRow_ = firstRow;
  source_ = decoder_.start(strip) ? Source::Decoder : Source::Nothing;
  // Some files leave out strips without anything on them.
  return source_ == Source::Decoder || handle_.offsetOf(strip) == 0;
}

void TiffRowIterator1BitCCITT::decodeRow() {
  std::int64_t const row = nextRow_++;
  std::ranges::fill(line_, blocks_.blank());
  if (source_ != Source::Decoder) return;
  auto const result = decoder_.decode(line_);
  if (result == TiffFaxDecoder::Result::Complete) return;
  // The decoder isn't asked again in this strip.
  source_ = Source::Nothing;
  if (result == TiffFaxDecoder::Result::Ended ||
      layout_.compression != TiffLayout::CcittGroup3)
    return;
  damagedStrip_ = TiffBuffer(blocks_.bytes());
  if (blocks_.read(row - row % layout_.rowsPerStrip, 0, damagedStrip_.data(), true))
    source_ = Source::DamagedStrip;
}

bool TiffRowIterator1BitCCITT::readRow(std::int64_t row, std::uint8_t* pixels) {
  std::int64_t const line = row % layout_.rowsPerStrip;
  std::int64_t const firstRow = row - line;
  bool const isStarted = nextRow_ > firstRow && nextRow_ <= row;
  if (!isStarted && !startStrip(firstRow)) return false;
  while (nextRow_ <= row) decodeRow();
  std::int64_t const count = numColumns();
  if (source_ == Source::DamagedStrip)
    blocks_.deliver(damagedStrip_.data(), line, startColumn_, count, pixels, 0);
  else
    blocks_.deliver(line_.data(), 0, startColumn_, count, pixels, 0);
  return true;
}
