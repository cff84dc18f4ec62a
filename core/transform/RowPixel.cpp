#include "core/transform/RowPixel.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstring>

#include "core/base/ImagePixel.h"
#include "core/blit/OneBit.h"

namespace Orvi {

namespace {

// The bits that decide for a pixel, by its place in the byte: itself and the next one, or
// itself and one on either side.
constexpr unsigned char msucBits2[8] = {0xC0, 0x60, 0x30, 0x18, 0x0C, 0x06, 0x03, 0x03};
constexpr unsigned char msucBits3[8] = {0xC0, 0xE0, 0x70, 0x38, 0x1C, 0x3C, 0x0E, 0x03};

}  // namespace

void Scaler::initialize(int source, int destination, bool makeTable) {
  sourceLength = source;
  destinationLength = destination;
  ratio = double(source) / destination;
  expanding = false;
  table.reset();
  if (!makeTable) return;
  if (destination / 2 >= source) return setToExpanding();
  table.reset(new int[destination]);
  for (int i = 0; i < destination; ++i)
    table[i] = std::min(int(std::floor(i * ratio + 0.5)), source - 1);
}

void Scaler::setToExpanding() {
  if (expanding) return;
  expanding = true;
  table.reset(new int[sourceLength]);
  for (int i = 0; i < sourceLength; ++i) table[i] = firstOf(i + 1) - firstOf(i);
}

int Scaler::firstOf(int sourcePosition) const {
  return int(std::floor(double(sourcePosition) * destinationLength / sourceLength + 0.5));
}

RowPixel::~RowPixel() = default;

RowPixel* RowPixel::newRowPixel(DataModelAttributes::BitsPerPixel bitsPerPixel) {
  switch (bitsPerPixel) {
    case DataModelAttributes::Bits1:
      return new RowPixelOne;
    case DataModelAttributes::Bits8:
      return new RowPixelEight;
    case DataModelAttributes::Bits16:
      return new RowPixelSixteen;
    case DataModelAttributes::Bits32:
      return new RowPixelThirtyTwo;
    case DataModelAttributes::Bits64:
      return new RowPixelSixtyFour;
    case DataModelAttributes::Bits128:
      return new RowPixelOneTwentyEight;
  }
  return nullptr;
}

void RowPixelOne::init(int sourceWidth, int destinationWidth) {
  scaler_.initialize(sourceWidth, destinationWidth, true);
  if (sourceWidth <= destinationWidth) scaler_.setToExpanding();
  masks_ = sourceWidth / 2 <= destinationWidth ? msucBits2 : msucBits3;
}

void RowPixelOne::setRows(unsigned char* source, unsigned char* destination) {
  source_ = source;
  destination_ = destination;
  std::memset(destination, 0, (std::size_t(scaler_.destinationLength) + 7) / 8);
}

void RowPixelOne::copyPixel(int sourcePosition, int destinationPosition) {
  if (source_[sourcePosition / 8] & 0x80 >> sourcePosition % 8)
    destination_[destinationPosition / 8] |= 0x80 >> destinationPosition % 8;
}

void RowPixelOne::scaleRow() {
  if (scaler_.expanding)
    expandRow();
  else
    reduceRow();
}

void RowPixelOne::expandRow() {
  unsigned char const* source = source_;
  int bit = 0;
  for (int i = 0; i < scaler_.sourceLength;) {
    int value = 0;
    int const end = i + OneBit::getRun(source, bit, value, scaler_.sourceLength - i);
    if (value) {
      int const first = scaler_.firstOf(i);
      OneBit::putRun(destination_ + first / 8, 1, first % 8,
                     scaler_.firstOf(end) - first);
    }
    i = end;
  }
}

void RowPixelOne::reduceRow() {
  int const* from = scaler_.table.get();
  int const* const end = from + scaler_.destinationLength;
  for (unsigned char* out = destination_; from != end; ++out) {
    unsigned bits = 0;
    int const count = int(std::min<std::ptrdiff_t>(8, end - from));
    for (int i = 0; i < count; ++i, ++from)
      bits |= unsigned((source_[*from >> 3] & masks_[*from & 7]) != 0) << (7 - i);
    *out |= bits;
  }
}

template <typename Pixel>
void RowPixelOf<Pixel>::init(int sourceWidth, int destinationWidth) {
  scaler_.initialize(sourceWidth, destinationWidth, true);
}

template <typename Pixel>
void RowPixelOf<Pixel>::setRows(unsigned char* source, unsigned char* destination) {
  source_ = source;
  destination_ = destination;
}

template <typename Pixel>
void RowPixelOf<Pixel>::copyPixel(int sourcePosition, int destinationPosition) {
  reinterpret_cast<Pixel*>(destination_)[destinationPosition] =
      reinterpret_cast<Pixel const*>(source_)[sourcePosition];
}

template <typename Pixel>
void RowPixelOf<Pixel>::scaleRow() {
  auto const* source = reinterpret_cast<Pixel const*>(source_);
  auto* out = reinterpret_cast<Pixel*>(destination_);
  int const* table = scaler_.table.get();
  if (scaler_.expanding)
    for (int i = 0; i < scaler_.sourceLength; ++i)
      out = std::fill_n(out, table[i], source[i]);
  else
    for (int i = 0; i < scaler_.destinationLength; ++i) out[i] = source[table[i]];
}

template class RowPixelOf<unsigned char>;
template class RowPixelOf<unsigned short>;
template class RowPixelOf<unsigned int>;
template class RowPixelOf<unsigned long long>;
template class RowPixelOf<_ORVI_DATA128>;

}  // namespace Orvi
