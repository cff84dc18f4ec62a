/*
 * Delivers palette indices row by row: a plain image is decoded as its rows are asked for, an
 * interlaced one in full at the restart, because its rows are stored out of order. A decoder that
 * is set marks that rows may be read.
 */
#include "formats/GIF/GifRowIterator.h"

#include <algorithm>

#include "formats/common/CodecSupport.h"

GifRowIterator::GifRowIterator(Orvi::SeekableDataStreamInterface& stream,
                               GifHeader header)
    : CodedRowIterator(header.height, header.width, header.width),
      stream_(stream),
      header_(std::move(header)) {}

bool GifRowIterator::restart() {
  doneReadingRows();
  // Another frame of the file may have closed it.
  if (!stream_.open(Orvi::DataStreamInterface::Read)) return false;
  auto decoder = std::make_unique<GifDecoder>(stream_, header_);
  if (header_.isInterlaced) decodePasses(*decoder);
  decoder_ = std::move(decoder);  // only now: the rows of a cut image must fail too
  return true;
}

void GifRowIterator::decodePasses(GifDecoder& decoder) {
  // Of 10 rows, the passes give 0 and 8, then 4, then 2 and 6, then the odd ones.
  constexpr struct { int first, step; } passes[] = {{0, 8}, {4, 8}, {2, 4}, {1, 2}};
  image_.resize(rows_);
  nextRow_ = 0;
  for (auto const [first, step] : passes)
    for (int row = first; row < rows_; row += step) {
      image_[row].resize(columns_);
      if (!decoder.readRow(image_[row])) return;
    }
}

void GifRowIterator::decodeRow(std::span<std::uint8_t> row) {
  if (!decoder_) CodecSupport::failCorrupt();
  if (!header_.isInterlaced) {
    decoder_->readRow(row);
    return;
  }
  // For a row the data didn't reach, nothing is copied and the fill covers its whole width.
  auto const end = std::ranges::copy(image_[nextRow_++], row.begin()).out;
  std::fill(end, row.end(), GifDecoder::missingIndex);
}

void GifRowIterator::doneReadingRows() {
  decoder_.reset();
  image_.clear();
}
