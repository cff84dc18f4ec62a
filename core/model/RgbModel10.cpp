/*
 * Describes colour packed as 10 bits a channel and picks converters to 8-bit, grey and float
 * models, and from grey and bitonal ones. The channel order is checked once at construction and
 * has no setter, so pixelType and the conversions agree on it for the object's life. Each list in
 * a can-convert method matches the cases of the getter below it; a type added to one needs adding
 * to the other, or the getter hands back unconverted rows.
 */
#include "core/model/RgbModel10.h"

#include "core/model/ChannelExchange.h"
#include "core/model/ChannelOrders.h"
#include "core/model/OtherModel.h"
#include "core/model/PackedRgbConversions.h"

namespace Orvi {

RgbModel10::RgbModel10() : RgbModel10(32) {}

RgbModel10::RgbModel10(RgbModelAttributes::Channels channels, ChannelOrder order)
    : DataModel(TypeRgb10, DataUnsigned, Bits32,
                channels == RgbModelAttributes::Rgb ? 30 : 32),
      order_(checkedOrder(order, "RgbModel10::constructor invalid channel order")) {}

// Only 30 selects the layout without alpha. A count such as 24 gives 32 bits used.
RgbModel10::RgbModel10(int bitsUsed)
    : RgbModel10(bitsUsed == 30 ? RgbModelAttributes::Rgb : RgbModelAttributes::Rgba,
                 OrderRgb) {}

RgbModel10::DataModelType RgbModel10::dataModelType() const { return TypeRgb10; }

RgbModel10::PixelType RgbModel10::pixelType() const {
  return order_ == OrderRgb ? PixelRgb10 : PixelBgr10;
}

RgbModel10::ChannelOrder RgbModel10::channelOrder() const { return order_; }

RgbModel10* RgbModel10::clone() const { return new RgbModel10(*this); }

bool RgbModel10::operator==(DataModel const& other) const {
  return isSameRgb(*this, other);
}

bool RgbModel10::operator!=(DataModel const& other) const { return !operator==(other); }

bool RgbModel10::canConvertTo(ColorModelInterface const* target) const {
  return OtherModel(target).isOneOf(
      {TypeRgb, TypeRgbGray, TypeRgb10, TypeRgb16f, TypeRgb32f});
}

RowProviderInterface* RgbModel10::getModelConversionTo(
    ColorModelInterface const* target, RowProviderInterface* input) const {
  OtherModel const other(target);
  switch (other.type()) {
    case TypeRgb:
      return inChannelOrder(other.order(), new Rgb10ToRgb8(input));
    case TypeRgbGray:
      return new Rgb10ToGray(input);
    case TypeRgb10:
      // The depth is already right, so only the channel order can differ.
      return inChannelOrder(other.order(), input);
    case TypeRgb16f:
      return inChannelOrder(other.order(), new Rgb10ToRgb16f(input));
    case TypeRgb32f:
      return inChannelOrder(other.order(), new Rgb10ToRgb32f(input));
    default:
      return input;
  }
}

// TypeRgb is absent here, and RgbModel does not list TypeRgb10 as a target, so neither side offers
// to widen 8-bit colour.
bool RgbModel10::canConvertFrom(ColorModelInterface const* source) const {
  return OtherModel(source).isOneOf({TypeRgbGray, TypeBitonal, TypeRgb10});
}

RowProviderInterface* RgbModel10::getModelConversionFrom(
    ColorModelInterface const* source, RowProviderInterface* input) const {
  OtherModel const other(source);
  switch (other.type()) {
    case TypeRgbGray:
    case TypeBitonal:
      // ConvertToRgb10 is told nothing of the order, so this model's order is applied to its
      // result.
      return inChannelOrder(channelOrder(), new ConvertToRgb10(input));
    case TypeRgb10:
      return inChannelOrder(channelOrder(), input);
    default:
      return input;
  }
}

}  // namespace Orvi
