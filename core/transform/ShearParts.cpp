#include "core/transform/ShearParts.h"

#include "core/model/ChannelExchange.h"

namespace Orvi {

void convertFill(RowProviderInterface const& rows, ImagePixel& fill) {
  if (auto const* filter = dynamic_cast<ImageFilter const*>(&rows))
    filter->convertColor(fill);
}

ImagePixel fillOf(ImageFilter const& filter, ImagePixel fill,
                  DataModelAttributes::PixelType type, char const* className) {
  filter.convertColor(fill);
  if (fill.pixelType != type && fill.pixelType != otherChannelOrder(type))
    throw new ImageFilterException(AsciiStringBuffer(className),
                                   ImageFilterException::UnsupportedInput);
  if (fill.pixelType != filter.dataModel()->pixelType())
    exchangeChannels(fill, filter.dataModel()->bitFields());
  return fill;
}

std::uint16_t factorOf(double part) {
  // Between two fractions of denominators up to 255 there is always a multiple of
  // 1/65536: the one below the part, or the next.
  auto const factor = unsigned(part * 65536);
  unsigned differences = 0;
  for (unsigned value = 0; value < 256; ++value)
    differences |= (value * factor >> 16) ^ unsigned(int(int(value) * part));
  return std::uint16_t(differences ? factor + 1 : factor);
}

}  // namespace Orvi
