#pragma once

#include "core/blit/BitColumn.h"
#include "core/blit/BitWords.h"
#include "core/blit/OneBit.h"
#include "core/blit/RowSplitter.h"

// Splitters of single bits. Made by `newRowSplitter`.

namespace Orvi {

template <bool Transparent>
class BitRowSplitter : public RowSplitter {
 public:
  explicit BitRowSplitter(Progression progression)
      : mirrored_(progression != LeftToRight) {}

  void setSourceRow(unsigned char* src, int width) override {
    src_ = src;
    width_ = width;
  }
  void setDestinationIncrement(int, int) override {}
  void copy(unsigned char* dst, int dstOffset, int srcOffset, int count) override {
    if (mirrored_) {
      auto* const mirror = Transparent ? OneBit::transparentMirror : OneBit::mirror;
      mirror(src_, width_ - srcOffset - count, dst, dstOffset, count);
    } else if (Transparent) {
      OneBit::transparentCopyRun(src_, srcOffset, dst, dstOffset, count);
    } else {
      OneBit::copy(dst, dstOffset, src_, srcOffset, count);
    }
  }

 private:
  bool const mirrored_;
  unsigned char* src_ = nullptr;
  int width_ = 0;
};

template <bool Transparent>
class BitColumnRowSplitter : public RowSplitter {
 public:
  explicit BitColumnRowSplitter(Progression progression)
      : mirrored_(progression == BottomToTop) {}

  void setSourceRow(unsigned char* src, int width) override {
    src_ = src;
    width_ = width;
  }
  void setDestinationIncrement(int rowPixels, int column) override {
    column_ = {(rowPixels + 7) / 8, column};
  }
  void copy(unsigned char* dst, int dstOffset, int srcOffset, int count) override {
    column_.write<Transparent>(dst, dstOffset, src_,
                               mirrored_ ? width_ - srcOffset - count : srcOffset, count,
                               mirrored_);
  }

 private:
  bool const mirrored_;
  unsigned char* src_ = nullptr;
  int width_ = 0;
  BitColumn column_;
};

/// Clears what is 0 in the source, and sets nothing.
class BitClearingRowSplitter : public RowSplitter {
 public:
  void setSourceRow(unsigned char* src, int) override { src_ = src; }
  void setDestinationIncrement(int, int) override {}
  void copy(unsigned char* dst, int dstOffset, int srcOffset, int count) override {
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
