/*
 * Turns packed pixels into four bytes each by table lookup. The constructor builds a table for
 * each channel from its mask, so that decoding is a shift, a mask and a lookup. Grey formats reuse
 * the first mask for all colours.
 */
#include "formats/DDS/DDSFilter/MaskDecoder.h"

#include <bit>

namespace DDS {

namespace {

/// Grey goes into all three colours.
std::array<std::uint32_t, 4> _Trans2RGB(DDSPixelFormat const& pixels) {
  auto masks = pixels.masks;
  if (pixels.format == A4L4 || pixels.format == A8L8) masks[1] = masks[2] = masks[0];
  return masks;
}

/// Repeats the bits until they fill a byte.
std::uint8_t _TruncAlign(std::uint32_t value, int width) {
  int filled = width;
  std::uint32_t repeated = value;
  // For 101 in 3 bits this builds 101101101, and the final shift drops one bit to give 10110110,
  // or 182. All ones thus become 255.
  for (; filled < 8; filled += width) repeated = repeated << width | value;
  return static_cast<std::uint8_t>(repeated >> (filled - 8));
}

}  // namespace

MaskDecoder::MaskDecoder(DDSPixelFormat const& pixels) : bitCount_(pixels.bitCount) {
  auto const masks = _Trans2RGB(pixels);
  // A channel without a mask keeps largest 0, so any pixel picks entry 0 of its default table,
  // 255.
  for (int i = 0; i < 4; ++i)
    if (masks[i] != 0) channels_[i] = _AlignParm(masks[i]);
}

MaskDecoder::Channel MaskDecoder::_AlignParm(std::uint32_t mask) {
  Channel channel;
  channel.shift = std::countr_zero(mask);
  channel.largest = mask >> channel.shift;
  // The table has 256 entries, so a mask wider than eight bits would write past it.
  for (std::uint32_t value = 0; value <= channel.largest; ++value)
    channel.levels[value] = _TruncAlign(value, std::popcount(mask));
  return channel;
}

template <int pixelBytes>
void MaskDecoder::decodePixels(std::uint8_t const* stored, int count,
                               std::uint8_t* __restrict rgba) const {
  for (; count > 0; --count, stored += pixelBytes) {
    std::uint32_t pixel = 0;
    // Builds the word from its lowest byte up, which also works for three bytes and unaligned
    // data.
    for (int i = 0; i < pixelBytes; ++i) pixel |= std::uint32_t{stored[i]} << 8 * i;
    for (Channel const& channel : channels_)
      *rgba++ = channel.levels[pixel >> channel.shift & channel.largest];
  }
}

void MaskDecoder::_Transform2R8G8B8A8(std::uint8_t const* stored, int count,
                                      std::uint8_t* rgba) const {
  switch (bitCount_) {
    case 8:
      return decodePixels<1>(stored, count, rgba);
    case 16:
      return decodePixels<2>(stored, count, rgba);
    case 24:
      return decodePixels<3>(stored, count, rgba);
    default:
      return decodePixels<4>(stored, count, rgba);
  }
}

}  // namespace DDS
