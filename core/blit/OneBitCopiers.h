/*
 * Adapts the `OneBit` functions and `BitColumn` to the copier interfaces, so that offsets and
 * counts are bits. Row copiers hold no state; the column copier has to be told its stride and
 * column before it copies.
 */
#pragma once

#include "core/blit/BitColumn.h"
#include "core/blit/OneBit.h"
#include "core/blit/PixelColumnCopier.h"
#include "core/blit/PixelCopier.h"

// Copiers of single bits. Made by `newPixelCopier` and `newPixelColumnCopier`.

class OneBitPixelCopier : public Orvi::PixelCopier {
 public:
  void copy(unsigned char* dst, int dstOffset, unsigned char* src, int srcOffset,
            int count) override {
    OneBit::copy(dst, dstOffset, src, srcOffset, count);
  }
  void draw(unsigned char* dst, int dstOffset, Orvi::ImagePixel value,
            int count) override {
    OneBit::putRun(dst, value.value[0], dstOffset, count);
  }
};

// Inherits `draw`, so a fill with 0 still clears bits although `copy` doesn't.
class OneBitTransparentPixelCopier : public OneBitPixelCopier {
 public:
  void copy(unsigned char* dst, int dstOffset, unsigned char* src, int srcOffset,
            int count) override {
    OneBit::transparentCopyRun(src, srcOffset, dst, dstOffset, count);
  }
};

class OneBitColumnPixelCopier : public Orvi::PixelColumnCopier {
 public:
  explicit OneBitColumnPixelCopier(Orvi::RowStitcher::Progression progression)
      : mirrored_(progression != Orvi::RowStitcher::TopToBottom) {}

  void setDestinationIncrement(int rowPixels, int column) override {
    // Rows fill whole bytes: 10 pixels take 2.
    column_ = {(rowPixels + 7) / 8, column};
  }
  void copy(unsigned char* dst, int dstRow, unsigned char* src, int srcOffset,
            int count) override {
    // `dstRow` counts rows down the column, `srcOffset` bits along the source row.
    column_.write<false>(dst, dstRow, src, srcOffset, count, mirrored_);
  }

 private:
  bool const mirrored_;
  Orvi::BitColumn column_;
};
