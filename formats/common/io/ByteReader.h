#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "core/codec/SeekableDataStreamInterface.h"

namespace CodecSupport {

/// The bytes of a stream one by one, as run-length codes need them. Others may read the
/// stream meanwhile.
class ByteReader {
 public:
  ByteReader(Orvi::SeekableDataStreamInterface& stream, std::int64_t position);

  /// The next byte; 0 after the end, which `hasEnded` tells then.
  std::uint8_t take() {
    if (next_ == filled_ && !fill()) {
      hasEnded_ = true;
      return 0;
    }
    return buffer_[next_++];
  }
  /// Fills all of `bytes`; what the stream lacks is 0.
  void take(std::span<std::uint8_t> bytes);
  /// A byte that take() will give later; none after the end. `distance` is small.
  std::optional<std::uint8_t> ahead(std::size_t distance);
  void skip(std::int64_t count);

  bool hasEnded() const { return hasEnded_; }
  /// Of the next byte in the stream.
  std::int64_t position() const;

 private:
  bool fill();

  Orvi::SeekableDataStreamInterface& stream_;
  std::int64_t size_;
  std::int64_t position_;  // behind the buffer
  std::vector<std::uint8_t> buffer_;
  std::size_t next_ = 0;
  std::size_t filled_ = 0;
  bool hasEnded_ = false;
};

}  // namespace CodecSupport
