#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <span>

#include "core/base/DataBuffer.h"
#include "core/base/ImagePixel.h"
#include "core/model/RgbColor.h"

namespace OrviFilters {

/// What becomes of each value of a byte.
using ByteTable = std::array<std::uint8_t, 256>;

/// Limited to 0..255, then cut off. NaN is 0.
constexpr std::uint8_t toByte(double value) {
  return value > 0 ? std::uint8_t(std::min(value, 255.0)) : 0;
}

/// The table of `function`, whose results are limited as by toByte.
template <typename Function>
constexpr ByteTable tableOf(Function function) {
  ByteTable table{};
  for (int value = 0; value < 256; ++value) table[value] = toByte(function(value));
  return table;
}

inline constexpr ByteTable identityTable = tableOf([](int value) { return value; });

/// The first `count` entries as given, the others as in the identity.
ByteTable tableFrom(unsigned char const* entries, int count);

void mapBytes(ByteTable const& table, std::uint8_t* bytes, int count);

/// A row of 8-bit RGB.
inline Orvi::RgbColor* colorsOf(Orvi::DataBuffer& row) {
  return reinterpret_cast<Orvi::RgbColor*>(row.dataPtr());
}

/// A table for each colour channel, red being byte 0, and one for grey. Alpha stays.
struct ColorTables {
  /// `table` for grey and for channel 0, 1 or 2, or with 3 for all of them.
  static ColorTables forChannel(int channel, ByteTable const& table);

  Orvi::RgbColor map(Orvi::RgbColor color) const {
    return {red[color.byte(0)], green[color.byte(1)], blue[color.byte(2)], color.alpha()};
  }
  void map(Orvi::RgbColor* colors, int count) const;
  /// Grey, and 8-bit RGB in either order; other pixels stay.
  Orvi::ImagePixel map(Orvi::ImagePixel pixel) const;

  ByteTable red = identityTable;
  ByteTable green = identityTable;
  ByteTable blue = identityTable;
  ByteTable gray = identityTable;
};

}  // namespace OrviFilters
