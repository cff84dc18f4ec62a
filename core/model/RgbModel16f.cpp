/*
 * Describes half-float colour pixels and picks converters to 8-bit, grey and 32-bit float models,
 * and from grey and bitonal ones. The constructors reduce to the one that takes channels and
 * order, which derives the bits used and checks the order. After that the order decides pixelType
 * and how converted rows are arranged. An unlisted partner model gets its input back, so callers
 * should ask the can-convert method first.
 */
#include "core/model/RgbModel16f.h"

#include "core/model/ChannelExchange.h"
#include "core/model/ChannelOrders.h"
#include "core/model/ConvertHDRtoDisplay.h"
#include "core/model/DeepRgbConversions.h"
#include "core/model/OtherModel.h"

namespace Orvi {

RgbModel16f::RgbModel16f() : RgbModel16f(64) {}

RgbModel16f::RgbModel16f(RgbModelAttributes::Channels channels, ChannelOrder order)
    : DataModel(TypeRgb16f, DataHalf, Bits64,
                channels == RgbModelAttributes::Rgb ? 48 : 64),
      order_(checkedOrder(order, "RgbModel16f::constructor invalid channel order")) {}

// Only 48 means no alpha; another count, 32 for example, is stored as 64. The pixel itself takes
// 64 bits either way.
RgbModel16f::RgbModel16f(int bitsUsed)
    : RgbModel16f(bitsUsed == 48 ? RgbModelAttributes::Rgb : RgbModelAttributes::Rgba,
                  OrderRgb) {}

RgbModel16f::DataModelType RgbModel16f::dataModelType() const { return TypeRgb16f; }

RgbModel16f::PixelType RgbModel16f::pixelType() const {
  return order_ == OrderRgb ? PixelRgb16f : PixelBgr16f;
}

RgbModel16f::ChannelOrder RgbModel16f::channelOrder() const { return order_; }

RgbModel16f* RgbModel16f::clone() const { return new RgbModel16f(*this); }

bool RgbModel16f::operator==(DataModel const& other) const {
  return isSameRgb(*this, other);
}

bool RgbModel16f::operator!=(DataModel const& other) const { return !operator==(other); }

bool RgbModel16f::canConvertTo(ColorModelInterface const* target) const {
  return OtherModel(target).isOneOf({TypeRgb, TypeRgbGray, TypeRgb16f, TypeRgb32f});
}

RowProviderInterface* RgbModel16f::getModelConversionTo(
    ColorModelInterface const* target, RowProviderInterface* input) const {
  OtherModel const other(target);
  switch (other.type()) {
    case TypeRgb:
      // The display conversion receives the target's order directly, so it needs no inChannelOrder
      // around it, unlike the float case below.
      return new ConvertHDRtoDisplay(input, other.order());
    case TypeRgbGray:
      return new Rgb16fToGray(input);
    case TypeRgb16f:
      return inChannelOrder(other.order(), input);
    case TypeRgb32f:
      return inChannelOrder(other.order(), new Rgb16fToRgb32f(input));
    default:
      return input;
  }
}

bool RgbModel16f::canConvertFrom(ColorModelInterface const* source) const {
  return OtherModel(source).isOneOf({TypeRgbGray, TypeBitonal, TypeRgb16f});
}

RowProviderInterface* RgbModel16f::getModelConversionFrom(
    ColorModelInterface const* source, RowProviderInterface* input) const {
  OtherModel const other(source);
  switch (other.type()) {
    case TypeRgbGray:
    case TypeBitonal:
      // Grey and bitonal rows share one converter, which is not given an order; the order is
      // applied to its half-float result.
      return inChannelOrder(channelOrder(), new ConvertToRgb16f(input));
    case TypeRgb16f:
      return inChannelOrder(channelOrder(), input);
    default:
      return input;
  }
}

}  // namespace Orvi
