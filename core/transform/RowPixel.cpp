/*
 * Scales single rows of pixels by nearest neighbour, for pixels of 1 to 128 bits. `Scaler` does
 * the position arithmetic and can keep a table; a `RowPixel` is given the widths by `init`, then
 * the two rows by `setRows`, and then fills the destination by `scaleRow` or pixel by pixel by
 * `copyPixel`. Bits are special: when they shrink, a destination bit can merge several source
 * columns, being set if one of them is.
 */
#include "core/transform/RowPixel.h"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <cstring>
#include <utility>

#include "core/base/ImagePixel.h"
#include "core/blit/BitWords.h"
#include "core/blit/OneBit.h"
#include "core/model/DataModel.h"

namespace Orvi {

namespace {

/// So many columns lie within 32 bits, wherever the first one lies in its byte.
constexpr int mostInWindow = 24;

/// Whether one of `count` bits is set, from `first` on.
bool hasSetBit(unsigned char const* row, int first, int count) {
  // Leaves 1 to 64 bits for the last read, which keeps the shift below it within 0 to 63.
  for (; count > 64; first += 64, count -= 64)
    if (OneBit::readBits(row, first, 64)) return true;
  return OneBit::readBits(row, first, count) >> (64 - count);
}

}  // namespace

void Scaler::initialize(int source, int destination, bool makeTable) {
  sourceLength = source;
  destinationLength = destination;
  // Cleared first, because `setToExpanding` returns at once when it is set.
  expanding = false;
  table.reset();
  if (!makeTable) return;
  // From twice the length on, the table holds a run length per source pixel instead of a source
  // position per destination pixel: 100 to 200 expands, 100 to 199 doesn't.
  if (destination / 2 >= source) return setToExpanding();
  table.reset(new int[destination]);
  for (int i = 0; i < destination; ++i) table[i] = shownAt(i);
}

void Scaler::setToExpanding() {
  if (expanding) return;
  expanding = true;
  table.reset(new int[sourceLength]);
  // From 2 to 5 pixels the runs are 2 and 3. They add up to the destination length, as `firstOf`
  // is 0 at the start and that length at the end.
  for (int i = 0; i < sourceLength; ++i) table[i] = firstOf(i + 1) - firstOf(i);
}

int Scaler::shownAt(int destinationPosition) const {
  // The source pixel under the middle of a destination pixel: from 10 to 4 these are 1, 3, 6 and
  // 8. The products need 64 bits.
  return int((2 * std::uint64_t(destinationPosition) + 1) * sourceLength /
             (2 * std::uint64_t(destinationLength)));
}

int Scaler::firstOf(int sourcePosition) const {
  // The inverse of `shownAt`: the first destination pixel that shows this source pixel or a later
  // one.
  return int((2 * std::uint64_t(sourcePosition) * destinationLength + sourceLength - 1) /
             (2 * std::uint64_t(sourceLength)));
}

int Scaler::lastWithin(int destinationPosition) const {
  // The last source pixel that begins within a destination pixel: from 10 to 4 these are 2, 4, 7
  // and 9, so the ranges cover the source without gaps.
  return int(((std::uint64_t(destinationPosition) + 1) * sourceLength - 1) /
             destinationLength);
}

RowPixel::~RowPixel() = default;

// The caller owns the answer, which is null for a value outside the cases.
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
  scaler_.initialize(sourceWidth, destinationWidth, false);
  columns_.clear();
  windows_.clear();
  if (sourceWidth <= destinationWidth) return scaler_.setToExpanding();
  double const ratio = double(sourceWidth) / destinationWidth;
  // A window is read as 4 bytes, so it may start no later than this to stay in the row.
  int const lastWindow =
      DataModel::bytesPerRow(sourceWidth, DataModelAttributes::Bits1) - 4;
  for (int i = 0, next = 0; i < destinationWidth; ++i) {
    int const shown = scaler_.shownAt(i);
    // Moves on in every round, even where the columns are replaced below.
    int const first = std::exchange(next, scaler_.lastWithin(i) + 1);
    Columns columns{first, next - first};
    if (!merges_)
      columns = {shown, 1};
    else if (ratio > mostMerged && ratio <= clotting)
      columns = {shown - 1, mostMerged};
    // The ratio is the same for the whole row, so just one of the two lists gets filled.
    if (ratio > mostInWindow) {
      columns_.push_back(columns);
      continue;
    }
    int const byte = std::min(columns.first / 8, lastWindow);
    // Bits from the top: for 3 columns from 13 on and byte 1, the mask is 0xE0000000 shifted by 5,
    // or 0x07000000.
    std::uint32_t const mask =
        ~(~std::uint32_t(0) >> columns.count) >> (columns.first - 8 * byte);
    // Swapping the mask once here saves swapping each word that `reduceRow` loads in memory order.
    windows_.push_back({byte, std::endian::native == std::endian::little
                                  ? __builtin_bswap32(mask)
                                  : mask});
  }
}

void RowPixelOne::setRows(unsigned char* source, unsigned char* destination) {
  source_ = source;
  destination_ = destination;
  // Has to be cleared for each row: the methods below set bits but don't clear them.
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
    // Whole runs of equal bits are handled at once; those of zeros are already in the cleared row.
    int const end = i + OneBit::getRun(source, bit, value, scaler_.sourceLength - i);
    if (value) {
      // From 4 to 8 columns, a run over columns 1 and 2 starts at 2 and ends before 6, which makes
      // 4 bits.
      int const first = scaler_.firstOf(i);
      OneBit::putRun(destination_ + first / 8, 1, first % 8,
                     scaler_.firstOf(end) - first);
    }
    i = end;
  }
}

void RowPixelOne::reduceRow() {
  auto const reduce = [out = destination_](auto const& table, auto isSet) {
    for (std::size_t i = 0; i < table.size(); i += 8) {
      // The last byte may be partial; its low bits then stay 0.
      std::size_t const count = std::min<std::size_t>(8, table.size() - i);
      unsigned bits = 0;
      for (std::size_t k = 0; k < count; ++k)
        bits |= unsigned(isSet(table[i + k])) << (7 - k);
      out[i / 8] |= bits;
    }
  };
  // One of the two lists is empty, and its call does nothing.
  reduce(windows_, [row = source_](Window const& window) {
    std::uint32_t bits;
    // Copied, because a window may start at any byte and needn't be aligned.
    std::memcpy(&bits, row + window.byte, sizeof bits);
    return (bits & window.mask) != 0;
  });
  reduce(columns_, [row = source_](Columns const& columns) {
    return hasSetBit(row, columns.first, columns.count);
  });
}

template <typename Pixel>
void RowPixelOf<Pixel>::init(int sourceWidth, int destinationWidth) {
  scaler_.initialize(sourceWidth, destinationWidth, true);
}

template <typename Pixel>
void RowPixelOf<Pixel>::setRows(unsigned char* source, unsigned char* destination) {
  // Nothing to clear here, as `scaleRow` writes each destination pixel.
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
  // `fill_n` answers the end of its run, where the next one starts.
  if (scaler_.expanding)
    for (int i = 0; i < scaler_.sourceLength; ++i)
      out = std::fill_n(out, table[i], source[i]);
  else
    for (int i = 0; i < scaler_.destinationLength; ++i) out[i] = source[table[i]];
}

// The member bodies are in this file, so a further pixel type needs its line here, and a case in
// `newRowPixel`.
template class RowPixelOf<unsigned char>;
template class RowPixelOf<unsigned short>;
template class RowPixelOf<unsigned int>;
template class RowPixelOf<unsigned long long>;
template class RowPixelOf<_ORVI_DATA128>;

}  // namespace Orvi
