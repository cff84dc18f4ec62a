/*
 * Decodes strips of Group 4 codes into rows of one bit a pixel, on demand. `getRow` picks the
 * strip of the wanted row, has `loadStrip` fetch its codes where needed, and decodes forward to
 * that row, since Group 4 codes each row against the one above.
 */
#include "formats/IG4/Ig4RowIterator.h"

#include <algorithm>
#include <utility>

#include "formats/common/CodecSupport.h"

Ig4RowIteratorUC_1_1::Ig4RowIteratorUC_1_1(Orvi::SeekableDataStreamInterface& stream,
                                           int rows, int columns, Ig4Strips strips)
    : RowIteratorBase(rows, columns, (columns + 7) / 8),
      stream_(stream),
      strips_(std::move(strips)),
      row_(rowBytes_) {
  decoder_.setupDecoder(CCITT::Group4, CCITT::LeastSignificantFirst, CCITT::NoFlags,
                        columns);
}

void Ig4RowIteratorUC_1_1::getRow(Orvi::DataBuffer* row) {
  std::fill_n(row->dataPtr(), rowBytes_, 0);
  int const wanted = std::min(currentRow_, rows_ - 1);
  int const strip = wanted / strips_.rowsPerStrip;
  // The decoder can't go back, so an earlier row restarts its strip. So does the last good row
  // once a failed attempt at the next has overwritten `row_`.
  bool const isPassed = wanted < decodedRow_ || (isDamaged_ && wanted == decodedRow_);
  if (strip != strip_ || isPassed) loadStrip(strip);
  for (; decodedRow_ < wanted; ++decodedRow_) {
    // It stays set when the decoder throws, which then takes the strip for ended.
    if (std::exchange(isDamaged_, true)) CodecSupport::failCorrupt();
    std::ranges::fill(row_, 0);
    decoder_.decodeRow(row_.data(), rowBytes_);
    isDamaged_ = false;
  }
  std::ranges::copy(row_, row->dataPtr());
}

void Ig4RowIteratorUC_1_1::loadStrip(int strip) {
  // A failed read thus leaves no strip marked as loaded.
  strip_ = -1;
  int const start = strips_.borders[strip];
  int const bytes = strips_.borders[strip + 1] - start;
  codes_.resize(bytes);
  if (!CodecSupport::readAt(stream_, start, codes_)) CodecSupport::failCorrupt();
  codeStream_.emplace(codes_.data(), bytes);
  codeStream_->open(Orvi::DataStreamInterface::Read);
  decoder_.decodeByRow(&*codeStream_);
  strip_ = strip;
  isDamaged_ = false;
  // With 100 rows a strip, strip 2 sets 199, and the first decoded row is 200.
  decodedRow_ = strip * strips_.rowsPerStrip - 1;
}
