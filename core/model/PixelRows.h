#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>

/// The loops that the conversions of rows share.
namespace Orvi::PixelRows {

/// Every pixel by itself. The rows must not overlap.
template <typename In, typename Out, typename Convert>
void convert(std::uint8_t const* in, std::uint8_t* out, int width, Convert convertPixel) {
  auto const* __restrict from = reinterpret_cast<In const*>(in);
  auto* __restrict to = reinterpret_cast<Out*>(out);
  for (int i = 0; i < width; ++i) to[i] = convertPixel(from[i]);
}

/// One of two pixels for each bit.
template <typename Pixel>
void expandBits(std::uint8_t const* in, std::uint8_t* out, int width, Pixel const& zero,
                Pixel const& one) {
  Pixel fours[16][4];
  for (int bits = 0; bits < 16; ++bits)
    for (int i = 0; i < 4; ++i) fours[bits][i] = bits >> (3 - i) & 1 ? one : zero;
  for (; width >= 8; width -= 8, ++in, out += 8 * sizeof(Pixel)) {
    std::memcpy(out, fours[*in >> 4], sizeof fours[0]);
    std::memcpy(out + sizeof fours[0], fours[*in & 15], sizeof fours[0]);
  }
  for (int i = 0; i < width; ++i)
    std::memcpy(out + i * sizeof(Pixel), *in >> (7 - i) & 1 ? &one : &zero,
                sizeof(Pixel));
}

/// A set bit for each grey of 128 and above. The bits after the last pixel are 0.
inline void packGray(std::uint8_t const* in, std::uint8_t* out, int width) {
  for (; width > 0; width -= 8, in += 8, ++out) {
    std::uint64_t grays = 0;
    std::memcpy(&grays, in, std::min(width, 8));
    // Gathers the highest bits, the first pixel's on top.
    *out = std::uint8_t(((grays >> 7 & 0x0101010101010101) * 0x8040201008040201) >> 56);
  }
}

struct Channels {
  std::uint32_t red, green, blue;
};

/// Stores the weighted grey of each pixel's channels, of at most 16 bits.
///
/// The grey is (R x 0.299 + G x 0.587) + B x 0.114 + 0.5 in double precision. In integers
/// it is the same, except where the sum hits a whole number: there the rounding of the
/// doubles decides.
template <typename Load, typename Store>
void weighGray(int width, Load load, Store store) {
  constexpr int blockSize = 128;
  for (int start = 0; start < width; start += blockSize) {
    int const end = std::min(start + blockSize, width);
    std::uint32_t wholes = 0;
    for (int i = start; i < end; ++i) {
      Channels const c = load(i);
      std::uint32_t const sum = 299 * c.red + 587 * c.green + 114 * c.blue + 500;
      std::uint32_t const gray = sum / 1000;
      wholes |= gray * 1000 == sum;
      store(i, gray);
    }
    if (!wholes) continue;
    for (int i = start; i < end; ++i) {
      Channels const c = load(i);
      store(i, std::uint32_t((c.red * 0.299 + c.green * 0.587) + c.blue * 0.114 + 0.5));
    }
  }
}

}  // namespace Orvi::PixelRows
