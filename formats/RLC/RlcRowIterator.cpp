/*
 * Decodes rows of black runs into one bit for each pixel, the leftmost pixel in the highest bit.
 * Rows have no index and must be read in order from the header on; `restart` goes back to the
 * first and also ends the state of damage.
 */
#include "formats/RLC/RlcRowIterator.h"

#include <algorithm>
#include <utility>

#include "formats/common/CodecSupport.h"
#include "formats/common/drawing/TrailerDirectory.h"

RlcRowIteratorUC_1_1::RlcRowIteratorUC_1_1(Orvi::SeekableDataStreamInterface& stream,
                                           int rows, int columns)
    : CodedRowIterator(rows, columns, (columns + 7) / 8), stream_(stream) {
  restart();
}

void RlcRowIteratorUC_1_1::getRow(Orvi::DataBuffer* row) {
  std::fill_n(row->dataPtr(), row->numBytes(), 0);
  CodedRowIterator::getRow(row);
}

bool RlcRowIteratorUC_1_1::restart() {
  reader_.emplace(stream_, Drawing::fileHeaderBytes);
  isDamaged_ = false;
  return true;
}

void RlcRowIteratorUC_1_1::decodeRow(std::span<std::uint8_t> row) {
  // It stays set when this row throws: nothing tells where the next one begins.
  if (std::exchange(isDamaged_, true)) CodecSupport::failCorrupt();
  int const count = Rlc::takeWord(*reader_);
  // Runs with a gap between them can't be more than this: 5 columns have room for 3.
  if (count > (columns_ + 1) / 2) CodecSupport::failCorrupt();
  std::ranges::fill(row, 0);
  for (int i = 0; i < count; ++i) {
    int const start = Rlc::takeWord(*reader_);
    int const end = Rlc::takeWord(*reader_);
    // Numbers from behind the end must not be drawn; the test after the loop reports the failure.
    if (reader_->hasEnded()) break;
    if (std::max(start, end) > columns_)
      CodecSupport::fail("RlcRowIteratorUC_1_1::Invalid Row -- out of buffer bound",
                         Orvi::FormatCodecException::InvalidFrameAttributes);
    // Mirrors the run: with 10 columns, 2-5 from the right becomes bits 5 up to 8.
    scanRun2Bits(columns_ - end, columns_ - start, row);
  }
  if (reader_->hasEnded()) CodecSupport::failCorrupt();
  isDamaged_ = false;
}

void RlcRowIteratorUC_1_1::scanRun2Bits(int first, int last,
                                        std::span<std::uint8_t> row) {
  if (last <= first) return;
  std::uint8_t* const head = &row[first / 8];
  std::uint8_t* const tail = &row[(last - 1) / 8];
  // Bits 5 up to 8 give 0x07 here and 0xFF for the tail; both lie in one byte, so 0x07 is set.
  int const headBits = 0xFF >> first % 8;
  int const tailBits = 0xFF << (7 - (last - 1) % 8);
  if (head == tail) {
    *head |= headBits & tailBits;
    return;
  }
  *head |= headBits;
  std::fill(head + 1, tail, 0xFF);
  *tail |= tailBits;
}
