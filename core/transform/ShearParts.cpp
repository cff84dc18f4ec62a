#include "core/transform/ShearParts.h"

#include "core/model/ChannelExchange.h"

namespace Orvi {

void convertFill(RowProviderInterface const& rows, ImagePixel& fill) {
  if (auto const* filter = dynamic_cast<ImageFilter const*>(&rows))
    filter->convertColor(fill);
}

ImagePixel fillOf(DataModel const& model, ImagePixel fill, char const* className) {
  if (fill.pixelType == model.pixelType()) return fill;
  if (fill.pixelType == otherChannelOrder(model.pixelType()))
    exchangeChannels(fill, model.bitFields());
  else if (className)
    throw new ImageFilterException(AsciiStringBuffer(className),
                                   ImageFilterException::UnsupportedInput);
  return fill;
}

}  // namespace Orvi
