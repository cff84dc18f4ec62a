/*
 * Writes spans of one source row into a destination row or down a column: plain, without
 * transparent pixels, or mixed by alpha or a fixed weight. Callers set the source row, and for
 * columns the stride and column too, then call `copy` for the spans. Mirroring has two meanings
 * here: the plain splitters count `srcOffset` from the far end of the row, while the others take
 * the span where it is and reverse it in itself. Offsets have to be chosen to suit.
 */
#pragma once

#include "core/blit/ColumnSplitter.h"
#include "core/blit/PixelAccess.h"
#include "core/blit/RgbaBlend.h"
#include "core/blit/RgbaOver.h"
#include "core/blit/RowSplitterBase.h"

// Splitters of pixels of whole bytes. Made by `newRowSplitter`.

namespace Orvi {

template <typename Pixel>
class PixelRowSplitter : public RowSplitterBase<RowSplitter> {
 public:
  explicit PixelRowSplitter(Progression progression)
      : RowSplitterBase(progression != LeftToRight) {}

  void copy(unsigned char* dst, int dstOffset, int srcOffset, int count) override {
    // Keeps a negative count from becoming a huge size in `memmove`.
    if (count < 1) return;
    std::ptrdiff_t const size = sizeof(Pixel);
    // With `width_` 10, a mirrored span with `srcOffset` 2 and `count` 3 gets source pixels 7, 6
    // and 5.
    if (mirrored_)
      mirrorPixels<Pixel>(dst, dstOffset, src_,
                          std::ptrdiff_t(width_) - srcOffset - count, count);
    else
      std::memmove(dst + dstOffset * size, src_ + srcOffset * size, count * size);
  }
};

// Can fill two neighbouring destination columns from two source rows in one pass.
template <typename Pixel>
class PixelColumnRowSplitter : public RowSplitterBase<ColumnSplitter> {
 public:
  explicit PixelColumnRowSplitter(Progression progression)
      : RowSplitterBase(progression == BottomToTop) {}

  void setSourceRow(unsigned char* src, int width) override {
    RowSplitterBase::setSourceRow(src, width);
    // A neighbour belongs to one source row, so `setAdjacentRow` has to come after `setSourceRow`,
    // and again for a new row.
    adjacent_ = nullptr;
  }
  void setAdjacentRow(unsigned char* src2, int side) override {
    adjacent_ = src2;
    // Becomes the step to the neighbouring pixel; 0 counts as left.
    side_ = side > 0 ? 1 : -1;
  }
  void copy(unsigned char* dst, int dstOffset, int srcOffset, int count) override {
    // A pixel index, not bytes: stride 100, column 5 and `dstOffset` 2 give 205.
    std::ptrdiff_t to = dstOffset * stride_ + column_;
    // Picks the same pixels as `PixelRowSplitter`: width 10 and `srcOffset` 2 begin at 7 and step
    // down.
    std::ptrdiff_t from = mirrored_ ? std::ptrdiff_t(width_) - 1 - srcOffset : srcOffset;
    int const step = mirrored_ ? -1 : 1;
    if (adjacent_) {
      for (int i = 0; i < count; ++i, to += stride_, from += step) {
        // Both rows are read at the same index. `side_` has to stay within the destination row:
        // from column 0, -1 would reach the last pixel of the row above.
        storePixel(dst, to, loadPixel<Pixel>(src_, from));
        storePixel(dst, to + side_, loadPixel<Pixel>(adjacent_, from));
      }
    } else {
      for (int i = 0; i < count; ++i, to += stride_, from += step)
        storePixel(dst, to, loadPixel<Pixel>(src_, from));
    }
  }

 private:
  unsigned char* adjacent_ = nullptr;
  int side_ = 0;
};

/// Mirrors within each span; `Test` tells the transparent pixels.
template <typename Pixel, typename Test>
class TransparentPixelRowSplitter : public RowSplitterBase<RowSplitter> {
 public:
  // `AlphaTest` holds no value, so the default serves it; a `KeyTest` gets its key here.
  explicit TransparentPixelRowSplitter(Progression progression, Test test = Test())
      : RowSplitterBase(progression != LeftToRight), test_(test) {}

  void copy(unsigned char* dst, int dstOffset, int srcOffset, int count) override {
    // Mirrored, reading goes forwards and writing backwards: `dstOffset` 20 and `count` 3 fill
    // pixels 22, 21 and 20. `width_` plays no part.
    if (mirrored_)
      copyOpaque<Pixel, -1>(dst, std::ptrdiff_t(dstOffset) + count - 1, src_, srcOffset,
                            count, test_);
    else
      copyOpaque<Pixel, 1>(dst, dstOffset, src_, srcOffset, count, test_);
  }

 private:
  Test const test_;
};

/// Mirrors within each span; `Test` tells the transparent pixels.
template <typename Pixel, typename Test>
class TransparentPixelColumnRowSplitter : public RowSplitterBase<RowSplitter> {
 public:
  // For columns just `BottomToTop` is mirrored; other progressions keep the source order.
  explicit TransparentPixelColumnRowSplitter(Progression progression, Test test = Test())
      : RowSplitterBase(progression == BottomToTop), test_(test) {}

  void copy(unsigned char* dst, int dstOffset, int srcOffset, int count) override {
    std::ptrdiff_t to = dstOffset * stride_ + column_;
    // Here the reading goes backwards instead: `srcOffset` 2 and `count` 3 put pixels 4, 3 and 2
    // down the column.
    std::ptrdiff_t from = mirrored_ ? std::ptrdiff_t(srcOffset) + count - 1 : srcOffset;
    int const step = mirrored_ ? -1 : 1;
    for (int i = 0; i < count; ++i, to += stride_, from += step) {
      Pixel const pixel = loadPixel<Pixel>(src_, from);
      // Unlike `copyOpaque`, this leaves the destination of a transparent pixel unwritten.
      if (!test_(pixel)) storePixel(dst, to, pixel);
    }
  }

 private:
  Test const test_;
};

}  // namespace Orvi

using EightBitRowSplitter = Orvi::PixelRowSplitter<std::uint8_t>;
using EightBitColumnRowSplitter = Orvi::PixelColumnRowSplitter<std::uint8_t>;
using EightBitTransparentRowSplitter =
    Orvi::TransparentPixelRowSplitter<std::uint8_t, Orvi::KeyTest<std::uint8_t>>;
using EightBitTransparentColumnRowSplitter =
    Orvi::TransparentPixelColumnRowSplitter<std::uint8_t, Orvi::KeyTest<std::uint8_t>>;

using SixteenBitRowSplitter = Orvi::PixelRowSplitter<std::uint16_t>;
using SixteenBitColumnRowSplitter = Orvi::PixelColumnRowSplitter<std::uint16_t>;
using SixteenBitTransparentRowSplitter =
    Orvi::TransparentPixelRowSplitter<std::uint16_t, Orvi::KeyTest<std::uint16_t>>;
using SixteenBitTransparentColumnRowSplitter =
    Orvi::TransparentPixelColumnRowSplitter<std::uint16_t, Orvi::KeyTest<std::uint16_t>>;

using ThirtyTwoBitRowSplitter = Orvi::PixelRowSplitter<std::uint32_t>;
using ThirtyTwoBitColumnRowSplitter = Orvi::PixelColumnRowSplitter<std::uint32_t>;
using ThirtyTwoBitTransparentRowSplitter =
    Orvi::TransparentPixelRowSplitter<std::uint32_t, Orvi::KeyTest<std::uint32_t>>;
using ThirtyTwoBitTransparentColumnRowSplitter =
    Orvi::TransparentPixelColumnRowSplitter<std::uint32_t, Orvi::KeyTest<std::uint32_t>>;

using SixtyFourBitRowSplitter = Orvi::PixelRowSplitter<std::uint64_t>;
using SixtyFourBitColumnRowSplitter = Orvi::PixelColumnRowSplitter<std::uint64_t>;
using SixtyFourBitTransparentRowSplitter =
    Orvi::TransparentPixelRowSplitter<std::uint64_t, Orvi::KeyTest<std::uint64_t>>;
using SixtyFourBitTransparentColumnRowSplitter =
    Orvi::TransparentPixelColumnRowSplitter<std::uint64_t, Orvi::KeyTest<std::uint64_t>>;

using OneTwentyEightBitRowSplitter = Orvi::PixelRowSplitter<Orvi::_ORVI_DATA128>;
using OneTwentyEightBitColumnRowSplitter =
    Orvi::PixelColumnRowSplitter<Orvi::_ORVI_DATA128>;
using OneTwentyEightBitTransparentRowSplitter =
    Orvi::TransparentPixelRowSplitter<Orvi::_ORVI_DATA128,
                                      Orvi::KeyTest<Orvi::_ORVI_DATA128>>;
using OneTwentyEightBitTransparentColumnRowSplitter =
    Orvi::TransparentPixelColumnRowSplitter<Orvi::_ORVI_DATA128,
                                            Orvi::KeyTest<Orvi::_ORVI_DATA128>>;

// Laid over the destination. They mirror within each span, too.

class RgbaTransparentRowSplitter : public Orvi::RowSplitterBase<Orvi::RowSplitter> {
 public:
  explicit RgbaTransparentRowSplitter(Progression progression,
                                      Orvi::RgbaOver over = Orvi::RgbaOver())
      : RowSplitterBase(progression != LeftToRight), over_(over) {}

  void copy(unsigned char* dst, int dstOffset, int srcOffset, int count) override {
    // As in `TransparentPixelRowSplitter`, the mirrored case starts at the last destination pixel;
    // the template argument is the step.
    if (mirrored_)
      over_.row<-1>(dst, std::ptrdiff_t(dstOffset) + count - 1, src_, srcOffset, count);
    else
      over_.row<1>(dst, dstOffset, src_, srcOffset, count);
  }

 private:
  Orvi::RgbaOver const over_;
};

class RgbaTransparentColumnRowSplitter : public Orvi::RowSplitterBase<Orvi::RowSplitter> {
 public:
  explicit RgbaTransparentColumnRowSplitter(Progression progression,
                                            Orvi::RgbaOver over = Orvi::RgbaOver())
      : RowSplitterBase(progression == BottomToTop), over_(over) {}

  void copy(unsigned char* dst, int dstOffset, int srcOffset, int count) override {
    std::ptrdiff_t to = dstOffset * stride_ + column_;
    std::ptrdiff_t from = mirrored_ ? std::ptrdiff_t(srcOffset) + count - 1 : srcOffset;
    int const step = mirrored_ ? -1 : 1;
    // `RgbaOver::row` takes its step at compile time, but the stride is known at run time, so
    // pixels are laid one by one. The factor 4 turns pixel indices into bytes.
    for (int i = 0; i < count; ++i, to += stride_, from += step)
      over_(dst + to * 4, src_ + from * 4);
  }

 private:
  Orvi::RgbaOver const over_;
};

class RgbaBlendRowSplitter : public Orvi::RowSplitterBase<Orvi::RowSplitter> {
 public:
  RgbaBlendRowSplitter(Progression progression, int blend)
      : RowSplitterBase(progression != LeftToRight), blend_(blend) {}

  void copy(unsigned char* dst, int dstOffset, int srcOffset, int count) override {
    blendRow<false>(dst, dstOffset, srcOffset, count);
  }

 protected:
  // Shared by both blending splitters, which differ in the template argument alone. Mirrored with
  // `dstOffset` 20 and `count` 3, it starts at 22 and steps by -1, while the source is read
  // forwards.
  template <bool Transparent>
  void blendRow(unsigned char* dst, int dstOffset, int srcOffset, int count) const {
    if (mirrored_)
      blend_.row<Transparent>(dst, std::ptrdiff_t(dstOffset) + count - 1, -1, src_,
                              srcOffset, count);
    else
      blend_.row<Transparent>(dst, dstOffset, 1, src_, srcOffset, count);
  }

 private:
  // Private: the derived class reaches it through `blendRow`.
  Orvi::RgbaBlend const blend_;
};

// Lets the source alpha take part; mirroring and weight stay with the base class.
class RgbaTransparentBlendRowSplitter : public RgbaBlendRowSplitter {
 public:
  using RgbaBlendRowSplitter::RgbaBlendRowSplitter;

  void copy(unsigned char* dst, int dstOffset, int srcOffset, int count) override {
    blendRow<true>(dst, dstOffset, srcOffset, count);
  }
};
