#pragma once

#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>

#include "core/base/DataModelAttributes.h"
#include "core/base/ImagePixel.h"

namespace Orvi {

// Through memcpy: rows in a client's memory begin at any address.

template <typename Pixel>
Pixel loadPixel(unsigned char const* row, std::ptrdiff_t i) {
  Pixel pixel;
  std::memcpy(&pixel, row + i * std::ptrdiff_t(sizeof(Pixel)), sizeof(Pixel));
  return pixel;
}

template <typename Pixel>
void storePixel(unsigned char* row, std::ptrdiff_t i, Pixel pixel) {
  std::memcpy(row + i * std::ptrdiff_t(sizeof(Pixel)), &pixel, sizeof(Pixel));
}

/// Transparent is one value.
template <typename Pixel>
struct KeyTest {
  Pixel key;
  bool operator()(Pixel pixel) const { return pixel == key; }
};

/// Transparent is an alpha of 0 in the last byte.
struct AlphaTest {
  static constexpr auto mask =
      std::bit_cast<std::uint32_t>(std::array<std::uint8_t, 4>{0, 0, 0, 255});
  bool operator()(std::uint32_t pixel) const { return (pixel & mask) == 0; }
};

/// The key of a stitcher or copier. Of 8-bit ones only grey, palette and plain data have
/// any.
template <typename Pixel>
KeyTest<Pixel> keyOf(ImagePixel const& key) {
  if (sizeof(Pixel) == 1 && key.pixelType != DataModelAttributes::PixelData8 &&
      key.pixelType != DataModelAttributes::PixelGray &&
      key.pixelType != DataModelAttributes::PixelPalette)
    return {Pixel()};
  return {key.as<Pixel>()};
}

template <typename Pixel>
void fillPixels(unsigned char* dst, std::ptrdiff_t to, Pixel pixel, int count) {
  for (int i = 0; i < count; ++i) storePixel(dst, to + i, pixel);
}

/// Destination pixel `to + i` receives source pixel `from + count - 1 - i`.
template <typename Pixel>
void mirrorPixels(unsigned char* dst, std::ptrdiff_t to, unsigned char const* src,
                  std::ptrdiff_t from, int count) {
  int i = 0;
  if constexpr (sizeof(Pixel) == 1)
    for (; i <= count - 8; i += 8) {
      std::uint64_t eight;
      std::memcpy(&eight, src + from + count - 8 - i, 8);
      eight = __builtin_bswap64(eight);
      std::memcpy(dst + to + i, &eight, 8);
    }
  for (; i < count; ++i)
    storePixel(dst, to + i, loadPixel<Pixel>(src, from + count - 1 - i));
}

/// Destination pixel `to + i * Step` receives source pixel `from + i` unless it is
/// transparent.
template <typename Pixel, int Step, typename Test>
void copyOpaque(unsigned char* dst, std::ptrdiff_t to, unsigned char const* src,
                std::ptrdiff_t from, int count, Test test) {
  for (int i = 0; i < count; ++i) {
    Pixel const pixel = loadPixel<Pixel>(src, from + i);
    // Without a branch, the compiler takes many pixels at once.
    Pixel const old = loadPixel<Pixel>(dst, to + i * std::ptrdiff_t(Step));
    storePixel(dst, to + i * std::ptrdiff_t(Step), test(pixel) ? old : pixel);
  }
}

/// Calls `make` with a pixel of the size; null for single bits and sizes that don't
/// exist.
template <typename Result, typename Make>
Result* makeForPixel(DataModelAttributes::BitsPerPixel bitsPerPixel, Make make) {
  switch (bitsPerPixel) {
    case DataModelAttributes::Bits8:
      return make(std::uint8_t());
    case DataModelAttributes::Bits16:
      return make(std::uint16_t());
    case DataModelAttributes::Bits32:
      return make(std::uint32_t());
    case DataModelAttributes::Bits64:
      return make(std::uint64_t());
    case DataModelAttributes::Bits128:
      return make(_ORVI_DATA128());
    default:
      return nullptr;
  }
}

}  // namespace Orvi
