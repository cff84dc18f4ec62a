/*
 * Writes spans of a source row of bits into a destination row or down a destination column, in
 * source order or mirrored. Source row, width, stride and column are kept between calls, so they
 * are set before `copy` runs over the spans. `BitClearingRowSplitter` needs just the row and
 * combines it with what the destination holds.
 */
#pragma once

#include "core/blit/BitColumn.h"
#include "core/blit/BitWords.h"
#include "core/blit/OneBit.h"
#include "core/blit/RowSplitterBase.h"

// Splitters of single bits. Made by `newRowSplitter`.

namespace Orvi {

template <bool Transparent>
class BitRowSplitter : public RowSplitterBase<RowSplitter> {
 public:
  explicit BitRowSplitter(Progression progression)
      : RowSplitterBase(progression != LeftToRight) {}

  void copy(unsigned char* dst, int dstOffset, int srcOffset, int count) override {
    if (mirrored_) {
      auto* const mirror = Transparent ? OneBit::transparentMirror : OneBit::mirror;
      // Offsets count from the right end of the row: of 10 pixels, `srcOffset` 0 and `count` 4
      // read bits 6 to 9 and write bit 9 first.
      mirror(src_, width_ - srcOffset - count, dst, dstOffset, count);
    } else if (Transparent) {
      OneBit::transparentCopyRun(src_, srcOffset, dst, dstOffset, count);
    } else {
      OneBit::copy(dst, dstOffset, src_, srcOffset, count);
    }
  }
};

template <bool Transparent>
class BitColumnRowSplitter : public RowSplitterBase<RowSplitter> {
 public:
  // Progressions other than `BottomToTop` run down, whereas `BitRowSplitter` mirrors for all but
  // `LeftToRight`.
  explicit BitColumnRowSplitter(Progression progression)
      : RowSplitterBase(progression == BottomToTop) {}

  void copy(unsigned char* dst, int dstOffset, int srcOffset, int count) override {
    BitColumn const column = {(stride_ + 7) / 8, column_};
    column.write<Transparent>(dst, dstOffset, src_,
                              mirrored_ ? width_ - srcOffset - count : srcOffset, count,
                              mirrored_);
  }
};

/// Clears what is 0 in the source, and sets nothing.
class BitClearingRowSplitter : public RowSplitter {
 public:
  void setSourceRow(unsigned char* src, int) override { src_ = src; }
  // Spans stay within one row, so stride and column don't matter.
  void setDestinationIncrement(int, int) override {}
  void copy(unsigned char* dst, int dstOffset, int srcOffset, int count) override {
    // A bit stays set where both source and destination have it. Zeros have to be written, hence
    // `<false>`.
    OneBit::writeBits<false>(dst, dstOffset, count, [&](std::ptrdiff_t first, int n) {
      return OneBit::readBits(src_, srcOffset + first, n) &
             OneBit::readBits(dst, dstOffset + first, n);
    });
  }

 private:
  unsigned char* src_ = nullptr;
};

}  // namespace Orvi

using OneBitRowSplitter = Orvi::BitRowSplitter<false>;
using OneBitTransparentRowSplitter = Orvi::BitRowSplitter<true>;
using OneBitColumnRowSplitter = Orvi::BitColumnRowSplitter<false>;
using OneBitTransparentColumnRowSplitter = Orvi::BitColumnRowSplitter<true>;
