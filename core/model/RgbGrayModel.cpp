/*
 * Implements 8-bit grey with a table of alphas, one for each grey value, and picks the conversions
 * between it and RGB, palette and bitonal rows. The canConvert methods tell whether a type is
 * served; the getModelConversion methods put a new converter on the input, or return the input
 * itself for a type that isn't served or a missing model.
 */
#include "core/model/RgbGrayModel.h"

#include "core/model/BitonalModel.h"
#include "core/model/ChannelExchange.h"
#include "core/model/EightBitConversions.h"
#include "core/model/OtherModel.h"

namespace Orvi {

RgbGrayModel::RgbGrayModel() : RgbGrayModel(TypeRgbGray, Bits8) {}

RgbGrayModel::RgbGrayModel(DataModelType modelType, BitsPerPixel bitsPerPixel)
    : RgbModel(modelType, bitsPerPixel) {
  // Greys start opaque; without this the table would hold indeterminate values.
  alphas_.fill(255);
}

RgbGrayModel::DataModelType RgbGrayModel::dataModelType() const { return TypeRgbGray; }

RgbGrayModel::PixelType RgbGrayModel::pixelType() const { return PixelGray; }

RgbGrayModel* RgbGrayModel::clone() const { return new RgbGrayModel(*this); }

bool RgbGrayModel::operator==(DataModel const& other) const {
  // Channel order isn't compared, so greys that differ in it alone are equal.
  return other.dataModelType() == TypeRgbGray && other.bitsPerPixel() == bitsPerPixel() &&
         other.bitsUsedPerPixel() == bitsUsedPerPixel();
}

bool RgbGrayModel::operator!=(DataModel const& other) const { return !operator==(other); }

unsigned char RgbGrayModel::alpha(unsigned char gray) const { return alphas_[gray]; }

void RgbGrayModel::setAlpha(unsigned char gray, unsigned char alpha) const {
  // The copy that clone() makes has its own table: later changes here don't reach it.
  alphas_[gray] = alpha;
}

// Alphas from 1 to 254 are neither transparent nor opaque.
bool RgbGrayModel::isTransparent(unsigned char gray) const { return alpha(gray) == 0; }

void RgbGrayModel::setTransparent(unsigned char gray) const { setAlpha(gray, 0); }

bool RgbGrayModel::isOpaque(unsigned char gray) const { return alpha(gray) == 255; }

void RgbGrayModel::setOpaque(unsigned char gray) const { setAlpha(gray, 255); }

bool RgbGrayModel::canConvertTo(ColorModelInterface const* target) const {
  return OtherModel(target).isOneOf({TypeRgb, TypeRgbPalette, TypeBitonal});
}

RowProviderInterface* RgbGrayModel::getModelConversionTo(
    ColorModelInterface const* target, RowProviderInterface* input) const {
  OtherModel const other(target);
  switch (other.type()) {
    case TypeRgb:
      // order() dereferences the model without asking; reaching this case proves that there is
      // one.
      return inChannelOrder(other.order(), new ConvertGrayTo(input, TypeRgb));
    case TypeRgbPalette:
    case TypeBitonal:
      return new ConvertGrayTo(input, other.type());
    default:
      return input;
  }
}

bool RgbGrayModel::canConvertFrom(ColorModelInterface const* source) const {
  return OtherModel(source).isOneOf({TypeRgb, TypeRgbPalette, TypeBitonal});
}

RowProviderInterface* RgbGrayModel::getModelConversionFrom(
    ColorModelInterface const* source, RowProviderInterface* input) const {
  OtherModel const other(source);
  switch (other.type()) {
    case TypeRgb:
      return new RgbToGray(input);
    case TypeRgbPalette:
    case TypeBitonal:
      return new ConvertToGray(input, other.type());
    default:
      return input;
  }
}

bool hasTranslucentGray(DataModel const& model) {
  // A bitonal model is judged by its two colours alone and never gets to the table below.
  if (auto const* const bits = dynamic_cast<BitonalModel const*>(&model))
    return bits->colorOfBit(0).alpha() != 255 || bits->colorOfBit(1).alpha() != 255;
  auto const* const gray = dynamic_cast<RgbGrayModel const*>(&model);
  // For any other model that isn't grey the pointer is null, the loop doesn't run and the answer
  // is false.
  for (int value = 0; gray && value < 256; ++value)
    if (!gray->isOpaque(static_cast<unsigned char>(value))) return true;
  return false;
}

}  // namespace Orvi
