#include "core/model/RgbModel10.h"

#include "core/model/ChannelOrders.h"

namespace Orvi {

RgbModel10::RgbModel10() : RgbModel10(32) {}

RgbModel10::RgbModel10(RgbModelAttributes::Channels channels, ChannelOrder order)
    : DataModel(TypeRgb10, DataUnsigned, Bits32,
                channels == RgbModelAttributes::Rgb ? 30 : 32),
      order_(checkedOrder(order, "RgbModel10::constructor invalid channel order")) {}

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
  if (other.dataModelType() != TypeRgb10 ||
      other.bitsUsedPerPixel() != bitsUsedPerPixel())
    return false;
  auto const* const same = dynamic_cast<RgbModel10 const*>(&other);
  return same && same->order_ == order_;
}

bool RgbModel10::operator!=(DataModel const& other) const { return !operator==(other); }

}  // namespace Orvi
