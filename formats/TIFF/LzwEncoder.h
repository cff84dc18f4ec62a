#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

/// Codes strips and tiles, byte for byte as libtiff does, in about half its time.
class LzwEncoder {
 public:
  /// What the code of `count` bytes can take.
  static constexpr std::size_t largestSize(std::size_t count) {
    return count + count / 2 + 32;
  }

  /// Answers the size of the code. There must be something to code.
  std::size_t encode(std::span<std::uint8_t const> bytes, std::uint8_t* coded);

 private:
  static constexpr std::uint32_t tableSize = 1 << 15;

  /// Strings of more than one byte: the code of all but the last byte in 12 bits, the
  /// last byte, and the code of the string in 12 bits. 0 is none.
  std::array<std::uint32_t, tableSize> strings_;
};
