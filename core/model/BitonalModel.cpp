/*
 * Describes rows of single bits by up to two colours and picks the filters that join them to RGB,
 * palette and grey rows. What a bit looks like is worked out in colorOfBit(), on which
 * lightnessOfBit() and darkerBit() build. The conversion methods read the other model's type
 * through OtherModel and wrap the input in a filter, or hand it back as it is. The types listed in
 * the canConvert methods have to match the cases of the switches below them.
 */
#include "core/model/BitonalModel.h"

#include <algorithm>

#include "core/model/ChannelExchange.h"
#include "core/model/EightBitConversions.h"
#include "core/model/OtherModel.h"

namespace Orvi {

namespace {

constexpr RgbColor black(0, 0, 0);
constexpr RgbColor white(255, 255, 255);

}  // namespace

BitonalModel::BitonalModel() : BitonalModel(0, nullptr) {}

// The count becomes 0 or 2, whatever is passed. `entries` isn't read for a count below 1, which is
// why the default constructor may pass null; entries after the second are ignored.
BitonalModel::BitonalModel(int numEntries, RgbColor const* entries)
    : RgbGrayModel(TypeBitonal, Bits1),
      entries_{0u, 0u},
      numEntries_(numEntries < 1 ? 0 : 2) {
  if (numEntries_ == 0) return;
  entries_[0] = entries[0];
  entries_[1] = numEntries > 1 ? entries[1] : white;
}

BitonalModel BitonalModel::whiteBlack() {
  RgbColor const entries[] = {white, black};
  return BitonalModel(2, entries);
}

BitonalModel BitonalModel::blackWhite() {
  RgbColor const entries[] = {black, white};
  return BitonalModel(2, entries);
}

BitonalModel::DataModelType BitonalModel::dataModelType() const { return TypeBitonal; }

BitonalModel::PixelType BitonalModel::pixelType() const { return PixelBitonal; }

BitonalModel* BitonalModel::clone() const { return new BitonalModel(*this); }

// whiteBlack() and blackWhite() therefore compare equal. Where it matters which bit is dark, ask
// darkerBit() as well.
bool BitonalModel::operator==(DataModel const& other) const {
  return other.dataModelType() == TypeBitonal && other.bitsPerPixel() == bitsPerPixel() &&
         other.bitsUsedPerPixel() == bitsUsedPerPixel();
}

bool BitonalModel::operator!=(DataModel const& other) const { return !operator==(other); }

int BitonalModel::numEntries() const { return numEntries_; }

void BitonalModel::getEntries(int count, RgbColor* entries) const {
  // The exception is thrown as a pointer, so handlers must catch a pointer. A model without
  // entries refuses any count above 0.
  if (count > numEntries_)
    throw new BitonalModelException(
        AsciiStringBuffer("Attempt to get invalid palette entries"),
        BitonalModelException::InvalidEntries);
  if (count > 0) std::copy_n(entries_, count, entries);
}

RgbColor BitonalModel::colorOfBit(int bit) const {
  RgbColor const color = numEntries_ > 0 ? entries_[bit] : bit ? white : black;
  return color.withAlpha(std::min(color.alpha(), alpha(static_cast<unsigned char>(bit))));
}

int BitonalModel::lightnessOfBit(int bit) const {
  RgbColor const color = colorOfBit(bit);
  int const gray = color.gray();
  // Doubling leaves the odd numbers to hidden colours: hidden black gives 2 * 127 + 1 = 255,
  // visible black 0, visible white 510 and hidden white 511.
  return color.alpha() > 0 ? 2 * gray : 2 * std::max(gray, 127) + 1;
}

std::optional<int> BitonalModel::darkerBit() const {
  if (numEntries_ == 0) return std::nullopt;
  return lightnessOfBit(0) < lightnessOfBit(1) ? 0 : 1;
}

bool BitonalModel::canConvertTo(ColorModelInterface const* target) const {
  return OtherModel(target).isOneOf({TypeRgb, TypeRgbPalette, TypeRgbGray});
}

RowProviderInterface* BitonalModel::getModelConversionTo(
    ColorModelInterface const* target, RowProviderInterface* input) const {
  OtherModel const other(target);
  switch (other.type()) {
    case TypeRgb:
      // The filter's rows may have red and blue the other way round than the target, so a second
      // filter is put behind it where the orders differ.
      return inChannelOrder(other.order(), new ConvertBitonalTo(input, TypeRgb));
    case TypeRgbPalette:
    case TypeRgbGray:
      return new ConvertBitonalTo(input, other.type());
    default:
      return input;
  }
}

bool BitonalModel::canConvertFrom(ColorModelInterface const* source) const {
  return OtherModel(source).isOneOf({TypeRgbGray});
}

RowProviderInterface* BitonalModel::getModelConversionFrom(
    ColorModelInterface const* source, RowProviderInterface* input) const {
  OtherModel const other(source);
  switch (other.type()) {
    case TypeRgbGray:
      return new GrayToBitonal(input);
    default:
      return input;
  }
}

}  // namespace Orvi
