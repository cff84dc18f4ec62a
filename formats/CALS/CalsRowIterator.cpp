/*
 * Decodes Group 4 rows one at a time. beginReadingRows finds the first coded byte and decodes a
 * row, incrementRowPointer decodes the next, and getRow copies the one held in row_. hasRow_ links
 * them: once it is false, decoding stops until reading begins anew.
 */
#include "formats/CALS/CalsRowIterator.h"

#include <algorithm>
#include <utility>

#include "formats/CALS/CalsHeader.h"
#include "formats/common/CodecSupport.h"

CalsRowIterator::CalsRowIterator(CodecSupport::SharedStream const& stream,
                                 bool isBehindHeader, int columns, int rows)
    : RowIteratorBase(rows, columns, (columns + 7) / 8),
      stream_(stream),
      isBehindHeader_(isBehindHeader),
      row_(rowBytes_) {}

bool CalsRowIterator::goToFirstRow() {
  // The flag holds once, since decoding moves the stream on. A stream that can't seek and has
  // moved is reset and read through the header again.
  bool const isThere = std::exchange(isBehindHeader_, false);
  if (CodecSupport::seekTo(stream_, CalsHeader::headerSize()) || isThere) return true;
  std::vector<std::uint8_t> header(CalsHeader::headerSize());
  return stream_.reset() && CodecSupport::readExactly(stream_, header);
}

bool CalsRowIterator::beginReadingRows() {
  if (!goToFirstRow()) return false;
  decoder_.setupDecoder(CCITT::Group4, CCITT::MostSignificantFirst, CCITT::NoFlags,
                        columns_);
  decoder_.decodeByRow(&stream_);
  decodeRow();
  return true;
}

void CalsRowIterator::getRow(Orvi::DataBuffer* row) {
  if (!hasRow_) {
    std::fill_n(row->dataPtr(), rowBytes_, 0);
    CodecSupport::failCorrupt();
  }
  std::ranges::copy(row_, row->dataPtr());
}

bool CalsRowIterator::incrementRowPointer() {
  return CodecSupport::unlessThrown([&] {
    // Without a row nothing more is decoded, and getRow reports it.
    if (hasRow_) decodeRow();
    return true;
  });
}

void CalsRowIterator::doneReadingRows() { hasRow_ = false; }

void CalsRowIterator::decodeRow() {
  // Cleared first, so that it stays false when the decoder throws.
  hasRow_ = false;
  // Behind an end-of-block code the decoder writes nothing, and the rest is white.
  std::ranges::fill(row_, 0);
  decoder_.decodeRow(row_.data(), rowBytes_);
  hasRow_ = !decoder_.isCutOff();
}
