/*
 * Describes deep integer grey pixels and picks the row converters between them and 8-bit models.
 * The constructor settles the bit count, and the conversion getters rely on the can-convert
 * methods for the list of partners.
 */
#include "core/model/RgbGrayModel32i.h"

#include "core/model/ChannelExchange.h"
#include "core/model/DeepGrayConversions.h"
#include "core/model/OtherModel.h"

namespace Orvi {

RgbGrayModel32i::RgbGrayModel32i() : RgbGrayModel32i(DataUnsigned, 32) {}

// Counts from 17 to 31 are kept and anything else becomes 32: 20 stays 20, while 16 and 40 both
// give 32.
RgbGrayModel32i::RgbGrayModel32i(DataType dataType, int bitsUsed)
    : DataModel(TypeRgbGray32i, dataType, Bits32,
                bitsUsed >= 17 && bitsUsed < 32 ? bitsUsed : 32) {}

RgbGrayModel32i::DataModelType RgbGrayModel32i::dataModelType() const {
  return TypeRgbGray32i;
}

RgbGrayModel32i::PixelType RgbGrayModel32i::pixelType() const { return PixelGray32i; }

RgbGrayModel32i* RgbGrayModel32i::clone() const { return new RgbGrayModel32i(*this); }

bool RgbGrayModel32i::canConvertTo(ColorModelInterface const* target) const {
  return OtherModel(target).isOneOf({TypeRgb, TypeRgbGray});
}

RowProviderInterface* RgbGrayModel32i::getModelConversionTo(
    ColorModelInterface const* target, RowProviderInterface* input) const {
  OtherModel const other(target);
  if (!canConvertTo(target)) return input;
  // The converter is built first, so the channel order is applied to rows already in the target's
  // type.
  return inChannelOrder(other.order(), new ConvertGray32iTo(input, other.type()));
}

bool RgbGrayModel32i::canConvertFrom(ColorModelInterface const* source) const {
  return OtherModel(source).isOneOf({TypeRgb});
}

RowProviderInterface* RgbGrayModel32i::getModelConversionFrom(
    ColorModelInterface const* source, RowProviderInterface* input) const {
  return canConvertFrom(source) ? new ConvertToGray32i(input) : input;
}

}  // namespace Orvi
