#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "core/codec/SeekableDataStreamInterface.h"

/// The records of a DEM file one after the other, found in place in blocks of it. Others
/// may read the stream meanwhile.
class DEMRecordReader {
 public:
  DEMRecordReader(Orvi::SeekableDataStreamInterface& stream, std::int64_t position,
                  int blockBytes = 128 * 1024);

  /// 1024 characters, or those up to a line end; line ends before them are passed. Empty
  /// at the end of the file. Valid until the next call.
  std::string_view next();
  /// Whether nothing follows the last record, not even a line end.
  bool isAtEnd() const { return position() >= fileSize_; }
  std::int64_t position() const { return blockEnd_ - std::ssize(rest_); }
  std::int64_t fileSize() const { return fileSize_; }

 private:
  void refill();

  Orvi::SeekableDataStreamInterface& stream_;
  std::int64_t fileSize_;
  std::int64_t const blockBytes_;
  std::int64_t blockEnd_;
  std::vector<std::uint8_t> block_;
  std::string_view rest_;  // of the block
};
