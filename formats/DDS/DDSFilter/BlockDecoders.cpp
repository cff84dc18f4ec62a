/*
 * Unpacks compressed DDS blocks into 16 pixels of red, green, blue and alpha. blockDecoderOf picks
 * the size in bytes and the function for a format. For BC1 to BC5 that function copies the block
 * into a struct, works out the few colours or levels its ends allow, and looks up the code of each
 * pixel among them. BC6H and BC7 go to decoders of their own.
 */
#include "formats/DDS/DDSFilter/BlockDecoders.h"

#include <algorithm>
#include <cstring>

#include "formats/DDS/DDSFilter/PartitionedBlocks.h"

namespace DDS {

namespace {

// Mirrors the stored bytes, so the order and the sizes of the fields must stay: 2 + 2 + 4 bytes.
struct DXTColourBlock {
  std::uint16_t colours[2];  // 5-6-5
  std::uint32_t indexes;     // two bits a pixel
};

struct DXTExplicitAlphaBlock {
  std::uint64_t alphas;  // four bits a pixel
};

/// Also holds a channel of BC4 and BC5.
struct DXTInterpolatedAlphaBlock {
  std::uint8_t end(int which) const {
    return static_cast<std::uint8_t>(bits >> 8 * which);
  }
  // The two ends take the low 16 bits, and pixel 15 the top three, from bit 61.
  unsigned code(int pixel) const { return bits >> (16 + 3 * pixel) & 7; }

  std::uint64_t bits;
};

template <typename Block>
Block blockAt(std::uint8_t const* bytes) {
  Block block;
  // Copied, since the bytes may not be aligned for the block's integers.
  std::memcpy(&block, bytes, sizeof block);
  return block;
}

/// From 0 to 255.
struct ColourValue {
  ColourValue(float red, float green, float blue, float alpha)
      : a(alpha), b(blue), g(green), r(red) {}

  ColourValue operator+(ColourValue const& other) const {
    return {r + other.r, g + other.g, b + other.b, a + other.a};
  }
  ColourValue operator/(int n) const { return {r / n, g / n, b / n, a / n}; }
  friend ColourValue operator*(int n, ColourValue const& colour) {
    return {n * colour.r, n * colour.g, n * colour.b, n * colour.a};
  }
  Pixel truncated() const {
    return {static_cast<std::uint8_t>(r), static_cast<std::uint8_t>(g),
            static_cast<std::uint8_t>(b), static_cast<std::uint8_t>(a)};
  }

  float a, b, g, r;
};

ColourValue _UnpackColour(std::uint16_t colour) {
  // The high bits are repeated below, so that the full range is reached: 31 gives 248 + 7 = 255,
  // and a green of 63 gives 252 + 3 = 255.
  int const red = colour >> 11, green = colour >> 5 & 63, blue = colour & 31;
  return ColourValue(red * 8 + red / 4, green * 4 + green / 16, blue * 8 + blue / 4, 255);
}

void _UnpackDXTColour(DXTColourBlock block, bool hasTransparentColour,
                      BlockPixels& pixels) {
  ColourValue const first = _UnpackColour(block.colours[0]);
  ColourValue const second = _UnpackColour(block.colours[1]);
  std::array<Pixel, 4> colours{first.truncated(), second.truncated()};
  // The order of the ends chooses the mode. Here the third colour is the half-way mix, and the
  // fourth keeps its zeros: transparent black.
  if (hasTransparentColour && block.colours[0] <= block.colours[1]) {
    colours[2] = ((first + second) / 2).truncated();
  } else {
    colours[2] = ((2 * first + second) / 3).truncated();
    colours[3] = ((2 * second + first) / 3).truncated();
  }
  for (int i = 0; i < 16; ++i) pixels[i] = colours[block.indexes >> 2 * i & 3];
}

void _UnpackDXTAlpha(DXTExplicitAlphaBlock block, BlockPixels& pixels) {
  // Times 17 spreads 0 to 15 over 0 to 255: 8 gives 136.
  for (int i = 0; i < 16; ++i)
    pixels[i][3] = static_cast<std::uint8_t>((block.alphas >> 4 * i & 15) * 17);
}

void _UnpackDXTAlpha(DXTInterpolatedAlphaBlock block, BlockPixels& pixels) {
  std::array<std::uint8_t, 8> alphas{block.end(0), block.end(1), 0, 0, 0, 0, 0, 255};
  float const first = alphas[0], second = alphas[1];
  auto const interpolate = [&](int count, float step) {
    for (int i = 0; i < count; ++i)
      alphas[2 + i] =
          static_cast<std::uint8_t>((count - i) * step * first + (i + 1) * step * second);
  };
  // A larger first end means six levels between the ends, so 255 and 0 start with 218. Otherwise
  // there are four, and codes 6 and 7 stay 0 and 255.
  if (first > second)
    interpolate(6, 0.14285715f);
  else
    interpolate(4, 0.2f);
  for (int i = 0; i < 16; ++i) pixels[i][3] = alphas[block.code(i)];
}

void decodeBC1(std::uint8_t const* block, BlockPixels& pixels) {
  _UnpackDXTColour(blockAt<DXTColourBlock>(block), true, pixels);
}

template <typename AlphaBlock>
void decodeWithAlpha(std::uint8_t const* block, BlockPixels& pixels) {
  // The colours come second in the block but are unpacked first: they assign whole pixels, and
  // would overwrite the alphas.
  _UnpackDXTColour(blockAt<DXTColourBlock>(block + 8), false, pixels);
  _UnpackDXTAlpha(blockAt<AlphaBlock>(block), pixels);
}

/// The eight levels of a BC4 or BC5 channel. Signed ones run from -127 to 127, and their
/// 0 becomes 128.
template <bool isSigned>
std::array<std::uint8_t, 8> levelsOf(DXTInterpolatedAlphaBlock block) {
  auto const stored = [&](int which) -> int {
    return isSigned ? static_cast<std::int8_t>(block.end(which)) : block.end(which);
  };
  auto const mixed = [&](int share, int steps) {
    // A stored -128 counts as -127. Unsigned ends of 200 and 100 give 1300 / 7 = 185 for a share
    // of 1 in 7.
    int const sum =
        (steps - share) * std::max(stored(0), -127) + share * std::max(stored(1), -127);
    // Signed sums move up by 127 and are stretched from 254 to 255 steps with rounding: 0 gives
    // 32512 / 254 = 128.
    return static_cast<std::uint8_t>(
        isSigned ? ((sum + 127 * steps) * 255 + 127 * steps) / (254 * steps)
                 : sum / steps);
  };
  std::array<std::uint8_t, 8> levels{mixed(0, 1), mixed(1, 1), 0, 0, 0, 0, 0, 255};
  if (stored(0) > stored(1))
    for (int i = 1; i < 7; ++i) levels[1 + i] = mixed(i, 7);
  else
    for (int i = 1; i < 5; ++i) levels[1 + i] = mixed(i, 5);
  return levels;
}

template <bool isSigned>
void decodeBC4(std::uint8_t const* block, BlockPixels& pixels) {
  auto const channel = blockAt<DXTInterpolatedAlphaBlock>(block);
  auto const levels = levelsOf<isSigned>(channel);
  for (int i = 0; i < 16; ++i) {
    std::uint8_t const grey = levels[channel.code(i)];
    pixels[i] = {grey, grey, grey, 255};
  }
}

template <bool isSigned>
void decodeBC5(std::uint8_t const* block, BlockPixels& pixels) {
  auto const red = blockAt<DXTInterpolatedAlphaBlock>(block);
  auto const green = blockAt<DXTInterpolatedAlphaBlock>(block + 8);
  auto const reds = levelsOf<isSigned>(red), greens = levelsOf<isSigned>(green);
  for (int i = 0; i < 16; ++i)
    pixels[i] = {reds[red.code(i)], greens[green.code(i)], 0, 255};
}

struct FormatsUpTo {
  ImgFormat last;
  BlockDecoder decoder;
};

// Sorted by `last`, as the binary search needs. A format between two entries belongs to the later
// one. The number is the size of a block in bytes.
constexpr FormatsUpTo decoders[] = {
    {BC1Srgb, {8, decodeBC1}},
    {BC2Srgb, {16, decodeWithAlpha<DXTExplicitAlphaBlock>}},
    {BC3Srgb, {16, decodeWithAlpha<DXTInterpolatedAlphaBlock>}},
    {BC4, {8, decodeBC4<false>}},
    {BC4Signed, {8, decodeBC4<true>}},
    {BC5, {16, decodeBC5<false>}},
    {BC5Signed, {16, decodeBC5<true>}},
    {BC6H, {16, decodeBC6H}},
    {BC6HSigned, {16, decodeSignedBC6H}},
    {BC7Srgb, {16, decodeBC7}},
    {DXT3, {16, decodeWithAlpha<DXTExplicitAlphaBlock>}},
    {DXT5, {16, decodeWithAlpha<DXTInterpolatedAlphaBlock>}},
};

}  // namespace

BlockDecoder blockDecoderOf(ImgFormat format) {
  // Expects a format up to DXT5, the last entry, so that the search ends on one.
  return std::ranges::lower_bound(decoders, format, {}, &FormatsUpTo::last)->decoder;
}

}  // namespace DDS
