/*
 * Implements the copier interfaces for pixels of 8 to 128 bits. Plain copies move memory,
 * transparent ones test pixels against a key or mix them by alpha, and column copiers turn a run
 * of a row into a vertical one. The transparent classes derive from plain ones and replace just
 * `copy`, so `draw` fills the same way in both. Row copiers keep what their constructor got; a
 * column copier needs `setDestinationIncrement` before `copy`.
 */
#pragma once

#include "core/blit/PixelAccess.h"
#include "core/blit/PixelColumnCopier.h"
#include "core/blit/PixelCopier.h"
#include "core/blit/RgbaBlend.h"
#include "core/blit/RgbaOver.h"

// Copiers of pixels of whole bytes. Made by `newPixelCopier`, `newPixelBlender` and
// `newPixelColumnCopier`.

namespace Orvi {

template <typename Pixel>
class WholePixelCopier : public PixelCopier {
 public:
  void copy(unsigned char* dst, int dstOffset, unsigned char* src, int srcOffset,
            int count) override {
    // A negative count would turn into a huge size for `memmove`.
    if (count < 1) return;
    // A signed size keeps negative offsets negative; `sizeof` alone is unsigned.
    std::ptrdiff_t const size = sizeof(Pixel);
    std::memmove(dst + dstOffset * size, src + srcOffset * size, count * size);
  }
  void draw(unsigned char* dst, int dstOffset, ImagePixel value, int count) override {
    fillPixels(dst, dstOffset, value.as<Pixel>(), count);
  }
};

/// `Test` tells the transparent pixels.
template <typename Pixel, typename Test>
class TransparentPixelCopier : public WholePixelCopier<Pixel> {
 public:
  explicit TransparentPixelCopier(Test test = Test()) : test_(test) {}

  void copy(unsigned char* dst, int dstOffset, unsigned char* src, int srcOffset,
            int count) override {
    // The step of 1 keeps source order; for a transparent pixel `copyOpaque` stores the old
    // destination value again.
    copyOpaque<Pixel, 1>(dst, dstOffset, src, srcOffset, count, test_);
  }

 private:
  Test const test_;
};

template <typename Pixel>
class ColumnPixelCopier : public PixelColumnCopier {
 public:
  explicit ColumnPixelCopier(RowStitcher::Progression progression)
      : mirrored_(progression != RowStitcher::TopToBottom) {}

  void setDestinationIncrement(int rowPixels, int column) override {
    // In pixels, not bytes: `storePixel` multiplies by the pixel size.
    stride_ = rowPixels;
    column_ = column;
  }
  void copy(unsigned char* dst, int dstRow, unsigned char* src, int srcOffset,
            int count) override {
    // With `rowPixels` 100, column 5 and `dstRow` 2 the first pixel is 205 and the next 305.
    std::ptrdiff_t to = dstRow * stride_ + column_;
    // Mirrored, `srcOffset` 10 and `count` 4 read pixels 13, 12, 11 and 10: the run is reversed in
    // itself, not across the row.
    std::ptrdiff_t from = mirrored_ ? std::ptrdiff_t(srcOffset) + count - 1 : srcOffset;
    int const step = mirrored_ ? -1 : 1;
    for (int i = 0; i < count; ++i, to += stride_, from += step)
      storePixel(dst, to, loadPixel<Pixel>(src, from));
  }

 private:
  bool const mirrored_;
  // With the initial 0 a run would pile up on one pixel.
  std::ptrdiff_t stride_ = 0;
  int column_ = 0;
};

}  // namespace Orvi

using EightBitPixelCopier = Orvi::WholePixelCopier<std::uint8_t>;
using EightBitTransparentPixelCopier =
    Orvi::TransparentPixelCopier<std::uint8_t, Orvi::KeyTest<std::uint8_t>>;
using EightBitColumnPixelCopier = Orvi::ColumnPixelCopier<std::uint8_t>;

using SixteenBitPixelCopier = Orvi::WholePixelCopier<std::uint16_t>;
using SixteenBitTransparentPixelCopier =
    Orvi::TransparentPixelCopier<std::uint16_t, Orvi::KeyTest<std::uint16_t>>;
using SixteenBitColumnPixelCopier = Orvi::ColumnPixelCopier<std::uint16_t>;

using ThirtyTwoBitPixelCopier = Orvi::WholePixelCopier<std::uint32_t>;
using ThirtyTwoBitTransparentPixelCopier =
    Orvi::TransparentPixelCopier<std::uint32_t, Orvi::KeyTest<std::uint32_t>>;
using ThirtyTwoBitColumnPixelCopier = Orvi::ColumnPixelCopier<std::uint32_t>;

using SixtyFourBitPixelCopier = Orvi::WholePixelCopier<std::uint64_t>;
using SixtyFourBitTransparentPixelCopier =
    Orvi::TransparentPixelCopier<std::uint64_t, Orvi::KeyTest<std::uint64_t>>;
using SixtyFourBitColumnPixelCopier = Orvi::ColumnPixelCopier<std::uint64_t>;

using OneTwentyEightBitPixelCopier = Orvi::WholePixelCopier<Orvi::_ORVI_DATA128>;
using OneTwentyEightBitTransparentPixelCopier =
    Orvi::TransparentPixelCopier<Orvi::_ORVI_DATA128, Orvi::KeyTest<Orvi::_ORVI_DATA128>>;
using OneTwentyEightBitColumnPixelCopier = Orvi::ColumnPixelCopier<Orvi::_ORVI_DATA128>;

/// Lays pixels over the destination.
class RgbaTransparentPixelCopier : public ThirtyTwoBitPixelCopier {
 public:
  explicit RgbaTransparentPixelCopier(Orvi::RgbaOver over = Orvi::RgbaOver())
      : over_(over) {}

  void copy(unsigned char* dst, int dstOffset, unsigned char* src, int srcOffset,
            int count) override {
    over_.row<1>(dst, dstOffset, src, srcOffset, count);
  }

 private:
  Orvi::RgbaOver const over_;
};

// Mixes source and destination by a weight set at construction, in fills as well as in copies.
class RgbaBlender : public Orvi::PixelCopier {
 public:
  explicit RgbaBlender(int blend) : blend_(blend) {}

  void copy(unsigned char* dst, int dstOffset, unsigned char* src, int srcOffset,
            int count) override {
    blend_.row<false>(dst, dstOffset, 1, src, srcOffset, count);
  }
  void draw(unsigned char* dst, int dstOffset, Orvi::ImagePixel value,
            int count) override {
    // `value` is mixed in pixel by pixel, since the result depends on what is there; 4 is the
    // pixel size in bytes.
    for (int i = 0; i < count; ++i)
      blend_(dst + (std::ptrdiff_t(dstOffset) + i) * 4, value.value);
  }

 protected:
  // Protected, as `RgbaTransparentBlender` uses it with another template argument.
  Orvi::RgbaBlend const blend_;
};

class RgbaTransparentBlender : public RgbaBlender {
 public:
  using RgbaBlender::RgbaBlender;

  void copy(unsigned char* dst, int dstOffset, unsigned char* src, int srcOffset,
            int count) override {
    blend_.row<true>(dst, dstOffset, 1, src, srcOffset, count);
  }
};
