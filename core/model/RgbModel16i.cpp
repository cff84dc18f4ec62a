/*
 * Describes colour pixels of 16-bit integers and picks converters to 8-bit and grey models, and
 * from grey and bitonal ones. Unlike the float models it offers no conversion to floating point.
 * The channel order given at construction is applied to the rows it takes in, while outgoing
 * colour rows follow the target's order.
 */
#include "core/model/RgbModel16i.h"

#include "core/model/ChannelExchange.h"
#include "core/model/ChannelOrders.h"
#include "core/model/DeepRgbConversions.h"
#include "core/model/OtherModel.h"

namespace Orvi {

// Passing 48 selects the layout without alpha, where RgbModel16f starts from 64.
RgbModel16i::RgbModel16i() : RgbModel16i(48) {}

RgbModel16i::RgbModel16i(RgbModelAttributes::Channels channels, ChannelOrder order)
    : DataModel(TypeRgb16i, DataUnsigned, Bits64,
                channels == RgbModelAttributes::Rgb ? 48 : 64),
      order_(checkedOrder(order, "RgbModel16i::constructor invalid channel order")) {}

// A count other than 48 is stored as 64, so 32 also yields a model with alpha.
RgbModel16i::RgbModel16i(int bitsUsed)
    : RgbModel16i(bitsUsed == 48 ? RgbModelAttributes::Rgb : RgbModelAttributes::Rgba,
                  OrderRgb) {}

RgbModel16i::DataModelType RgbModel16i::dataModelType() const { return TypeRgb16i; }

// An order other than OrderRgb is reported as the blue-first type.
RgbModel16i::PixelType RgbModel16i::pixelType() const {
  return order_ == OrderRgb ? PixelRgb16i : PixelBgr16i;
}

RgbModel16i::ChannelOrder RgbModel16i::channelOrder() const { return order_; }

RgbModel16i* RgbModel16i::clone() const { return new RgbModel16i(*this); }

bool RgbModel16i::operator==(DataModel const& other) const {
  return isSameRgb(*this, other);
}

bool RgbModel16i::operator!=(DataModel const& other) const { return !operator==(other); }

bool RgbModel16i::canConvertTo(ColorModelInterface const* target) const {
  return OtherModel(target).isOneOf({TypeRgb, TypeRgbGray, TypeRgb16i});
}

RowProviderInterface* RgbModel16i::getModelConversionTo(
    ColorModelInterface const* target, RowProviderInterface* input) const {
  OtherModel const other(target);
  switch (other.type()) {
    case TypeRgb:
      return inChannelOrder(other.order(), new Rgb16iToRgb8(input));
    case TypeRgbGray:
      return new Rgb16iToGray(input);
    case TypeRgb16i:
      // The samples already have the right depth, so the input goes straight to the ordering step.
      return inChannelOrder(other.order(), input);
    default:
      return input;
  }
}

bool RgbModel16i::canConvertFrom(ColorModelInterface const* source) const {
  return OtherModel(source).isOneOf({TypeRgbGray, TypeBitonal, TypeRgb16i});
}

RowProviderInterface* RgbModel16i::getModelConversionFrom(
    ColorModelInterface const* source, RowProviderInterface* input) const {
  OtherModel const other(source);
  switch (other.type()) {
    case TypeRgbGray:
    case TypeBitonal:
      // The order is applied last because the converter is not told which one this model uses.
      return inChannelOrder(channelOrder(), new ConvertToRgb16i(input));
    case TypeRgb16i:
      return inChannelOrder(channelOrder(), input);
    default:
      return input;
  }
}

}  // namespace Orvi
