#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>

#include "core/blit/PixelAccess.h"

namespace Orvi {

/// Mixes 8-bit RGBA pixels; the destination keeps its alpha.
class RgbaBlend {
 public:
  /// From 0, the destination, to 255, the source.
  explicit RgbaBlend(int blend) {
    int const source = std::clamp(blend, 0, 255);
    int const destination = 255 - source;
    for (int i = 0; i < 256; ++i) {
      source_[i] = weight(i, source);
      destination_[i] = weight(i, destination);
    }
  }

  void operator()(unsigned char* dst, unsigned char const* src) const {
    for (int channel = 0; channel < 3; ++channel)
      dst[channel] = static_cast<unsigned char>(
          std::min(destination_[dst[channel]] + source_[src[channel]], 255));
  }

  /// Destination pixel `to + i * step` takes source pixel `from + i`; of a transparent
  /// row by its alpha.
  template <bool Transparent>
  void row(unsigned char* dst, std::ptrdiff_t to, int step, unsigned char const* src,
           std::ptrdiff_t from, int count) const {
    dst += to * 4;
    src += from * 4;
    for (int i = 0; i < count; ++i, dst += step * 4, src += 4)
      if (!Transparent || src[3] == 255)
        (*this)(dst, src);
      else if (src[3] != 0)
        blendSoft(dst, src);
  }

 private:
  /// As much of what an opaque pixel changes as the alpha says.
  void blendSoft(unsigned char* dst, unsigned char const* src) const {
    std::array below{dst[0], dst[1], dst[2]};
    (*this)(dst, src);
    for (int channel = 0; channel < 3; ++channel)
      dst[channel] = static_cast<unsigned char>(
          (dst[channel] * src[3] + below[channel] * (255 - src[3]) + 127) / 255);
  }

  static std::uint8_t weight(int value, int part) {
    return static_cast<std::uint8_t>(((value / 255.0) * (part / 255.0)) * 255.0);
  }

  std::array<std::uint8_t, 256> source_;
  std::array<std::uint8_t, 256> destination_;
};

}  // namespace Orvi
