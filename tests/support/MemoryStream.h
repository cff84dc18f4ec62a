/*
 * Plays a client's file in memory: open() picks reading (1) or writing (2) and rewinds, read() and
 * write() then move one shared position, and close() sets the mode to 0, after which both refuse.
 * The failure limit holds in both directions. The bytes outlast close(), so a test can look at
 * them or open the stream again.
 */
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <limits>
#include <utility>
#include <vector>

#include "core/codec/SeekableDataStreamInterface.h"

namespace testsupport {

/// A client's stream in memory that can fail from byte `failAt` on, and that can hand out
/// and take fewer bytes at once than it is asked for.
class MemoryStream : public Orvi::SeekableDataStreamInterface {
 public:
  explicit MemoryStream(std::vector<std::uint8_t> bytes = {})
      : bytes_(std::move(bytes)) {}

  MemoryStream& failingAt(std::size_t byte) {
    failAt_ = byte;
    return *this;
  }
  MemoryStream& inPiecesOf(int count) {
    piece_ = count;
    return *this;
  }

  std::vector<std::uint8_t> const& bytes() const { return bytes_; }
  int timesClosed() const { return closed_; }

  // With 10 bytes, failingAt(6) and inPiecesOf(4), reads of 8 give 4, then 2, then -1. The end of
  // the data and the failure look alike.
  void read(int count, unsigned char* target, int& got) override {
    std::size_t const end = std::min(bytes_.size(), failAt_);
    if (mode_ != 1 || position_ >= end) {
      got = -1;
      return;
    }
    got =
        static_cast<int>(std::min<std::size_t>(std::min(count, piece_), end - position_));
    std::memcpy(target, bytes_.data() + position_, got);
    position_ += got;
  }
  // All or nothing. Grows the bytes only past their end: 3 bytes at position 9 of 10 make 12.
  bool write(int count, unsigned char const* source) override {
    if (mode_ != 2 || position_ + count > failAt_) return false;
    bytes_.resize(std::max(bytes_.size(), position_ + count));
    std::memcpy(bytes_.data() + position_, source, count);
    position_ += count;
    return true;
  }
  bool open(StreamMode mode) override {
    mode_ = mode;
    position_ = 0;
    return true;
  }
  bool reset() override {
    if (mode_ == 1) position_ = 0;
    return true;
  }
  void close() override {
    mode_ = 0;
    ++closed_;
  }
  // A negative offset wraps round in the unsigned sum and comes out right: 10 and -4 give 6. A
  // position past the end is accepted; read() then gives -1.
  int seek(int offset, SeekBase base) override {
    std::size_t const from = base == 0 ? 0 : base == 1 ? bytes_.size() : position_;
    position_ = from + offset;
    return static_cast<int>(position_);
  }

 private:
  std::vector<std::uint8_t> bytes_;
  std::size_t position_ = 0;
  std::size_t failAt_ = std::numeric_limits<std::size_t>::max();
  int piece_ = std::numeric_limits<int>::max();
  int mode_ = 0;
  int closed_ = 0;
};

}  // namespace testsupport
