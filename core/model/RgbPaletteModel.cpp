/*
 * Keeps a table of up to 256 colours for pixels that are indexes into it, and picks converters to
 * and from other models. Constructors fill the whole table with black before copying colours, so
 * slots past the entry count hold a defined value. Bits used limit how many entries can be set,
 * while the entry count limits reading, comparing and searching. Alpha can be changed even through
 * a const model and is left out of comparisons.
 */
#include "core/model/RgbPaletteModel.h"

#include <algorithm>

#include "core/model/ChannelExchange.h"
#include "core/model/EightBitConversions.h"
#include "core/model/OtherModel.h"

namespace Orvi {

namespace {

constexpr RgbColor opaqueBlack(0, 0, 0);
constexpr RgbColor middleGray(128, 128, 128);
constexpr int maxEntries = 256;

// Palettes of less than two entries are made two, which 2 bits tell apart.
constexpr int bitsFor(int numEntries) { return numEntries < 2 ? 2 : 8; }

// Throws a pointer, so a handler must name the pointer type; one that catches the class by value
// or reference will not match.
[[noreturn]] void throwInvalid(char const* message) {
  throw new RgbPaletteModelException(AsciiStringBuffer(message),
                                     RgbPaletteModelException::InvalidEntries);
}

}  // namespace

RgbPaletteModel::RgbPaletteModel(int numEntries)
    : RgbPaletteModel(TypeRgbPalette, Bits8, numEntries) {}

// One colour gives 2 bits used, and two or more give 8.
RgbPaletteModel::RgbPaletteModel(int numEntries, RgbColor const* entries)
    : RgbPaletteModel(bitsFor(numEntries), numEntries, entries) {}

// The count is cut to what the bits can index: ten colours with 2 bits become 1 << 2 = 4. With 0
// bits the limit is 1, so takeEntries gets one colour and makes two entries.
RgbPaletteModel::RgbPaletteModel(int bitsUsed, int numEntries, RgbColor const* entries)
    : RgbModel(TypeRgbPalette, Bits8, bitsUsed) {
  int const most = bitsUsed >= 8 ? maxEntries : 1 << std::max(bitsUsed, 0);
  takeEntries(numEntries < 2 ? numEntries : std::min(numEntries, most), entries);
}

RgbPaletteModel::RgbPaletteModel(int numEntries, ChannelOrder order,
                                 RgbColor const* entries)
    : RgbPaletteModel(8, numEntries, entries) {
  // Must follow the delegated constructor, which leaves the order red first.
  setChannelOrder(order);
}

// Clamps the count to 2 to 256, so 0 gives two black entries and 300 gives 256.
RgbPaletteModel::RgbPaletteModel(DataModelType modelType, BitsPerPixel bitsPerPixel,
                                 int numEntries)
    : RgbModel(modelType, bitsPerPixel, bitsFor(numEntries)),
      numEntries_(std::clamp(numEntries, 2, maxEntries)) {
  entries_.fill(opaqueBlack);
}

// The caller must keep numEntries within the table. Even for a count of 0 the first colour is
// read, so entries must point to at least one.
void RgbPaletteModel::takeEntries(int numEntries, RgbColor const* entries) {
  entries_.fill(opaqueBlack);
  if (numEntries < 2) {
    numEntries_ = 2;
    entries_[0] = entries[0];
    entries_[1] = middleGray;
  } else {
    numEntries_ = numEntries;
    std::copy_n(entries, numEntries, entries_.begin());
  }
}

RgbPaletteModel::DataModelType RgbPaletteModel::dataModelType() const {
  return TypeRgbPalette;
}

RgbPaletteModel::PixelType RgbPaletteModel::pixelType() const { return PixelPalette; }

RgbPaletteModel* RgbPaletteModel::clone() const { return new RgbPaletteModel(*this); }

// Compares the entries in use and ignores their alpha by setting it to 0 on both sides. The counts
// are compared first, so std::equal reads just the used part of each table.
bool RgbPaletteModel::operator==(DataModel const& other) const {
  if (other.dataModelType() != TypeRgbPalette) return false;
  auto const* const palette = dynamic_cast<RgbPaletteModel const*>(&other);
  return palette && palette->bitsUsedPerPixel() == bitsUsedPerPixel() &&
         palette->numEntries_ == numEntries_ &&
         palette->channelOrder() == channelOrder() &&
         std::equal(
             entries_.begin(), entries_.begin() + numEntries_, palette->entries_.begin(),
             [](RgbColor a, RgbColor b) { return a.withAlpha(0) == b.withAlpha(0); });
}

bool RgbPaletteModel::operator!=(DataModel const& other) const {
  return !operator==(other);
}

int RgbPaletteModel::numEntries() const { return numEntries_; }

// Space is judged by the bits used, not by the entry count, which stays as it was. With 2 bits
// there are 4 places, so start 3 with count 2 throws because 2 > 4 - 3. Subtracting start avoids
// the overflow that start + count could have.
void RgbPaletteModel::setEntries(int start, int count, RgbColor const* entries) {
  int const room = std::min(maxEntries, 1 << std::clamp(bitsUsedPerPixel(), 0, 8));
  if (start < 0 || count > room - start)
    throwInvalid("Attempt to set invalid palette entries");
  if (count > 0) std::copy_n(entries, count, entries_.begin() + start);
}

void RgbPaletteModel::getEntries(int start, int count, RgbColor* entries) const {
  if (start < 0 || count > numEntries_ - start)
    throwInvalid("Attempt to get invalid palette entries");
  if (count > 0) std::copy_n(entries_.begin() + start, count, entries);
}

// The index is not checked here; the caller must keep it within the table.
unsigned char RgbPaletteModel::alpha(int index) const { return entries_[index].alpha(); }

// Const yet it changes the table, so holders of the same model see the new alpha. Equality is
// unaffected, since operator== disregards alpha.
void RgbPaletteModel::setAlpha(int index, unsigned char alpha) const {
  entries_[index] = entries_[index].withAlpha(alpha);
}

bool RgbPaletteModel::isTransparent(int index) const {
  return index >= 0 && index < numEntries_ && alpha(index) == 0;
}

// An index outside the used entries is ignored.
void RgbPaletteModel::setTransparent(int index) const {
  if (index >= 0 && index < numEntries_) setAlpha(index, 0);
}

bool RgbPaletteModel::isOpaque(int index) const {
  return index >= 0 && index < numEntries_ && alpha(index) == 255;
}

void RgbPaletteModel::setOpaque(int index) const {
  if (index >= 0 && index < numEntries_) setAlpha(index, 255);
}

// Picks the smallest sum of squared differences over three channels. For 100, 100, 100 against
// black and middle grey the sums are 30000 and 2352, so the answer is 1. On a tie the lower index
// wins, and an exact match ends the search.
unsigned char RgbPaletteModel::nearestColorIndex(RgbColor color) const {
  int best = 0;
  int bestDistance = 200000;  // more than there can be
  for (int i = 0; i < numEntries_ && bestDistance > 0; ++i) {
    int distance = 0;
    for (int channel = 0; channel < 3; ++channel) {
      int const difference = color.byte(channel) - entries_[i].byte(channel);
      distance += difference * difference;
    }
    if (distance < bestDistance) {
      bestDistance = distance;
      best = i;
    }
  }
  return static_cast<unsigned char>(best);
}

// Conversion to 8-bit colour is announced by RgbModel::canConvertFrom, which lists TypeRgbPalette.
bool RgbPaletteModel::canConvertTo(ColorModelInterface const* target) const {
  return OtherModel(target).isOneOf({TypeRgbGray});
}

RowProviderInterface* RgbPaletteModel::getModelConversionTo(
    ColorModelInterface const* target, RowProviderInterface* input) const {
  OtherModel const other(target);
  switch (other.type()) {
    case TypeRgb:
      return inChannelOrder(other.order(), new ConvertPaletteTo(input, TypeRgb));
    case TypeRgbGray:
      return new ConvertPaletteTo(input, TypeRgbGray);
    default:
      return input;
  }
}

bool RgbPaletteModel::canConvertFrom(ColorModelInterface const* source) const {
  return OtherModel(source).isOneOf({TypeRgbGray, TypeBitonal});
}

RowProviderInterface* RgbPaletteModel::getModelConversionFrom(
    ColorModelInterface const* source, RowProviderInterface* input) const {
  OtherModel const other(source);
  switch (other.type()) {
    case TypeRgbGray:
    case TypeBitonal:
      // The source type is passed on because one converter serves both grey and bitonal rows.
      return new ConvertToPalette(input, other.type());
    default:
      return input;
  }
}

}  // namespace Orvi
