/*
 * Turns what libpng decodes into rows of the frame's model. `beginReadingRows` calls
 * `startDecoding`, which sets libpng's transformations before the first row is read. Plain
 * pictures are then decoded one row ahead of `getRow`, interlaced ones completely into a row
 * store. `getRow` checks the decoder for a failure before it copies or complements the current row
 * for the client.
 */
#include "formats/PNG/PngRowIterator.h"

#include <algorithm>
#include <functional>

#include "formats/common/CodecSupport.h"

namespace {

void chooseTransformations(png_structp png, png_infop info, PngHeader const& header) {
  if (header.bitDepth == 16) png_set_strip_16(png);
  // One-bit rows stay packed. For 2 and 4 bits a pixel gets a byte: grey is scaled, so 15 of 15
  // becomes 255, while a palette index keeps its value.
  bool const isPacked = header.bitDepth == 2 || header.bitDepth == 4;
  switch (header.colorType) {
    case PNG_COLOR_TYPE_GRAY:
      if (isPacked) png_set_expand_gray_1_2_4_to_8(png);
      break;
    case PNG_COLOR_TYPE_PALETTE:
      if (isPacked) png_set_packing(png);
      break;
    case PNG_COLOR_TYPE_GRAY_ALPHA:
      png_set_gray_to_rgb(png);
      break;
    case PNG_COLOR_TYPE_RGB:
      // Both ways give RGB pixels a fourth byte, either alpha made from the transparent colour or
      // an opaque filler.
      if (png_get_valid(png, info, PNG_INFO_tRNS))
        png_set_tRNS_to_alpha(png);
      else
        png_set_filler(png, 0xFFFF, PNG_FILLER_AFTER);
      break;
    default:
      break;
  }
}

}  // namespace

PngRowIteratorBase::PngRowIteratorBase(std::unique_ptr<PngDecoder> decoder,
                                       PngHeader const& header)
    : RowIteratorBase(header.height, header.width,
                      CodecSupport::storedRowBytes(header.width, header.deliveredBits())),
      decoder_(std::move(decoder)),
      header_(header) {}

int PngRowIteratorBase::startDecoding() {
  decoder_->requireDataFor(header_.isInterlaced ? rows_ : 1);
  currentRow_ = 0;
  return decoder_->run([this, png = decoder_->png(), info = decoder_->info()] {
    chooseTransformations(png, info, header_);
    int const passes = png_set_interlace_handling(png);
    png_read_update_info(png, info);
    // The buffers are sized by `rowBytes_`, so a longer row from libpng would be written past
    // their end.
    if (png_get_rowbytes(png, info) != static_cast<std::size_t>(rowBytes_))
      png_error(png, "Unexpected row size");
    return passes;
  });
}

void PngRowIteratorBase::deliver(std::uint8_t const* decoded,
                                 Orvi::DataBuffer& row) const {
  if (header_.isComplemented)
    std::transform(decoded, decoded + rowBytes_, row.dataPtr(), std::bit_not());
  else
    std::copy_n(decoded, rowBytes_, row.dataPtr());
}

void PngRowIteratorBase::requireSound(Orvi::DataBuffer& row) const {
  if (!decoder_->hasFailed()) return;
  std::fill_n(row.dataPtr(), row.numBytes(), 0);
  decoder_->throwFailure();
}

bool PngRowIterator::beginReadingRows() {
  startDecoding();
  row_.setSize(rowBytes_);
  // libpng leaves the bits behind the last pixel alone.
  std::fill_n(row_.dataPtr(), rowBytes_, 0);
  // A failure isn't reported here; `getRow` finds it in the decoder and throws.
  readRow();
  return true;
}

void PngRowIterator::getRow(Orvi::DataBuffer* row) {
  requireSound(*row);
  // The buffer is empty until `beginReadingRows` has sized it.
  if (row_.numBytes() == 0) CodecSupport::failCorrupt();
  deliver(row_.dataPtr(), *row);
}

bool PngRowIterator::incrementRowPointer() {
  if (currentRow_ + 1 >= rows_) return false;
  ++currentRow_;
  return readRow();
}

bool PngRowIterator::readRow() {
  return decoder_->attempt(
      [this] { png_read_row(decoder_->png(), row_.dataPtr(), nullptr); });
}

bool PngInterlacedRowIterator::beginReadingRows() {
  int const passes = startDecoding();
  // A pass fills in just its own pixels of a row, so the rows must keep what earlier passes left.
  for (int pass = 0; pass < passes; ++pass)
    for (int i = 0; i < rows_; ++i) {
      std::uint8_t* const row = picture_.row(i);
      decoder_->run([&] { png_read_row(decoder_->png(), row, nullptr); });
    }
  return true;
}

void PngInterlacedRowIterator::getRow(Orvi::DataBuffer* row) {
  requireSound(*row);
  deliver(picture_.row(currentRow_), *row);
}

bool PngInterlacedRowIterator::incrementRowPointer() {
  if (currentRow_ + 1 < rows_) ++currentRow_;
  return true;
}
