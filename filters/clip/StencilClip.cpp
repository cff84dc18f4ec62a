/*
 * Reads a stencil image row by row and turns each stretch of pixels that differ from the key into
 * a span. findSpans fetches the row into row_ and walks it with getNextRun, which picks the scan
 * for the pixel size. The reader is opened at row 0 and advances by one row a call, so rows must
 * come in order.
 */
#include "filters/clip/StencilClip.h"

#include "core/blit/OneBit.h"
#include "core/blit/PixelAccess.h"
#include "core/image/ImageRep.h"
#include "core/image/Internal.h"

namespace InternalFilters {

using namespace Orvi;

StencilClip::StencilClip(Image const* stencil, ImagePixel key)
    : stencil_(*stencil), key_(key) {
  ImageRep const* const image = Internal::getRep(&stencil_);
  // Without image data the width and row count stay 0, and the shape has no rows.
  if (!image) return;
  width_ = image->size().width;
  numRows_ = image->size().height;
  bounds_ = BoundingBox({0, 0}, {width_ - 1, numRows_ - 1});
  pixelSize_ = image->dataModel()->bitsPerPixel();
  row_.setSize(DataModel::bytesPerRow(width_, pixelSize_));
}

// Built anew from image and key, so the copy has its own row buffer and no reader yet.
StencilClip* StencilClip::clone() const { return new StencilClip(&stencil_, key_); }

StencilClip::Mode StencilClip::mode() { return Intersection; }

void StencilClip::end() {
  SpanShape::end();
  reader_.reset();
}

bool StencilClip::getNextRunOne(int& column, int& count) const {
  int const keyBit = key_.value[0] == 1;
  // Runs equal to the key are skipped whole. With key bit 0 and the row 0001100, the first run
  // moves column to 3, and the second is returned with count 2.
  for (; column < width_; column += count) {
    unsigned char const* byte = row_.dataPtr() + column / 8;
    int bit = column % 8, value = 0;
    count = OneBit::getRun(byte, bit, value, width_ - column);
    if (value != keyBit) return true;
  }
  count = 0;
  return false;
}

template <typename Pixel>
bool StencilClip::getNextRunOf(int& column, int& count) const {
  auto const isKey = [row = row_.dataPtr(), key = key_.as<Pixel>()](int x) {
    return loadPixel<Pixel>(row, x) == key;
  };
  // With key 7 and pixels 7 7 3 4 7, first stops at 2 and end at 4, which gives column 2 and count
  // 2.
  int first = column;
  while (first < width_ && isKey(first)) ++first;
  int end = first;
  while (end < width_ && !isKey(end)) ++end;
  column = first;
  count = end - first;
  return count > 0;
}

bool StencilClip::getNextRunEight(int& column, int& count) const {
  return getNextRunOf<std::uint8_t>(column, count);
}

bool StencilClip::getNextRunSixteen(int& column, int& count) const {
  return getNextRunOf<std::uint16_t>(column, count);
}

bool StencilClip::getNextRunThirtytwo(int& column, int& count) const {
  return getNextRunOf<std::uint32_t>(column, count);
}

bool StencilClip::getNextRun(int& column, int& count) const {
  switch (pixelSize_) {
    case DataModel::Bits1:
      return getNextRunOne(column, count);
    case DataModel::Bits8:
      return getNextRunEight(column, count);
    case DataModel::Bits16:
      return getNextRunSixteen(column, count);
    case DataModel::Bits32:
      return getNextRunThirtytwo(column, count);
    default:
      return false;
  }
}

void StencilClip::findSpans(int row) {
  // Row 0 opens a fresh reader, so begin can restart the shape at any time.
  if (row == 0)
    reader_.reset(Internal::getRep(&stencil_)->read(Size(width_, numRows_), Offset()));
  if (!reader_) return;
  reader_->getNextRow(row_);
  for (int column = 0, count = 0; getNextRun(column, count); column += count)
    addSpan({column, column + count - 1});
}

}  // namespace InternalFilters
