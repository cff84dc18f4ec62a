/*
 * Brings a fill colour and the pixels around it to a common form. colorIn() turns 8-bit RGBA into
 * a pixel of a given model, packing the plain layouts itself and leaving the others to
 * convertPixel(); rgbaOf() goes the other way. besideFill() prepares rows for a fill that isn't
 * opaque, by way of a filter that makes them opaque where they had no alpha.
 */
#include "core/transform/FillColor.h"

#include <Imath/half.h>

#include <cstdint>
#include <cstdlib>

#include "core/model/BitonalModel.h"
#include "core/model/ChannelExchange.h"
#include "core/model/ColorTable.h"
#include "core/model/ConversionFilter.h"
#include "core/model/ConvertRows.h"
#include "core/model/PixelRows.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbModel32f.h"
#include "core/model/ToneMap.h"
#include "core/pipeline/Filtered.h"
#include "core/transform/Samples.h"

namespace Orvi {

namespace {

using Attributes = DataModelAttributes;

using Rows = std::unique_ptr<RowProviderInterface>;

// Rounds to the nearest step: 128 of 255 becomes (128 * 31 + 127) / 255 = 16 of 31.
unsigned scaled(int byte, int highest) { return unsigned(byte * highest + 127) / 255; }

/// Opaque colours in rows that have an alpha. The fill keeps its own.
class OpaqueColors : public ConversionFilter {
 public:
  explicit OpaqueColors(RowProviderInterface* rows) : ConversionFilter(rows) {
    start(RgbModel(RgbModelAttributes::Rgba, input(0)->dataModel()->channelOrder()),
          {.inPlace = true});
  }
  void convert(ImagePixel&) const override {}

 private:
  void convertRow(std::uint8_t const*, std::uint8_t* out, int width) const override {
    // The row is converted in place, so the colours are already in `out` and just the alpha is
    // written.
    PixelRows::setAlpha<std::uint8_t>(out, width, 255);
  }
};

}  // namespace

ImagePixel colorIn(DataModel const& model, ImagePixel const& color) {
  if (color.pixelType != Attributes::PixelRgb || model.pixelType() == color.pixelType)
    return color;
  auto const rgba = color.as<std::uint32_t>();
  int const red = PixelRows::channel(rgba, 0), green = PixelRows::channel(rgba, 1),
            blue = PixelRows::channel(rgba, 2), alpha = PixelRows::channel(rgba, 3);
  int const gray = PixelRows::weighed(red, green, blue);

  // Rows of colours are not converted to most of these.
  ImagePixel result(model.pixelType());
  switch (model.dataModelType()) {
    case Attributes::TypeRgbPalette:
      result.set(ColorTable(model).valueOf(rgba));
      return result;
    case Attributes::TypeBitonal: {
      auto const& bits = dynamic_cast<BitonalModel const&>(model);
      auto const distance = [&](int bit) {
        // A clear fill is clear if anything can be.
        bool const isInk = alpha == 0 && bits.colorOfBit(bit).alpha() > 0;
        // Lightness is compared with twice the gray, which runs from 0 to 510. With bits of
        // lightness 0 and 510, a gray of 200 is 400 from one and 110 from the other. The extra 512
        // outweighs such distances, so a clear fill takes a clear bit if there is one; with two
        // inked bits it cancels out. A tie gives bit 0.
        return std::abs(bits.lightnessOfBit(bit) - 2 * gray) + 512 * isInk;
      };
      result.set(std::uint8_t(distance(1) < distance(0)));
      return result;
    }
    case Attributes::TypeRgbGray16i:
      result.set(std::uint16_t(scaled(gray, int(SampleRange(model).highest))));
      return result;
    case Attributes::TypeRgbGray32i:
      // Not by scaled(): a full 32-bit highest value times 255 doesn't fit the int in which that
      // multiplies.
      result.set(std::uint32_t(SampleRange(model).highest * gray / 255));
      return result;
    case Attributes::TypeRgbGray16f:
      result.set(Imath::half(gray / 255.0f).bits());
      return result;
    case Attributes::TypeRgbGray32f:
      result.set(gray / 255.0f);
      return result;
    case Attributes::TypeRgb5b: {
      bool const is565 = model.bitFields() == Attributes::Fields565;
      // Red goes into the lowest bits; the exchange at the end sees to the other order. In 565,
      // red 255, green 128 and blue 0 become 31 | 32 << 5 = 1055. The single alpha bit of the
      // other layout is set from 128 on.
      result.set(std::uint16_t(
          is565 ? scaled(red, 31) | scaled(green, 63) << 5 | scaled(blue, 31) << 11
                : scaled(red, 31) | scaled(green, 31) << 5 | scaled(blue, 31) << 10 |
                      scaled(alpha, 1) << 15));
      break;
    }
    case Attributes::TypeRgb10:
      result.set(scaled(red, 1023) | scaled(green, 1023) << 10 |
                 scaled(blue, 1023) << 20 | scaled(alpha, 3) << 30);
      break;
    case Attributes::TypeRgb16i:
      // 255 * 257 is 65535, so both ends of the range are met exactly.
      result.set(PixelRows::Samples<std::uint16_t>{
          {std::uint16_t(red * 257), std::uint16_t(green * 257),
           std::uint16_t(blue * 257), std::uint16_t(alpha * 257)}});
      break;
    case Attributes::TypeRgb16f:
    case Attributes::TypeRgb32f: {
      // The light that is shown in the colour.
      auto const map = ToneMap::of({});
      auto const light = [&](int shown) {
        return float(map->lightOf(std::uint8_t(shown)));
      };
      result = ImagePixel(Attributes::PixelRgb32f);
      result.set(PixelRows::Samples<float>{
          {light(red), light(green), light(blue), float(alpha) / 255.0f}});
      // Returned from here because convertPixel() is given the model with its channel order; the
      // exchange below is for pixels packed by hand.
      return convertPixel(result, RgbModel32f(), model);
    }
    default:
      return convertPixel(color, RgbModel(), model);
  }
  // That was red first.
  if (model.channelOrder() == Attributes::OrderBgr) {
    // The type came from a model with blue first, but the channels were packed with red first. It
    // has to tell what the pixel holds before they are exchanged.
    result.pixelType = otherChannelOrder(result.pixelType);
    exchangeChannels(result, model.bitFields());
  }
  return result;
}

ImagePixel rgbaOf(DataModel const& model, ImagePixel const& color) {
  return color.pixelType == model.pixelType() ? convertPixel(color, model, RgbModel())
                                              : color;
}

bool canBeSeenThrough(ImagePixel const& color) {
  return color.pixelType == Attributes::PixelRgb && color.value[3] != 255;
}

Rows besideFill(Rows rows, ImagePixel const& fill) {
  if (!canBeSeenThrough(fill)) return rows;
  Rows colors = convertRows(rows, RgbModel());
  // Rows that can't be converted go on unchanged.
  if (!colors) return rows;
  if (hasAlpha(*colors->dataModel())) return colors;
  return filtered(colors,
                  [](RowProviderInterface* input) { return new OpaqueColors(input); });
}

}  // namespace Orvi
