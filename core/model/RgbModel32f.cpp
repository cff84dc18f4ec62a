/*
 * Describes colour pixels of 32-bit floats and picks converters to 8-bit, grey and half-float
 * models, and from grey and bitonal ones. Construction derives the bits used from the channels and
 * checks the order, which stays fixed from then on. Conversions out follow the target's order and
 * conversions in follow this model's own, so the two getters read the order from different
 * objects.
 */
#include "core/model/RgbModel32f.h"

#include "core/model/ChannelExchange.h"
#include "core/model/ChannelOrders.h"
#include "core/model/ConvertHDRtoDisplay.h"
#include "core/model/DeepRgbConversions.h"
#include "core/model/OtherModel.h"

namespace Orvi {

RgbModel32f::RgbModel32f() : RgbModel32f(128) {}

RgbModel32f::RgbModel32f(RgbModelAttributes::Channels channels, ChannelOrder order)
    : DataModel(TypeRgb32f, DataFloat, Bits128,
                channels == RgbModelAttributes::Rgb ? 96 : 128),
      order_(checkedOrder(order, "RgbModel32f::constructor invalid channel order")) {}

// Only 96 means three channels; 64, for example, is stored as 128, the full pixel.
RgbModel32f::RgbModel32f(int bitsUsed)
    : RgbModel32f(bitsUsed == 96 ? RgbModelAttributes::Rgb : RgbModelAttributes::Rgba,
                  OrderRgb) {}

RgbModel32f::DataModelType RgbModel32f::dataModelType() const { return TypeRgb32f; }

RgbModel32f::PixelType RgbModel32f::pixelType() const {
  return order_ == OrderRgb ? PixelRgb32f : PixelBgr32f;
}

RgbModel32f::ChannelOrder RgbModel32f::channelOrder() const { return order_; }

RgbModel32f* RgbModel32f::clone() const { return new RgbModel32f(*this); }

bool RgbModel32f::operator==(DataModel const& other) const {
  return isSameRgb(*this, other);
}

bool RgbModel32f::operator!=(DataModel const& other) const { return !operator==(other); }

bool RgbModel32f::canConvertTo(ColorModelInterface const* target) const {
  return OtherModel(target).isOneOf({TypeRgb, TypeRgbGray, TypeRgb16f, TypeRgb32f});
}

RowProviderInterface* RgbModel32f::getModelConversionTo(
    ColorModelInterface const* target, RowProviderInterface* input) const {
  OtherModel const other(target);
  switch (other.type()) {
    case TypeRgb:
      // The order goes into the converter itself, so the 8-bit rows are not passed through
      // inChannelOrder.
      return new ConvertHDRtoDisplay(input, other.order());
    case TypeRgbGray:
      return new Rgb32fToGray(input);
    case TypeRgb16f:
      // Narrows to half floats first, then applies the target's order to the narrowed rows.
      return inChannelOrder(other.order(), new Rgb32fToRgb16f(input));
    case TypeRgb32f:
      return inChannelOrder(other.order(), input);
    default:
      return input;
  }
}

// Half-float rows are not listed because RgbModel16f offers that conversion from its own side.
bool RgbModel32f::canConvertFrom(ColorModelInterface const* source) const {
  return OtherModel(source).isOneOf({TypeRgbGray, TypeBitonal, TypeRgb32f});
}

RowProviderInterface* RgbModel32f::getModelConversionFrom(
    ColorModelInterface const* source, RowProviderInterface* input) const {
  OtherModel const other(source);
  switch (other.type()) {
    case TypeRgbGray:
    case TypeBitonal:
      return inChannelOrder(channelOrder(), new ConvertToRgb32f(input));
    case TypeRgb32f:
      return inChannelOrder(channelOrder(), input);
    default:
      return input;
  }
}

}  // namespace Orvi
