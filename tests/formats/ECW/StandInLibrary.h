#pragma once

#include <cstdint>

/// What the stand-in for the decoding library takes for an ECW file, byte for byte.
struct StandInFile {
  std::uint8_t start[2] = {0x65, 2};
  std::uint16_t bands = 3;
  std::uint32_t width = 20, height = 10;
  std::int32_t units = 1;
  std::int32_t openAnswer = 0, setAnswer = 0;
  std::uint32_t failingLine = 1000;
  std::int32_t hasNames = 1;

  static std::uint8_t sampleAt(unsigned x, unsigned y, unsigned band) {
    return static_cast<std::uint8_t>(x + 20 * y + 7 * band);
  }
};

/// Exported as `standInCounts`. They have no lock, like the library's own state.
struct StandInCounts {
  int starts = 0;
  int opened = 0;
  int closed = 0;
};
