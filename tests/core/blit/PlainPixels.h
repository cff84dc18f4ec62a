#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <memory>
#include <random>
#include <string>
#include <vector>

#include "core/base/DataModelAttributes.h"
#include "core/base/ImagePixel.h"

/// Rows of pixels of any size the plain way, one pixel after the other.
namespace plain {

using Bits = Orvi::DataModelAttributes::BitsPerPixel;
using Value = std::array<std::uint8_t, 16>;
using Bytes = std::vector<std::uint8_t>;

constexpr int bitCounts[] = {1, 8, 16, 32, 64, 128};

inline Value get(Bits bits, Bytes const& row, int i) {
  Value value{};
  int const bytes = bitCounts[bits] / 8;
  if (bytes == 0) value[0] = row.at(i / 8) >> (7 - i % 8) & 1;
  for (int b = 0; b < bytes; ++b) value[b] = row.at(i * bytes + b);
  return value;
}

inline void put(Bits bits, Bytes& row, int i, Value const& value) {
  int const bytes = bitCounts[bits] / 8;
  if (bytes == 0) {
    int const mask = 0x80 >> i % 8;
    row.at(i / 8) = value[0] ? row.at(i / 8) | mask : row.at(i / 8) & ~mask;
  }
  for (int b = 0; b < bytes; ++b) row.at(i * bytes + b) = value[b];
}

/// Pixels of few different values, so that a key among them is met often.
inline Bytes randomRow(Bits bits, int pixels, std::mt19937& random) {
  Bytes row((pixels * bitCounts[bits] + 7) / 8);
  if (bits == Bits::Bits1)
    for (auto& byte : row) byte = random();
  else
    for (int i = 0; i < pixels; ++i) {
      Value value;
      value.fill(random() % 3 * 100);
      if (random() % 4 == 0) value[3] = 0;
      put(bits, row, i, value);
    }
  return row;
}

/// How a blitter is asked to leave pixels out.
struct Transparency {
  enum Kind { None, Key, Alpha } kind = None;

  /// Plain data of the size, so that the value counts, or 8-bit RGBA, so that its alpha
  /// does.
  Orvi::ImagePixel key(Bits bits) const {
    Orvi::ImagePixel pixel(kind == Alpha
                               ? Orvi::DataModelAttributes::PixelRgb
                               : static_cast<Orvi::DataModelAttributes::PixelType>(bits));
    for (auto& byte : pixel.value) byte = 100;
    return pixel;
  }
  bool leavesOut(Bits bits, Value const& value) const {
    if (kind == None) return false;
    if (bits == Bits::Bits1) return value[0] == 0;
    if (kind == Alpha) return value[3] == 0;
    for (int b = 0; b < bitCounts[bits] / 8; ++b)
      if (value[b] != 100) return false;
    return true;
  }
  /// What lies there after the value was drawn over `below`.
  Value drawn(Bits bits, Value const& value, Value const& below) const {
    if (leavesOut(bits, value)) return below;
    if (kind != Alpha || value[3] == 255) return value;
    double const above = value[3] / 255.0;
    double const rest = std::max<int>(below[3], 100) / 255.0 * (1 - above);
    Value result{};
    for (int b = 0; b < 3; ++b)
      result[b] = std::uint8_t((value[b] * above + below[b] * rest) / (above + rest) +
                               0.5 + 1e-9);
    result[3] = std::uint8_t(255 * (above + rest) + 0.5 + 1e-9);
    return result;
  }
};

/// What to test: every size, order and transparency.
struct Case {
  Bits bits;
  int progression;
  Transparency transparency;

  Orvi::ImagePixel key() const { return transparency.key(bits); }
  bool transparent() const { return transparency.kind != Transparency::None; }
};

inline std::string nameOf(Case const& test) {
  char const* const kinds[] = {"", " key", " alpha"};
  std::string name = std::to_string(bitCounts[test.bits]);
  name += " bits, order ";
  name += std::to_string(test.progression);
  return name += kinds[test.transparency.kind];
}

inline std::vector<Case> allCases(int progressions) {
  std::vector<Case> cases;
  for (int bits = 0; bits < 6; ++bits)
    for (int order = 0; order < progressions; ++order)
      for (auto kind : {Transparency::None, Transparency::Key, Transparency::Alpha})
        if (kind != Transparency::Alpha || bits == Bits::Bits32)
          cases.push_back({static_cast<Bits>(bits), order, {kind}});
  return cases;
}

}  // namespace plain
