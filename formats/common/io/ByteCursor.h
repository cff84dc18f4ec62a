#pragma once

#include <bit>
#include <cstdint>
#include <span>
#include <string_view>

#include "formats/common/io/ByteOrder.h"

namespace CodecSupport {

/// Walks bytes of a file. What would pass their end throws "Corrupt image file".
class ByteCursor {
 public:
  explicit ByteCursor(std::span<std::uint8_t const> bytes,
                      std::endian order = std::endian::little)
      : bytes_(bytes), order_(order) {}

  template <typename T>
  T take() {
    return load<T>(take(sizeof(T)).data(), order_);
  }
  /// The next `count` bytes.
  std::span<std::uint8_t const> take(std::uint64_t count);
  std::string_view text(std::uint64_t count);
  void skip(std::uint64_t count) { take(count); }
  void seek(std::uint64_t position);

  std::size_t position() const { return position_; }
  std::size_t remaining() const { return bytes_.size() - position_; }

 private:
  std::span<std::uint8_t const> bytes_;
  std::size_t position_ = 0;
  std::endian order_;
};

}  // namespace CodecSupport
