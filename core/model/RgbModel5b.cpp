#include "core/model/RgbModel5b.h"

#include "core/model/ChannelOrders.h"

namespace Orvi {

RgbModel5b::RgbModel5b() : RgbModel5b(RgbModelAttributes::Rgba, OrderBgr, Fields555) {}

RgbModel5b::RgbModel5b(RgbModelAttributes::Channels, ChannelOrder order, BitFields fields)
    : DataModel(TypeRgb5b, DataUnsigned, Bits16),
      fields_(fields),
      order_(checkedOrder(order, "RgbModel5b::constructor invalid channel order")) {}

RgbModel5b::DataModelType RgbModel5b::dataModelType() const { return TypeRgb5b; }

RgbModel5b::PixelType RgbModel5b::pixelType() const {
  return order_ == OrderRgb ? PixelRgb5b : PixelBgr5b;
}

RgbModel5b::DataType RgbModel5b::dataType() const { return DataPacked; }

RgbModel5b::BitFields RgbModel5b::bitFields() const { return fields_; }

RgbModel5b::ChannelOrder RgbModel5b::channelOrder() const { return order_; }

RgbModel5b* RgbModel5b::clone() const { return new RgbModel5b(*this); }

bool RgbModel5b::operator==(DataModel const& other) const {
  if (other.dataModelType() != TypeRgb5b ||
      other.bitsUsedPerPixel() != bitsUsedPerPixel())
    return false;
  auto const* const same = dynamic_cast<RgbModel5b const*>(&other);
  return same && same->order_ == order_;
}

bool RgbModel5b::operator!=(DataModel const& other) const { return !operator==(other); }

}  // namespace Orvi
