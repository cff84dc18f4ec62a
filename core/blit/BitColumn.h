#pragma once

#include <cstddef>

namespace Orvi {

/// One column of single bits.
struct BitColumn {
  std::ptrdiff_t stride = 0;  ///< bytes from row to row
  int column = 0;

  /// Writes `count` bits of a row from `row` on downward; mirrored, the last one is at
  /// the top. With `SetOnly` the zeros among them change nothing.
  template <bool SetOnly>
  void write(unsigned char* pixels, int row, unsigned char const* src, int srcBit,
             int count, bool mirrored) const {
    unsigned char* to = pixels + row * stride + column / 8;
    unsigned const shift = 7 - column % 8;
    unsigned char const keep = SetOnly ? 0xFF : ~(1u << shift);
    std::ptrdiff_t from = mirrored ? std::ptrdiff_t(srcBit) + count - 1 : srcBit;
    int const step = mirrored ? -1 : 1;
    for (int i = 0; i < count; ++i, to += stride, from += step)
      *to = (*to & keep) | (src[from >> 3] >> (7 - (from & 7)) & 1u) << shift;
  }
};

}  // namespace Orvi
