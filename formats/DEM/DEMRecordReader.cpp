/*
 * Hands out records as views into one block, which next() has refilled whenever less than a whole
 * record is left in it.
 */
#include "formats/DEM/DEMRecordReader.h"

#include <algorithm>

#include "formats/common/CodecSupport.h"
#include "formats/DEM/DEMFileIO.h"

DEMRecordReader::DEMRecordReader(Orvi::SeekableDataStreamInterface& stream,
                                 std::int64_t position, int blockBytes)
    : stream_(stream),
      fileSize_(CodecSupport::streamSize(stream)),
      blockBytes_(blockBytes),
      blockEnd_(position) {}

std::string_view DEMRecordReader::next() {
  for (;; rest_.remove_prefix(1)) {
    // Tested on every pass, since each line end skipped shortens what is left.
    if (rest_.size() < DEMFileIO::recordSize && blockEnd_ < fileSize_) refill();
    if (!rest_.starts_with('\n') && !rest_.starts_with('\r')) break;
  }
  std::string_view record = rest_.substr(0, DEMFileIO::recordSize);
  if (long const end = DEMFileIO::FindEOL(record.data(), record.size()); end >= 0)
    record = record.substr(0, static_cast<std::size_t>(end));
  rest_.remove_prefix(record.size());
  return record;
}

void DEMRecordReader::refill() {
  // Starts at the first character not yet handed out, so a record cut by the block's end is read
  // again whole. Views from earlier calls become invalid here.
  std::int64_t const start = position();
  block_.resize(static_cast<std::size_t>(std::min(blockBytes_, fileSize_ - start)));
  if (!CodecSupport::readAt(stream_, start, block_)) {
    block_.clear();
    fileSize_ = start;  // the file ends where it can't be read
  }
  blockEnd_ = start + std::ssize(block_);
  rest_ = {reinterpret_cast<char const*>(block_.data()), block_.size()};
}
