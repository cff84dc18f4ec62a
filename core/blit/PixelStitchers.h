/*
 * Copies runs of source pixels into one destination row, reading along a source row or down a
 * source column, forwards or mirrored, opaque or leaving out transparent pixels. The classes share
 * the stride, source index, destination and write position kept in `RowStitcherBase`; a `blit`
 * writes its run at `position_` and then moves that on, so the next run joins it. Source increment
 * and destination must therefore be set before the first `blit`, and the order of the runs decides
 * where they land. The aliases at the end fix pixel type and transparency test.
 */
#pragma once

#include "core/blit/ColumnStitcher.h"
#include "core/blit/PixelAccess.h"
#include "core/blit/RowStitcherBase.h"

// Stitchers of pixels of whole bytes. Made by `newRowStitcher`.

namespace Orvi {

// An opaque row as it is: the pixels keep their order, so a run is one block of bytes.
template <typename Pixel>
class LeftRightRowStitcher : public RowStitcherBase<RowStitcher> {
 public:
  LeftRightRowStitcher() : RowStitcherBase(false) {}

  void blit(unsigned char* src, int offset, int count) override {
    // A negative count would turn into a huge size in `memmove`. Such a run, like an empty one,
    // leaves `position_` where it was.
    if (count < 1) return;
    // Signed, because `sizeof` is unsigned and would make a negative factor in these products
    // wrap.
    std::ptrdiff_t const size = sizeof(Pixel);
    std::memmove(dst_ + position_ * size, src + stride_ * index_ + offset * size,
                 count * size);
    position_ += count;
  }
};

template <typename Pixel>
class RightLeftRowStitcher : public RowStitcherBase<RowStitcher> {
 public:
  RightLeftRowStitcher() : RowStitcherBase(true) {}

  void blit(unsigned char* src, int offset, int count) override {
    // `position_` is the rightmost pixel still to be filled, but what is passed here is the
    // leftmost one of the run: with `position_` 9 and `count` 4 that is 6, and the next run then
    // has its right end at 5.
    mirrorPixels<Pixel>(dst_, position_ - count + 1, src + stride_ * index_, offset,
                        count);
    position_ -= count;
  }
};

/// Rows in either direction; `Test` tells the transparent pixels.
template <typename Pixel, typename Test>
class TransparentRowRowStitcher : public RowStitcherBase<RowStitcher> {
 public:
  // Whatever isn't `LeftToRight` counts as mirrored, the column progressions too; `newRowStitcher`
  // gives those to another class.
  explicit TransparentRowRowStitcher(Progression progression, Test test = Test())
      : RowStitcherBase(progression != LeftToRight), test_(test) {}

  void blit(unsigned char* src, int offset, int count) override {
    src += stride_ * index_;
    if (mirrored_) {
      // Takes `position_` itself and a step of -1, unlike `mirrorPixels`, which is given the
      // lowest pixel of the run.
      copyOpaque<Pixel, -1>(dst_, position_, src, offset, count, test_);
      position_ -= count;
    } else {
      copyOpaque<Pixel, 1>(dst_, position_, src, offset, count, test_);
      // Moves by the whole run: transparent pixels take up their place too, or later runs would
      // shift.
      position_ += count;
    }
  }

 private:
  Test const test_;
};

// Opaque columns, optionally two neighbouring ones into two destination rows in a single pass down
// the source.
template <typename Pixel>
class ColumnRowStitcher : public RowStitcherBase<ColumnStitcher> {
 public:
  explicit ColumnRowStitcher(Progression progression)
      : RowStitcherBase(progression == BottomToTop) {}

  void setDestination(unsigned char* dst, int start, int count) override {
    RowStitcherBase::setDestination(dst, start, count);
    // A second row lasts only until the next `setDestination`, so `setAdjacentDestination` has to
    // be called after it, and again for each new pair.
    adjacent_ = nullptr;
  }
  void setAdjacentDestination(unsigned char* dst2, int side) override {
    adjacent_ = dst2;
    // Counted in pixels from the column being read: 1 is the pixel to its right, -1 the one to its
    // left.
    side_ = side;
  }
  void blit(unsigned char* src, int offset, int count) override {
    int const step = mirrored_ ? -1 : 1;
    // For columns `offset` picks the row and `index_` the pixel in it: with a stride of 640 bytes,
    // `offset` 2, `index_` 5 and pixels of 4 bytes, reading starts at byte 1300.
    unsigned char const* from =
        src + offset * stride_ + index_ * std::ptrdiff_t(sizeof(Pixel));
    if (adjacent_) {
      for (int i = 0; i < count; ++i, from += stride_) {
        // Mirrored from `position_` 9, three pixels go to 9, 8 and 7, and `position_` ends at 6.
        // Both rows use the same place.
        std::ptrdiff_t const to = position_ + std::ptrdiff_t(i) * step;
        storePixel(dst_, to, loadPixel<Pixel>(from, 0));
        storePixel(adjacent_, to, loadPixel<Pixel>(from, side_));
      }
    } else {
      for (int i = 0; i < count; ++i, from += stride_)
        storePixel(dst_, position_ + std::ptrdiff_t(i) * step, loadPixel<Pixel>(from, 0));
    }
    position_ += step * count;
  }

 private:
  unsigned char* adjacent_ = nullptr;
  int side_ = 0;
};

/// Columns in either direction; `Test` tells the transparent pixels.
template <typename Pixel, typename Test>
class TransparentColumnRowStitcher : public RowStitcherBase<RowStitcher> {
 public:
  explicit TransparentColumnRowStitcher(Progression progression, Test test = Test())
      : RowStitcherBase(progression == BottomToTop), test_(test) {}

  void blit(unsigned char* src, int offset, int count) override {
    int const step = mirrored_ ? -1 : 1;
    unsigned char const* from =
        src + offset * stride_ + index_ * std::ptrdiff_t(sizeof(Pixel));
    for (int i = 0; i < count; ++i, from += stride_) {
      Pixel const pixel = loadPixel<Pixel>(from, 0);
      // The pixel is loaded once, for test and store alike. A transparent one is skipped but keeps
      // its place, as `to` follows from `i` and not from the number of pixels stored.
      if (!test_(pixel)) storePixel(dst_, position_ + std::ptrdiff_t(i) * step, pixel);
    }
    position_ += step * count;
  }

 private:
  Test const test_;
};

}  // namespace Orvi

using EightBitLeftRightRowStitcher = Orvi::LeftRightRowStitcher<std::uint8_t>;
using EightBitRightLeftRowStitcher = Orvi::RightLeftRowStitcher<std::uint8_t>;
using EightBitTransparentRowRowStitcher =
    Orvi::TransparentRowRowStitcher<std::uint8_t, Orvi::KeyTest<std::uint8_t>>;
using EightBitColumnRowStitcher = Orvi::ColumnRowStitcher<std::uint8_t>;
using EightBitTransparentColumnRowStitcher =
    Orvi::TransparentColumnRowStitcher<std::uint8_t, Orvi::KeyTest<std::uint8_t>>;

using SixteenBitLeftRightRowStitcher = Orvi::LeftRightRowStitcher<std::uint16_t>;
using SixteenBitRightLeftRowStitcher = Orvi::RightLeftRowStitcher<std::uint16_t>;
using SixteenBitTransparentRowRowStitcher =
    Orvi::TransparentRowRowStitcher<std::uint16_t, Orvi::KeyTest<std::uint16_t>>;
using SixteenBitColumnRowStitcher = Orvi::ColumnRowStitcher<std::uint16_t>;
using SixteenBitTransparentColumnRowStitcher =
    Orvi::TransparentColumnRowStitcher<std::uint16_t, Orvi::KeyTest<std::uint16_t>>;

using ThirtyTwoBitLeftRightRowStitcher = Orvi::LeftRightRowStitcher<std::uint32_t>;
using ThirtyTwoBitRightLeftRowStitcher = Orvi::RightLeftRowStitcher<std::uint32_t>;
using ThirtyTwoBitTransparentRowRowStitcher =
    Orvi::TransparentRowRowStitcher<std::uint32_t, Orvi::KeyTest<std::uint32_t>>;
using ThirtyTwoBitColumnRowStitcher = Orvi::ColumnRowStitcher<std::uint32_t>;
using ThirtyTwoBitTransparentColumnRowStitcher =
    Orvi::TransparentColumnRowStitcher<std::uint32_t, Orvi::KeyTest<std::uint32_t>>;

using SixtyFourBitLeftRightRowStitcher = Orvi::LeftRightRowStitcher<std::uint64_t>;
using SixtyFourBitRightLeftRowStitcher = Orvi::RightLeftRowStitcher<std::uint64_t>;
using SixtyFourBitTransparentRowRowStitcher =
    Orvi::TransparentRowRowStitcher<std::uint64_t, Orvi::KeyTest<std::uint64_t>>;
using SixtyFourBitColumnRowStitcher = Orvi::ColumnRowStitcher<std::uint64_t>;
using SixtyFourBitTransparentColumnRowStitcher =
    Orvi::TransparentColumnRowStitcher<std::uint64_t, Orvi::KeyTest<std::uint64_t>>;

using OneTwentyEightBitLeftRightRowStitcher =
    Orvi::LeftRightRowStitcher<Orvi::_ORVI_DATA128>;
using OneTwentyEightBitRightLeftRowStitcher =
    Orvi::RightLeftRowStitcher<Orvi::_ORVI_DATA128>;
using OneTwentyEightBitTransparentRowRowStitcher =
    Orvi::TransparentRowRowStitcher<Orvi::_ORVI_DATA128,
                                    Orvi::KeyTest<Orvi::_ORVI_DATA128>>;
using OneTwentyEightBitColumnRowStitcher = Orvi::ColumnRowStitcher<Orvi::_ORVI_DATA128>;
using OneTwentyEightBitTransparentColumnRowStitcher =
    Orvi::TransparentColumnRowStitcher<Orvi::_ORVI_DATA128,
                                       Orvi::KeyTest<Orvi::_ORVI_DATA128>>;

// Transparent by alpha.
using RgbaTransparentRowRowStitcher =
    Orvi::TransparentRowRowStitcher<std::uint32_t, Orvi::AlphaTest>;
using RgbaTransparentColumnRowStitcher =
    Orvi::TransparentColumnRowStitcher<std::uint32_t, Orvi::AlphaTest>;
