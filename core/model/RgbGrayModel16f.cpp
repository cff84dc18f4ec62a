/*
 * Implements half-float grey of 16 bits and picks its conversions: to 8-bit RGB, 8-bit grey and
 * half-float RGB, but from half-float RGB alone. The getModelConversion methods ask the matching
 * canConvert method first and return the input itself when it refuses.
 */
#include "core/model/RgbGrayModel16f.h"

#include "core/model/ChannelExchange.h"
#include "core/model/DeepGrayConversions.h"
#include "core/model/OtherModel.h"

namespace Orvi {

RgbGrayModel16f::RgbGrayModel16f() : DataModel(TypeRgbGray16f, DataHalf, Bits16) {}

RgbGrayModel16f::DataModelType RgbGrayModel16f::dataModelType() const {
  return TypeRgbGray16f;
}

RgbGrayModel16f::PixelType RgbGrayModel16f::pixelType() const { return PixelGray16f; }

RgbGrayModel16f* RgbGrayModel16f::clone() const { return new RgbGrayModel16f(*this); }

bool RgbGrayModel16f::canConvertTo(ColorModelInterface const* target) const {
  return OtherModel(target).isOneOf({TypeRgb, TypeRgbGray, TypeRgb16f});
}

RowProviderInterface* RgbGrayModel16f::getModelConversionTo(
    ColorModelInterface const* target, RowProviderInterface* input) const {
  OtherModel const other(target);
  // Has to come before other.order(), which dereferences the target's model: a null target is
  // turned away here.
  if (!canConvertTo(target)) return input;
  return inChannelOrder(other.order(), new ConvertGray16fTo(input, other.type()));
}

bool RgbGrayModel16f::canConvertFrom(ColorModelInterface const* source) const {
  return OtherModel(source).isOneOf({TypeRgb16f});
}

RowProviderInterface* RgbGrayModel16f::getModelConversionFrom(
    ColorModelInterface const* source, RowProviderInterface* input) const {
  return canConvertFrom(source) ? new ConvertToGray16f(input) : input;
}

}  // namespace Orvi
