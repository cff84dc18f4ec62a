#pragma once

#include <Imath/half.h>

#include <algorithm>
#include <array>
#include <cstdint>
#include <type_traits>

#include "core/blit/PixelCopiers.h"
#include "core/blit/RowSplitterBase.h"

namespace Orvi {

// Soft pixels are drawn in full over colours of more than 8 bits, which aren't mixed. Of
// both alphas the greater stays: what is opaque gets no spots that can be seen through.

/// `Pixel` is an array of four samples, or a word with the alpha in its highest two bits.
template <typename Pixel>
void drawInFull(unsigned char* dst, std::ptrdiff_t to, unsigned char const* src,
                std::ptrdiff_t from, int count) {
  for (int i = 0; i < count; ++i) {
    auto pixel = loadPixel<Pixel>(src, from + i);
    auto const below = loadPixel<Pixel>(dst, to + i);
    if constexpr (std::is_integral_v<Pixel>)
      pixel = std::max(pixel >> 30, below >> 30) << 30 | (pixel & ~(3u << 30));
    else
      pixel[3] = std::max(pixel[3], below[3]);
    storePixel(dst, to + i, pixel);
  }
}

template <typename Pixel>
class DeepColorSplitter : public RowSplitterBase<RowSplitter> {
 public:
  DeepColorSplitter() : RowSplitterBase(false) {}
  void copy(unsigned char* dst, int dstOffset, int srcOffset, int count) override {
    drawInFull<Pixel>(dst, dstOffset, src_, srcOffset, count);
  }
};

template <typename Pixel>
class DeepColorCopier : public WholePixelCopier<Pixel> {
 public:
  void copy(unsigned char* dst, int dstOffset, unsigned char* src, int srcOffset,
            int count) override {
    drawInFull<Pixel>(dst, dstOffset, src, srcOffset, count);
  }
};

/// A `Drawing` of the model's pixels, null for others than deep colours with an alpha.
template <template <typename> class Drawing, typename Result>
Result* newDeepColorDrawing(DataModelAttributes::DataModelType model) {
  switch (model) {
    case DataModelAttributes::TypeRgb10:
      return new Drawing<std::uint32_t>;
    case DataModelAttributes::TypeRgb16i:
      return new Drawing<std::array<std::uint16_t, 4>>;
    case DataModelAttributes::TypeRgb16f:
      return new Drawing<std::array<Imath::half, 4>>;
    case DataModelAttributes::TypeRgb32f:
      return new Drawing<std::array<float, 4>>;
    default:
      return nullptr;
  }
}

}  // namespace Orvi
