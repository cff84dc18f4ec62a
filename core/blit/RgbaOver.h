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
    // Most pictures are opaque or clear but for their edges.
    constexpr int atOnce = 16;
    for (int first = 0; first < count; first += atOnce) {
      int const some = std::min(atOnce, count - first);
      unsigned char const* const pixels = src + (from + first) * 4;
      std::uint8_t all = 255, any = 0;
      for (int i = 0; i < some; ++i) all &= pixels[4 * i + 3], any |= pixels[4 * i + 3];
      if (!any) continue;
      unsigned char* const below = dst + (to + std::ptrdiff_t(first) * Step) * 4;
      if (Step == 1 && all == 255)
        std::memcpy(below, pixels, std::size_t(some) * 4);
      else
        for (int i = 0; i < some; ++i) (*this)(below + i * Step * 4, pixels + i * 4);
    }
  }

  void operator()(unsigned char* dst, unsigned char const* src) const {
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

 private:
  std::uint8_t leastAlpha_;
};

}  // namespace Orvi
