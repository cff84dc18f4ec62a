/*
 * Hands out a block of memory piece by piece through the stream interface. Reads move one position
 * forward; open() and reset() take it back to the start, and after close() reads give nothing
 * until the next open().
 */
#include "formats/common/fax/DecodeBlockStream.h"

#include <algorithm>
#include <cstring>

DecodeBlockStream::DecodeBlockStream(unsigned char const* data, int size)
    : data_(data), size_(size) {}

DecodeBlockStream::~DecodeBlockStream() = default;

void DecodeBlockStream::read(int count, unsigned char* buffer, int& got) {
  got = 0;
  if (mode_ == Closed || count < 0 || !buffer || !data_ || position_ >= size_) return;
  // With 10 bytes and position 8, a count of 5 gets 2.
  got = std::min(count, size_ - position_);
  std::memcpy(buffer, data_ + position_, static_cast<std::size_t>(got));
  position_ += got;
}

bool DecodeBlockStream::write(int, unsigned char const*) { return false; }

bool DecodeBlockStream::open(StreamMode mode) {
  if (mode != Read || mode_ != Closed) return false;
  mode_ = Read;
  position_ = 0;
  return true;
}

bool DecodeBlockStream::reset() {
  if (mode_ == Closed) return false;
  position_ = 0;
  return true;
}

void DecodeBlockStream::close() { mode_ = Closed; }
