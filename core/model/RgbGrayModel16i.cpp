/*
 * Implements 16-bit integer grey, of which fewer bits may be in use, and picks its conversions. It
 * goes to six types, among them 32-bit integer and float grey, but comes from 16-bit integer RGB
 * alone. What the canConvert methods refuse, a null model included, gets its input back unchanged.
 */
#include "core/model/RgbGrayModel16i.h"

#include "core/model/ChannelExchange.h"
#include "core/model/DeepGrayConversions.h"
#include "core/model/OtherModel.h"

namespace Orvi {

RgbGrayModel16i::RgbGrayModel16i() : RgbGrayModel16i(DataUnsigned, 16) {}

// Keeps 9 to 15 used bits and takes anything else as 16: 12 stays 12, while 8 becomes 16.
RgbGrayModel16i::RgbGrayModel16i(DataType dataType, int bitsUsed)
    : DataModel(TypeRgbGray16i, dataType, Bits16,
                bitsUsed >= 9 && bitsUsed < 16 ? bitsUsed : 16) {}

RgbGrayModel16i::DataModelType RgbGrayModel16i::dataModelType() const {
  return TypeRgbGray16i;
}

RgbGrayModel16i::PixelType RgbGrayModel16i::pixelType() const { return PixelGray16i; }

RgbGrayModel16i* RgbGrayModel16i::clone() const { return new RgbGrayModel16i(*this); }

bool RgbGrayModel16i::canConvertTo(ColorModelInterface const* target) const {
  return OtherModel(target).isOneOf(
      {TypeRgb, TypeRgbGray, TypeRgb16i, TypeRgbGray16f, TypeRgbGray32f, TypeRgbGray32i});
}

RowProviderInterface* RgbGrayModel16i::getModelConversionTo(
    ColorModelInterface const* target, RowProviderInterface* input) const {
  OtherModel const other(target);
  if (!canConvertTo(target)) return input;
  // The converter is given whatever type canConvertTo() lets through, so a type added there must
  // be one it can make.
  return inChannelOrder(other.order(), new ConvertGray16iTo(input, other.type()));
}

bool RgbGrayModel16i::canConvertFrom(ColorModelInterface const* source) const {
  return OtherModel(source).isOneOf({TypeRgb16i});
}

RowProviderInterface* RgbGrayModel16i::getModelConversionFrom(
    ColorModelInterface const* source, RowProviderInterface* input) const {
  return canConvertFrom(source) ? new ConvertToGray16i(input) : input;
}

}  // namespace Orvi
