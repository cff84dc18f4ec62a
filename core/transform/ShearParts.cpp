/*
 * Turns a fill colour into a pixel of the rows that a shear works on. `convertFill` sends it
 * through the filter that delivers the rows, and `displayedFill` builds on that to find the colour
 * in the model that is sheared. `fillOf` fits a fill to a model by converting it or exchanging its
 * channels, or rejects it.
 */
#include "core/transform/ShearParts.h"

#include <memory>

#include "core/model/ChannelExchange.h"
#include "core/model/ConvertRows.h"
#include "core/model/RgbModel16f.h"
#include "core/model/RgbModel32f.h"
#include "core/transform/FillColor.h"

namespace Orvi {

void convertFill(RowProviderInterface const& rows, ImagePixel& fill) {
  // Rows that don't come from a filter leave the fill untouched.
  if (auto const* filter = dynamic_cast<ImageFilter const*>(&rows))
    filter->convertColor(fill);
}

std::optional<ImagePixel> displayedFill(RowProviderInterface const& rows,
                                        DataModel const& sheared, ImagePixel fill) {
  // Changes only the local copy. A fill that the filters have turned into another pixel type gives
  // null below.
  convertFill(rows, fill);
  // Bare data have no colours.
  if (fill.pixelType != DataModelAttributes::PixelRgb ||
      sheared.dataModelType() == DataModelAttributes::TypeData)
    return std::nullopt;
  return colorIn(sheared, fill);
}

namespace {

/// The model of a pixel of scene light; null for other pixels.
std::unique_ptr<DataModel const> lightModel(DataModelAttributes::PixelType type) {
  using Attributes = DataModelAttributes;
  using Channels = RgbModelAttributes;
  switch (type) {
    case Attributes::PixelRgb16f:
      return std::make_unique<RgbModel16f>(Channels::Rgba, Attributes::OrderRgb);
    case Attributes::PixelBgr16f:
      return std::make_unique<RgbModel16f>(Channels::Rgba, Attributes::OrderBgr);
    case Attributes::PixelRgb32f:
      return std::make_unique<RgbModel32f>(Channels::Rgba, Attributes::OrderRgb);
    case Attributes::PixelBgr32f:
      return std::make_unique<RgbModel32f>(Channels::Rgba, Attributes::OrderBgr);
    default:
      return nullptr;
  }
}

}  // namespace

ImagePixel fillOf(DataModel const& model, ImagePixel fill, char const* className) {
  // Filters that bring light to the display leave single colours as they are.
  if (model.dataModelType() == DataModelAttributes::TypeRgb)
    if (auto const light = lightModel(fill.pixelType))
      return convertPixel(fill, *light, model);
  // Tried in this order: the same type passes, the opposite channel order is exchanged, and the
  // rest throws or, without a class name, comes back unchanged.
  if (fill.pixelType == model.pixelType()) return fill;
  if (fill.pixelType == otherChannelOrder(model.pixelType()))
    exchangeChannels(fill, model.bitFields());
  else if (className)
    throw new ImageFilterException(AsciiStringBuffer(className),
                                   ImageFilterException::UnsupportedInput);
  return fill;
}

}  // namespace Orvi
