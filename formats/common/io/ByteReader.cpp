/*
 * Serves small reads from a buffer that `fill` loads with `readAt`, at a position of its own. The
 * bytes from `next_` to `filled_` are loaded but not taken, and `position_` is where the next load
 * starts. Each load first moves the untaken bytes to the front, which is what lets `ahead` look
 * past the end of the buffer.
 */
#include "formats/common/io/ByteReader.h"

#include <algorithm>
#include <cstring>

#include "formats/common/CodecSupport.h"

namespace CodecSupport {

ByteReader::ByteReader(Orvi::SeekableDataStreamInterface& stream, std::int64_t position)
    : stream_(stream), size_(streamSize(stream)), position_(position), buffer_(16384) {}

void ByteReader::take(std::span<std::uint8_t> bytes) {
  while (!bytes.empty()) {
    if (next_ == filled_ && !fill()) {
      hasEnded_ = true;
      std::ranges::fill(bytes, 0);
      return;
    }
    std::size_t const count = std::min(bytes.size(), filled_ - next_);
    std::copy_n(buffer_.begin() + next_, count, bytes.begin());
    next_ += count;
    bytes = bytes.subspan(count);
  }
}

std::optional<std::uint8_t> ByteReader::ahead(std::size_t distance) {
  // `fill` sets `next_` to 0, so the index is worked out again after it. A `distance` of the
  // buffer's size or more finds nothing.
  if (next_ + distance >= filled_) fill();
  if (next_ + distance >= filled_) return std::nullopt;
  return buffer_[next_ + distance];
}

// Passing the end doesn't set `hasEnded_`; the next `take` does.
void ByteReader::skip(std::int64_t count) {
  std::int64_t const buffered = static_cast<std::int64_t>(filled_ - next_);
  if (count <= buffered) {
    next_ += count;
    return;
  }
  // What is buffered counts as skipped. With `position_` 16384 and 384 bytes left, skipping 1000
  // moves `position_` by 616 to 17000.
  next_ = filled_ = 0;
  // Beyond the end there is nothing, however far it is.
  position_ += std::min(count - buffered, std::max<std::int64_t>(size_ - position_, 0));
}

std::int64_t ByteReader::position() const {
  return position_ - static_cast<std::int64_t>(filled_ - next_);
}

/// Keeps what wasn't taken yet. False when nothing more came.
bool ByteReader::fill() {
  std::size_t const kept = filled_ - next_;
  std::memmove(buffer_.data(), buffer_.data() + next_, kept);
  next_ = 0;
  filled_ = kept;
  std::int64_t const there =
      std::min<std::int64_t>(size_ - position_, buffer_.size() - kept);
  // Either the stream is at its end or the untaken bytes fill the whole buffer.
  if (there <= 0) return false;
  if (!readAt(stream_, position_, std::span(buffer_).subspan(kept, there))) failCorrupt();
  position_ += there;
  filled_ += there;
  return true;
}

}  // namespace CodecSupport
