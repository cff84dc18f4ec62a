#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstring>

#include "core/blit/PixelAccess.h"

namespace Orvi {

/// Lays 8-bit RGBA pixels over others, each by its alpha.
class RgbaOver {
 public:
  /// `leastAlpha` is 255 where the pixels below have no alpha and are opaque, else 0.
  explicit RgbaOver(std::uint8_t leastAlpha = 0) : leastAlpha_(leastAlpha) {}

  /// Destination pixel `to + i * Step` takes source pixel `from + i`.
  template <int Step>
  void row(unsigned char* dst, std::ptrdiff_t to, unsigned char const* src,
           std::ptrdiff_t from, int count) const {
    dst += to * 4;
    src += from * 4;
    for (; count >= atOnce; count -= atOnce, src += atOnce * 4, dst += atOnce * Step * 4)
      block<Step>(dst, src);
    for (int i = 0; i < count; ++i) (*this)(dst + i * Step * 4, src + i * 4);
  }

  void operator()(unsigned char* dst, unsigned char const* src) const {
    if (std::max(dst[3], leastAlpha_) == 255)
      overOpaque(dst, src);
    else
      overAny(dst, src);
  }

 private:
  static constexpr int atOnce = 16;
  static constexpr std::uint32_t opaque = 0xFF000000;

  /// Most pictures are opaque or clear but for their edges. Without a branch for each
  /// pixel, the compiler takes many at once.
  template <int Step>
  void block(unsigned char* dst, unsigned char const* src) const {
    std::uint32_t all = opaque, any = 0, below = opaque;
    for (int i = 0; i < atOnce; ++i) {
      auto const pixel = loadPixel<std::uint32_t>(src, i);
      all &= pixel;
      any |= pixel;
    }
    if (!(any & opaque)) return;
    if (all == opaque) {
      for (int i = 0; i < atOnce; ++i)
        storePixel(dst, i * Step, loadPixel<std::uint32_t>(src, i));
      return;
    }
    if (leastAlpha_ != 255)
      for (int i = 0; i < atOnce; ++i) below &= loadPixel<std::uint32_t>(dst, i * Step);
    if (below == opaque)
      for (int i = 0; i < atOnce; ++i) overOpaque(dst + i * Step * 4, src + i * 4);
    else
      for (int i = 0; i < atOnce; ++i) overAny(dst + i * Step * 4, src + i * 4);
  }

  /// What `overAny` does where the pixel below is opaque.
  static void overOpaque(unsigned char* dst, unsigned char const* src) {
    auto const above = loadPixel<std::uint32_t>(src, 0);
    auto const below = loadPixel<std::uint32_t>(dst, 0);
    std::uint32_t const alpha = above >> 24;
    // Two channels side by side, with 16 bits for each, and divided by 255.
    auto const mixed = [=](int shift) {
      constexpr std::uint32_t channels = 0x00FF00FF;
      std::uint32_t const sum = (above >> shift & channels) * alpha +
                                (below >> shift & channels) * (255 - alpha) + 0x007F007F;
      return (sum + 0x00010001 + (sum >> 8 & channels)) >> 8 & channels;
    };
    std::uint32_t const pixel = mixed(0) | mixed(8) << 8 | opaque;
    storePixel(dst, 0, alpha ? pixel : below);
  }

  void overAny(unsigned char* dst, unsigned char const* src) const {
    unsigned const above = src[3], below = std::max(dst[3], leastAlpha_);
    if (above == 0) return;
    if (above == 255 || below == 0) {
      std::memcpy(dst, src, 4);
      return;
    }
    // In 255 parts of a part: faint strokes would never add up otherwise.
    unsigned const fromAbove = above * 255, fromBelow = below * (255 - above);
    unsigned const sum = fromAbove + fromBelow;
    for (int channel = 0; channel < 3; ++channel)
      dst[channel] = static_cast<unsigned char>(
          (src[channel] * fromAbove + dst[channel] * fromBelow + sum / 2) / sum);
    dst[3] = static_cast<unsigned char>((sum + 127) / 255);
  }

  std::uint8_t leastAlpha_;
};

}  // namespace Orvi
