#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

/// Decodes the strips and tiles that LzwEncoder writes, and those of other programs.
class LzwDecoder {
 public:
  LzwDecoder();
  /// Answers how many of `bytes` it filled: fewer when the code ends or is damaged. Those
  /// behind them may have changed too.
  std::size_t decode(std::span<std::uint8_t const> coded, std::span<std::uint8_t> bytes);

 private:
  static constexpr std::size_t numCodes = 4096;

  // Of the string that each code stands for: the first eight bytes, the lowest first, and
  // where it is found in what was decoded.
  std::array<std::uint64_t, numCodes> heads_;
  std::array<std::uint32_t, numCodes> starts_;
  std::array<std::uint16_t, numCodes> lengths_;
};
