/*
 * Describes pixels of one 32-bit float grey sample and picks the row converters to and from other
 * models. Each conversion getter first asks its matching can-convert method, so the type list
 * there decides what gets wrapped in a converter.
 */
#include "core/model/RgbGrayModel32f.h"

#include "core/model/ChannelExchange.h"
#include "core/model/DeepGrayConversions.h"
#include "core/model/OtherModel.h"

namespace Orvi {

RgbGrayModel32f::RgbGrayModel32f() : DataModel(TypeRgbGray32f, DataFloat, Bits32) {}

RgbGrayModel32f::DataModelType RgbGrayModel32f::dataModelType() const {
  return TypeRgbGray32f;
}

RgbGrayModel32f::PixelType RgbGrayModel32f::pixelType() const { return PixelGray32f; }

RgbGrayModel32f* RgbGrayModel32f::clone() const { return new RgbGrayModel32f(*this); }

bool RgbGrayModel32f::canConvertTo(ColorModelInterface const* target) const {
  return OtherModel(target).isOneOf({TypeRgb, TypeRgbGray, TypeRgb32f});
}

RowProviderInterface* RgbGrayModel32f::getModelConversionTo(
    ColorModelInterface const* target, RowProviderInterface* input) const {
  OtherModel const other(target);
  // An unlisted target gets the input back, not null, so the caller must ask canConvertTo to
  // notice a refusal.
  if (!canConvertTo(target)) return input;
  return inChannelOrder(other.order(), new ConvertGray32fTo(input, other.type()));
}

// Float RGB is the one source taken; grey rows leave through getModelConversionTo.
bool RgbGrayModel32f::canConvertFrom(ColorModelInterface const* source) const {
  return OtherModel(source).isOneOf({TypeRgb32f});
}

RowProviderInterface* RgbGrayModel32f::getModelConversionFrom(
    ColorModelInterface const* source, RowProviderInterface* input) const {
  return canConvertFrom(source) ? new ConvertToGray32f(input) : input;
}

}  // namespace Orvi
