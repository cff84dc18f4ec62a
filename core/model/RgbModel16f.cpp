#include "core/model/RgbModel16f.h"

#include "core/model/ChannelOrders.h"

namespace Orvi {

RgbModel16f::RgbModel16f() : RgbModel16f(64) {}

RgbModel16f::RgbModel16f(RgbModelAttributes::Channels channels, ChannelOrder order)
    : DataModel(TypeRgb16f, DataHalf, Bits64,
                channels == RgbModelAttributes::Rgb ? 48 : 64),
      order_(checkedOrder(order, "RgbModel16f::constructor invalid channel order")) {}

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
  if (other.dataModelType() != TypeRgb16f ||
      other.bitsUsedPerPixel() != bitsUsedPerPixel())
    return false;
  auto const* const same = dynamic_cast<RgbModel16f const*>(&other);
  return same && same->order_ == order_;
}

bool RgbModel16f::operator!=(DataModel const& other) const { return !operator==(other); }

}  // namespace Orvi
