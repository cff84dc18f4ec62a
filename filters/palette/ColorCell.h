#pragma once

#include "core/model/RgbColor.h"

namespace OrviFilters {

// The colour cube in cells of 8 x 8 x 8 colours, numbered by 5 bits a channel, byte 0 on
// top.

inline constexpr int numColorCells = 32768;

constexpr int cellOf(Orvi::RgbColor color) {
  return color.byte(0) >> 3 << 10 | color.byte(1) >> 3 << 5 | color.byte(2) >> 3;
}

/// The lowest value that the cell has on channel 0, 1 or 2.
constexpr unsigned char lowestOfCell(int cell, int channel) {
  return static_cast<unsigned char>((cell >> (10 - 5 * channel) & 31) * 8);
}

}  // namespace OrviFilters
