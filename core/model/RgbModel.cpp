#include "core/model/RgbModel.h"

#include "core/model/ChannelOrders.h"

namespace Orvi {

namespace {

constexpr char invalidOrder[] = "RgbModel::constructor invalid channel order";

}  // namespace

RgbModel::RgbModel() : RgbModel(32) {}

RgbModel::RgbModel(RgbModelAttributes::Channels channels, ChannelOrder order)
    : RgbModel(channels, order, Bits32, channels == RgbModelAttributes::Rgb ? 24 : 32) {}

RgbModel::RgbModel(int bitsUsed) : RgbModel(TypeRgb, Bits32, bitsUsed == 24 ? 24 : 32) {}

RgbModel::RgbModel(RgbModelAttributes::Channels, ChannelOrder order,
                   BitsPerPixel bitsPerPixel, int bitsUsed)
    : DataModel(TypeRgb, DataUnsigned, bitsPerPixel, bitsUsed),
      order_(checkedOrder(order, invalidOrder)) {}

RgbModel::RgbModel(DataModelType modelType, BitsPerPixel bitsPerPixel)
    : RgbModel(modelType, bitsPerPixel, DataModel::bitsPerPixel(bitsPerPixel)) {}

RgbModel::RgbModel(DataModelType modelType, BitsPerPixel bitsPerPixel, int bitsUsed)
    : DataModel(modelType, DataUnsigned, bitsPerPixel, bitsUsed), order_(OrderRgb) {}

RgbModel::DataModelType RgbModel::dataModelType() const { return TypeRgb; }

RgbModel::PixelType RgbModel::pixelType() const {
  return order_ == OrderRgb ? PixelRgb : PixelBgr;
}

RgbModel::ChannelOrder RgbModel::channelOrder() const { return order_; }

RgbModel* RgbModel::clone() const { return new RgbModel(*this); }

bool RgbModel::operator==(DataModel const& other) const {
  if (other.dataModelType() != TypeRgb || other.bitsUsedPerPixel() != bitsUsedPerPixel())
    return false;
  auto const* const rgb = dynamic_cast<RgbModel const*>(&other);
  return rgb && rgb->order_ == order_;
}

bool RgbModel::operator!=(DataModel const& other) const { return !operator==(other); }

bool RgbModel::isRgb(DataModelType type) {
  return type == TypeRgb || (type >= TypeRgb5b && type <= TypeRgb32f);
}

void RgbModel::setChannelOrder(ChannelOrder order) { order_ = order; }

}  // namespace Orvi
