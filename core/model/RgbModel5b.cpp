/*
 * Describes colour packed into 16-bit words and picks converters to 8-bit, grey and float models.
 * Besides the channel order it keeps the bit fields, which say how the word is divided. Both are
 * set at construction and have no setter. Only the conversions to other types unpack the word;
 * between models of this type the getters do no more than apply an order.
 */
#include "core/model/RgbModel5b.h"

#include "core/model/ChannelExchange.h"
#include "core/model/ChannelOrders.h"
#include "core/model/OtherModel.h"
#include "core/model/PackedRgbConversions.h"

namespace Orvi {

RgbModel5b::RgbModel5b() : RgbModel5b(RgbModelAttributes::Rgba, OrderBgr, Fields555) {}

// The channels argument is ignored: it changes neither the bits used nor the stored fields.
RgbModel5b::RgbModel5b(RgbModelAttributes::Channels, ChannelOrder order, BitFields fields)
    : DataModel(TypeRgb5b, DataUnsigned, Bits16),
      fields_(fields),
      order_(checkedOrder(order, "RgbModel5b::constructor invalid channel order")) {}

RgbModel5b::DataModelType RgbModel5b::dataModelType() const { return TypeRgb5b; }

RgbModel5b::PixelType RgbModel5b::pixelType() const {
  return order_ == OrderRgb ? PixelRgb5b : PixelBgr5b;
}

// The base class was given DataUnsigned, but callers of this virtual method learn that the
// channels share a word.
RgbModel5b::DataType RgbModel5b::dataType() const { return DataPacked; }

RgbModel5b::BitFields RgbModel5b::bitFields() const { return fields_; }

RgbModel5b::ChannelOrder RgbModel5b::channelOrder() const { return order_; }

RgbModel5b* RgbModel5b::clone() const { return new RgbModel5b(*this); }

bool RgbModel5b::operator==(DataModel const& other) const {
  return isSameRgb(*this, other);
}

bool RgbModel5b::operator!=(DataModel const& other) const { return !operator==(other); }

bool RgbModel5b::canConvertTo(ColorModelInterface const* target) const {
  OtherModel const other(target);
  // Nothing converts between the two layouts.
  if (other.type() == TypeRgb5b)
    return other.bitFields() == fields_ || other.order() != order_;
  // These targets are accepted for either layout.
  return other.isOneOf({TypeRgb, TypeRgbGray, TypeRgb16f, TypeRgb32f});
}

RowProviderInterface* RgbModel5b::getModelConversionTo(
    ColorModelInterface const* target, RowProviderInterface* input) const {
  OtherModel const other(target);
  switch (other.type()) {
    case TypeRgb:
      return inChannelOrder(other.order(), new Rgb5bToRgb8(input));
    case TypeRgbGray:
      // A grey result has a single channel, so the target's order plays no part.
      return new Rgb5bToGray(input);
    case TypeRgb5b:
      return inChannelOrder(other.order(), input);
    case TypeRgb16f:
      return inChannelOrder(other.order(), new Rgb5bToRgb16f(input));
    case TypeRgb32f:
      return inChannelOrder(other.order(), new Rgb5bToRgb32f(input));
    default:
      return input;
  }
}

// Grey rows are not taken here, unlike in the deeper colour models.
bool RgbModel5b::canConvertFrom(ColorModelInterface const* source) const {
  return OtherModel(source).isOneOf({TypeBitonal, TypeRgb5b});
}

RowProviderInterface* RgbModel5b::getModelConversionFrom(
    ColorModelInterface const* source, RowProviderInterface* input) const {
  OtherModel const other(source);
  switch (other.type()) {
    case TypeBitonal:
      // Packs the bitonal rows first and applies this model's order to the packed words.
      return inChannelOrder(channelOrder(), new ConvertToRgb5b(input));
    case TypeRgb5b:
      return inChannelOrder(channelOrder(), input);
    default:
      return input;
  }
}

}  // namespace Orvi
