#pragma once

#include <cstdint>

/// What the stand-in for the decoding library takes for an ECW file, byte for byte.
struct StandInFile {
  std::uint8_t start[2] = {0x65, 2};
  std::uint16_t bands = 3;
  std::uint8_t unused = 0, coding = 4;
  std::uint16_t units = 1;
  std::uint32_t width = 20, height = 10;
  std::uint16_t hasNames = 1, blockWidth = 64, blockHeight = 64, openAnswer = 0;
  std::int32_t setAnswer = 0;
  std::uint32_t failingLine = 1000;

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
