/*
 * Collects spans of source rows or columns into one destination row of bits. `index_` picks the
 * source row or column, and `position_` is where the next span goes, so the order of `blit` calls
 * decides the place in the destination. Mirrored stitchers fill it from right to left.
 */
#pragma once

#include <cstddef>

#include "core/blit/BitWords.h"
#include "core/blit/OneBit.h"
#include "core/blit/RowStitcherBase.h"

// Stitchers of single bits. Made by `newRowStitcher`.

namespace Orvi {

template <bool Transparent>
class BitRowStitcher : public RowStitcherBase<RowStitcher> {
 public:
  explicit BitRowStitcher(Progression progression)
      : RowStitcherBase(progression != LeftToRight) {}

  void blit(unsigned char* src, int offset, int count) override {
    src += stride_ * index_;
    if (mirrored_) {
      auto* const mirror = Transparent ? OneBit::transparentMirror : OneBit::mirror;
      // `position_` is the rightmost pixel still to be written: from 9, a span of 4 goes to 6 to 9
      // and leaves 5.
      position_ -= count;
      mirror(src, offset, dst_, position_ + 1, count);
      return;
    }
    if (Transparent)
      OneBit::transparentCopyRun(src, offset, dst_, position_, count);
    else
      OneBit::copy(dst_, position_, src, offset, count);
    position_ += count;
  }
};

template <bool Transparent>
class BitColumnRowStitcher : public RowStitcherBase<RowStitcher> {
 public:
  explicit BitColumnRowStitcher(Progression progression)
      : RowStitcherBase(progression == BottomToTop) {}

  void blit(unsigned char* src, int offset, int count) override {
    // Column 10 is in byte 1, at `shift` 5.
    src += index_ / 8;
    unsigned const shift = 7 - index_ % 8;
    if (mirrored_) position_ -= count;
    // Bits of the column, the first in the highest place.
    auto const column = [&](int first, int n) {
      // Mirrored, the last row of the span comes first: `offset` 20 and `count` 4 start at row 23
      // and go up.
      std::ptrdiff_t const step = mirrored_ ? -stride_ : stride_;
      unsigned char const* from =
          src + (mirrored_ ? offset + count - 1 - first : offset + first) * stride_;
      std::uint64_t word = 0;
      for (int i = 0; i < n; ++i, from += step) word = word << 1 | (*from >> shift & 1u);
      // `n` has to be 1 to 64, as a shift by 64 is undefined.
      return word << (64 - n);
    };
    OneBit::writeBits<Transparent>(dst_, mirrored_ ? position_ + 1 : position_, count,
                                   column);
    if (!mirrored_) position_ += count;
  }
};

}  // namespace Orvi

// Fixes the progression, so it can be made without arguments.
class OneBitLeftRightRowStitcher : public Orvi::BitRowStitcher<false> {
 public:
  OneBitLeftRightRowStitcher() : BitRowStitcher(LeftToRight) {}
};

class OneBitRightLeftRowStitcher : public Orvi::BitRowStitcher<false> {
 public:
  OneBitRightLeftRowStitcher() : BitRowStitcher(RightToLeft) {}
};

using OneBitTransparentRowRowStitcher = Orvi::BitRowStitcher<true>;
using OneBitColumnRowStitcher = Orvi::BitColumnRowStitcher<false>;
using OneBitTransparentColumnRowStitcher = Orvi::BitColumnRowStitcher<true>;
