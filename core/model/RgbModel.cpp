/*
 * Describes 8-bit colour pixels and chooses the converters between them and grey, palette, bitonal
 * and float models. Constructors fix the sizes and the channel order, and the order then steers
 * pixelType and the conversions. Derived models reuse the protected constructors and may change
 * the order afterwards. convertToRgba ties the two conversion directions together for rows of any
 * model.
 */
#include "core/model/RgbModel.h"

#include "core/model/ChannelExchange.h"
#include "core/model/ChannelOrders.h"
#include "core/model/EightBitConversions.h"
#include "core/model/OtherModel.h"

namespace Orvi {

namespace {

constexpr char invalidOrder[] = "RgbModel::constructor invalid channel order";

}  // namespace

RgbModel::RgbModel() : RgbModel(32) {}

RgbModel::RgbModel(RgbModelAttributes::Channels channels, ChannelOrder order)
    : RgbModel(channels, order, Bits32, channels == RgbModelAttributes::Rgb ? 24 : 32) {}

// Only 24 drops the alpha; another count, such as 16, is taken as 32.
RgbModel::RgbModel(int bitsUsed) : RgbModel(TypeRgb, Bits32, bitsUsed == 24 ? 24 : 32) {}

RgbModel::RgbModel(RgbModelAttributes::Channels, ChannelOrder order,
                   BitsPerPixel bitsPerPixel, int bitsUsed)
    : DataModel(TypeRgb, DataUnsigned, bitsPerPixel, bitsUsed),
      order_(checkedOrder(order, invalidOrder)) {}

// The qualified call is needed because the parameter hides the member function of the same name.
// It makes the whole pixel count as used.
RgbModel::RgbModel(DataModelType modelType, BitsPerPixel bitsPerPixel)
    : RgbModel(modelType, bitsPerPixel, DataModel::bitsPerPixel(bitsPerPixel)) {}

RgbModel::RgbModel(DataModelType modelType, BitsPerPixel bitsPerPixel, int bitsUsed)
    : DataModel(modelType, DataUnsigned, bitsPerPixel, bitsUsed), order_(OrderRgb) {}

// Fixed, whatever type a protected constructor was given, so a derived model must override it.
RgbModel::DataModelType RgbModel::dataModelType() const { return TypeRgb; }

RgbModel::PixelType RgbModel::pixelType() const {
  return order_ == OrderRgb ? PixelRgb : PixelBgr;
}

RgbModel::ChannelOrder RgbModel::channelOrder() const { return order_; }

RgbModel* RgbModel::clone() const { return new RgbModel(*this); }

bool RgbModel::operator==(DataModel const& other) const {
  return isSameRgb(*this, other);
}

// operator== is virtual, so a derived model's own comparison decides here too.
bool RgbModel::operator!=(DataModel const& other) const { return !operator==(other); }

// Relies on the order of the enumerators: a type added between TypeRgb5b and TypeRgb32f counts as
// RGB.
bool RgbModel::isRgb(DataModelType type) {
  return type == TypeRgb || (type >= TypeRgb5b && type <= TypeRgb32f);
}

// Asks the source model first and the RGBA model second. A palette model, for instance, turns down
// TypeRgb in its own canConvertTo, which leaves it to the second question. The input and its data
// model must not be null.
RowProviderInterface* RgbModel::convertToRgba(RowProviderInterface* input) {
  DataModel const& model = *input->dataModel();
  DataModelType const type = model.dataModelType();
  // Local to this call, so a converter must take the type or order from it and not keep its
  // address.
  RgbModel const rgba;
  if (auto const* const source = dynamic_cast<ColorModelInterface const*>(&model)) {
    if (source->canConvertTo(&rgba)) return source->getModelConversionTo(&rgba, input);
    if (!isRgb(type) && rgba.canConvertFrom(source))
      return rgba.getModelConversionFrom(source, input);
  }
  return isRgb(type) ? nullptr : input;
}

// Stores the order without the checkedOrder call that the public constructor makes.
void RgbModel::setChannelOrder(ChannelOrder order) { order_ = order; }

bool RgbModel::canConvertTo(ColorModelInterface const* target) const {
  return OtherModel(target).isOneOf({TypeRgb, TypeRgbGray, TypeRgb16f, TypeRgb32f});
}

RowProviderInterface* RgbModel::getModelConversionTo(ColorModelInterface const* target,
                                                     RowProviderInterface* input) const {
  OtherModel const other(target);
  switch (other.type()) {
    case TypeRgb:
      return inChannelOrder(other.order(), input);
    case TypeRgbGray:
      // Grey has no channels to arrange, so no order is applied.
      return new RgbToGray(input);
    case TypeRgb16f:
      return inChannelOrder(other.order(), new Rgb8ToRgb16f(input));
    case TypeRgb32f:
      return inChannelOrder(other.order(), new Rgb8ToRgb32f(input));
    default:
      return input;
  }
}

bool RgbModel::canConvertFrom(ColorModelInterface const* source) const {
  return OtherModel(source).isOneOf({TypeRgb, TypeRgbPalette, TypeRgbGray, TypeBitonal});
}

RowProviderInterface* RgbModel::getModelConversionFrom(
    ColorModelInterface const* source, RowProviderInterface* input) const {
  OtherModel const other(source);
  switch (other.type()) {
    case TypeRgb:
      return inChannelOrder(channelOrder(), input);
    case TypeRgbPalette:
    case TypeRgbGray:
    case TypeBitonal:
      // This converter takes the channel order itself, so nothing is wrapped around it.
      return new ConvertToRgb(input, other.type(), channelOrder());
    default:
      return input;
  }
}

}  // namespace Orvi
