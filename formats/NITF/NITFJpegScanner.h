#pragma once

#include <cstdint>
#include <mutex>
#include <optional>
#include <vector>

#include "core/codec/SeekableDataStreamInterface.h"
#include "formats/common/io/ByteReader.h"

/// Finds the JPEG streams that follow one another in a segment. It reads no further than
/// it is asked to.
class NITFJpegScanner {
 public:
  NITFJpegScanner(Orvi::SeekableDataStreamInterface& stream, std::int64_t start,
                  std::int64_t end);

  /// Where the stream of that number starts; none when the segment ends before.
  std::optional<std::int64_t> find(std::int64_t index);

 private:
  bool findNext();
  /// The byte behind the next 0xFF and its fill bytes; none at the end.
  std::optional<std::uint8_t> nextMarker();

  Orvi::SeekableDataStreamInterface& stream_;
  std::int64_t const start_;
  std::int64_t const end_;
  std::mutex lock_;
  std::optional<CodecSupport::ByteReader> bytes_;  // under lock_
  std::vector<std::int64_t> starts_;               // under lock_
};
