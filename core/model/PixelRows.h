#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <type_traits>

#include "core/base/DataModelAttributes.h"
#include "core/model/HalfRows.h"

/// The loops over rows that the conversions share.
namespace Orvi::PixelRows {

/// Every pixel by itself. The rows must not overlap.
template <typename In, typename Out, typename Convert>
void convert(std::uint8_t const* in, std::uint8_t* out, int width, Convert convertPixel) {
  auto const* __restrict from = reinterpret_cast<In const*>(in);
  auto* __restrict to = reinterpret_cast<Out*>(out);
  for (int i = 0; i < width; ++i) to[i] = convertPixel(from[i]);
}

/// Every pixel by itself, where it is.
template <typename Pixel, typename Change>
void change(std::uint8_t* row, int width, Change changePixel) {
  auto* const pixels = reinterpret_cast<Pixel*>(row);
  for (int i = 0; i < width; ++i) pixels[i] = changePixel(pixels[i]);
}

// Halves convert fast side by side only: rows of them go by way of floats, some samples
// at a time.
constexpr int samplesAtATime = 256;

/// Calls with floats, the place of the first in the row, and their count.
template <typename Call>
void asFloats(std::uint8_t const* halves, int count, Call call) {
  alignas(16) float floats[samplesAtATime];
  for (int first = 0; first < count; first += samplesAtATime) {
    int const some = std::min(samplesAtATime, count - first);
    halfToFloat(reinterpret_cast<half const*>(halves) + first, floats, some);
    call(floats, first, some);
  }
}

/// Every pixel by itself, made of halves. `convertPixel` answers them as floats.
template <typename In, typename Floats, typename Convert>
void convertToHalves(std::uint8_t const* in, std::uint8_t* out, int width,
                     Convert convertPixel) {
  constexpr int samples = sizeof(Floats) / sizeof(float);
  constexpr int most = samplesAtATime / samples;
  Floats floats[most];
  for (int x = 0; x < width; x += most) {
    int const count = std::min(most, width - x);
    convert<In, Floats>(in + x * sizeof(In), reinterpret_cast<std::uint8_t*>(floats),
                        count, convertPixel);
    floatToHalf(reinterpret_cast<float const*>(floats),
                reinterpret_cast<half*>(out) + x * samples, count * samples);
  }
}

/// Exchanges red and blue of 8-bit RGB.
inline void exchangeBytes(std::uint8_t* row, int width) {
  change<std::uint32_t>(row, width, [](std::uint32_t pixel) {
    return (pixel & 0xFF00FF00) | (pixel >> 16 & 0xFF) | (pixel & 0xFF) << 16;
  });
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
  auto const pack = [](std::uint64_t grays) {
    // Gathers the highest bits, the first pixel's on top.
    return std::uint8_t(((grays >> 7 & 0x0101010101010101) * 0x8040201008040201) >> 56);
  };
  std::uint64_t grays;
  for (; width >= 8; width -= 8, in += 8) {
    std::memcpy(&grays, in, 8);
    *out++ = pack(grays);
  }
  if (width == 0) return;
  grays = 0;
  std::memcpy(&grays, in, std::size_t(width));
  *out = pack(grays);
}

/// Calls with the place of red as a constant, 0 or 2, so that the loops need not ask.
template <typename Call>
void withRedAt(DataModelAttributes::ChannelOrder order, Call call) {
  if (order == DataModelAttributes::OrderBgr)
    call(std::integral_constant<int, 2>());
  else
    call(std::integral_constant<int, 0>());
}

/// Four samples of a pixel.
template <typename Sample>
struct Samples {
  Sample at[4];
};

/// Channel 0 to 3 of a pixel in a word: 8 bits each in 32, 16 in 64. Words vectorise
/// where arrays of samples don't.
constexpr int channel(std::uint32_t pixel, int index) {
  return int(pixel >> (8 * index) & 0xFF);
}
constexpr int channel(std::uint64_t pixel, int index) {
  return int(pixel >> (16 * index) & 0xFFFF);
}

/// The weighted grey of integer channels. The order of the sums decides a few greys: keep
/// it.
constexpr int weighed(int red, int green, int blue) {
  return int((red * 0.299 + green * 0.587) + blue * 0.114 + 0.5);
}

/// The weighted grey of float channels, 1 being white.
constexpr float weighed(float red, float green, float blue) {
  return float((green * 0.587 + red * 0.299) + blue * 0.114);
}

/// The weighted greys of pixels of four floats.
inline void weigh(float const* in, float* out, int width,
                  DataModelAttributes::ChannelOrder order) {
  withRedAt(order, [=](auto red) {
    for (int i = 0; i < width; ++i)
      out[i] = weighed(in[4 * i + red], in[4 * i + 1], in[4 * i + 2 - red]);
  });
}

/// The weighted grey, divided, of a row of RGB words.
template <typename Word, typename Gray, int divisor = 1>
void weigh(std::uint8_t const* in, std::uint8_t* out, int width,
           DataModelAttributes::ChannelOrder order) {
  withRedAt(order, [=](auto red) {
    convert<Word, Gray>(in, out, width, [=](Word pixel) {
      auto const gray = std::uint16_t(
          weighed(channel(pixel, red), channel(pixel, 1), channel(pixel, 2 - red)));
      return Gray(gray / divisor);
    });
  });
}

constexpr std::uint16_t halfOne = 0x3C00;

/// Gives all pixels of four samples this alpha.
template <typename Sample>
void setAlpha(std::uint8_t* row, int width, Sample alpha) {
  auto* const samples = reinterpret_cast<Sample*>(row);
  for (int i = 0; i < width; ++i) samples[4 * i + 3] = alpha;
}

/// A float grey, 1 being white, as a byte. Light beyond black and white stays there; NaN
/// is black.
inline std::uint8_t grayByte(float gray) {
  return std::uint8_t(int(std::min(std::max(0.0f, gray * 255.0f), 255.0f)));
}

}  // namespace Orvi::PixelRows
