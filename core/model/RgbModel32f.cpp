#include "core/model/RgbModel32f.h"

#include "core/model/ChannelOrders.h"

namespace Orvi {

RgbModel32f::RgbModel32f() : RgbModel32f(128) {}

RgbModel32f::RgbModel32f(RgbModelAttributes::Channels channels, ChannelOrder order)
    : DataModel(TypeRgb32f, DataFloat, Bits128,
                channels == RgbModelAttributes::Rgb ? 96 : 128),
      order_(checkedOrder(order, "RgbModel32f::constructor invalid channel order")) {}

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
  if (other.dataModelType() != TypeRgb32f ||
      other.bitsUsedPerPixel() != bitsUsedPerPixel())
    return false;
  auto const* const same = dynamic_cast<RgbModel32f const*>(&other);
  return same && same->order_ == order_;
}

bool RgbModel32f::operator!=(DataModel const& other) const { return !operator==(other); }

}  // namespace Orvi
