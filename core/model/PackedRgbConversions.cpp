/*
 * Turns RGB packed in 16- or 32-bit words into grey, 8-bit RGB, halves or floats, exchanges red
 * and blue within such words, and builds tables of packed colours for grey or bitonal rows. A
 * constructor hands start() the model to deliver; convertRow() then handles one row. The unpacking
 * conversions let withUnpacking5b() or withUnpacking10() choose a function for the input's layout
 * and run it in a PixelRows loop. Pixels pass through Unpacked, whose maxima let rgba() and
 * floats() scale the layouts alike.
 */
#include "core/model/PackedRgbConversions.h"

#include "core/model/ChannelExchange.h"
#include "core/model/ColorTable.h"
#include "core/model/PixelRows.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbModel10.h"
#include "core/model/RgbModel16f.h"
#include "core/model/RgbModel32f.h"
#include "core/model/RgbModel5b.h"

namespace Orvi {

namespace {

using Attributes = DataModelAttributes;
using Floats = PixelRows::Samples<float>;

/// One packed colour, and the largest value of each channel.
struct Unpacked {
  // Not scaled yet: a 5-bit red runs from 0 to 31, with 31 in redMax. The maxima are divisors, so
  // none may be 0.
  int red, green, blue, alpha;
  int redMax, greenMax, blueMax, alphaMax;
};

/// Calls with a function that unpacks the words of the rows: the layout is asked outside
/// them.
template <typename Call>
void withUnpacking5b(DataModel const& model, Call call) {
  // red is 2 for blue first and 0 otherwise: 5 * red finds red at bit 10 or 0, and 10 - 5 * red
  // finds blue at the other end.
  PixelRows::withRedAt(model.channelOrder(), [&](auto red) {
    switch (model.bitFields()) {
      case Attributes::Fields555:
        return call([=](std::uint16_t pixel) {
          return Unpacked{pixel >> 5 * red & 31,
                          pixel >> 5 & 31,
                          pixel >> (10 - 5 * red) & 31,
                          pixel >> 15,
                          31,
                          31,
                          31,
                          1};
        });
      // No bit is left for alpha, so it is 1 of 1, opaque. Green takes 6 bits, which moves the
      // upper channel to bit 11.
      case Attributes::Fields565:
        return call([=](std::uint16_t pixel) {
          constexpr int redAt = red == 0 ? 0 : 11;
          return Unpacked{pixel >> redAt & 31,
                          pixel >> 5 & 63,
                          pixel >> (11 - redAt) & 31,
                          1,
                          31,
                          63,
                          31,
                          1};
        });
      // Other fields give opaque black, so that every pixel still gets a value.
      default:
        return call([](std::uint16_t) { return Unpacked{0, 0, 0, 1, 31, 31, 31, 1}; });
    }
  });
}

template <typename Call>
void withUnpacking10(DataModel const& model, Call call) {
  // The top two bits are alpha when 32 bits are used. Otherwise the OR with 3 makes pixels opaque
  // whatever those bits hold.
  int const opaque = model.bitsUsedPerPixel() == 32 ? 0 : 3;
  PixelRows::withRedAt(model.channelOrder(), [&](auto red) {
    call([=](std::uint32_t pixel) {
      return Unpacked{int(pixel >> 10 * red & 1023),
                      int(pixel >> 10 & 1023),
                      int(pixel >> (20 - 10 * red) & 1023),
                      int(pixel >> 30) | opaque,
                      1023,
                      1023,
                      1023,
                      3};
    });
  });
}

/// value * 255 / highest, which is slow for 10 bits.
constexpr std::uint32_t byteOf(int value, int highest) {
  // For 0 to 1023 the shift gives just what the division would: 1023 * 16336 >> 16 is 255. Both
  // round down: 16 of 31 becomes 131.
  return std::uint32_t(highest == 1023 ? value * 16336 >> 16 : value * 255 / highest);
}

// Red goes to byte 0 whatever the packed order was. A channel above its maximum would run into the
// next byte.
constexpr std::uint32_t rgba(Unpacked const& c) {
  return byteOf(c.red, c.redMax) | byteOf(c.green, c.greenMax) << 8 |
         byteOf(c.blue, c.blueMax) << 16 | byteOf(c.alpha, c.alphaMax) << 24;
}

inline Floats floats(Unpacked const& c) {
  return {float(c.red) / float(c.redMax), float(c.green) / float(c.greenMax),
          float(c.blue) / float(c.blueMax), float(c.alpha) / float(c.alphaMax)};
}

/// The highest bits of a byte spread over 16.
constexpr std::uint32_t topBits(std::uint8_t value, int bits) {
  // Times 257 repeats the byte, so 255 becomes 65535 and reaches the highest value of each width:
  // 31 for 5 bits, 1023 for 10. 128 becomes 32896, which is 16 in 5 bits.
  return std::uint32_t(value * 257 >> (16 - bits));
}

}  // namespace

Rgb5bToGray::Rgb5bToGray(RowProviderInterface* rows)
    : ConversionFilter(rows, RgbModel5b()) {
  start(RgbGrayModel());
}

void Rgb5bToGray::convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const {
  withUnpacking5b(*input(0)->dataModel(), [=](auto unpack) {
    PixelRows::convert<std::uint16_t, std::uint8_t>(
        in, out, width, [=](std::uint16_t pixel) {
          // Scaled to bytes before weighing, as the 6-bit green of 565 would otherwise count
          // double. Full red, 31, becomes 255 and then grey 76. Alpha is dropped.
          std::uint32_t const color = rgba(unpack(pixel));
          using PixelRows::channel;
          return std::uint8_t(PixelRows::weighed(channel(color, 0), channel(color, 1),
                                                 channel(color, 2)));
        });
  });
}

Rgb5bToRgb8::Rgb5bToRgb8(RowProviderInterface* rows)
    : ConversionFilter(rows, RgbModel5b()) {
  start(RgbModel());
}

void Rgb5bToRgb8::convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const {
  withUnpacking5b(*input(0)->dataModel(), [=](auto unpack) {
    PixelRows::convert<std::uint16_t, std::uint32_t>(
        in, out, width, [=](std::uint16_t pixel) { return rgba(unpack(pixel)); });
  });
}

Rgb5bToRgb16f::Rgb5bToRgb16f(RowProviderInterface* rows)
    : ConversionFilter(rows, RgbModel5b()) {
  start(RgbModel16f());
}

void Rgb5bToRgb16f::convertRow(std::uint8_t const* in, std::uint8_t* out,
                               int width) const {
  withUnpacking5b(*input(0)->dataModel(), [=](auto unpack) {
    // With four samples a pixel, 64 pixels at a time go through the float buffer.
    PixelRows::convertToHalves<std::uint16_t, Floats>(
        in, out, width, [=](std::uint16_t pixel) { return floats(unpack(pixel)); });
  });
}

Rgb5bToRgb32f::Rgb5bToRgb32f(RowProviderInterface* rows)
    : ConversionFilter(rows, RgbModel5b()) {
  start(RgbModel32f());
}

void Rgb5bToRgb32f::convertRow(std::uint8_t const* in, std::uint8_t* out,
                               int width) const {
  withUnpacking5b(*input(0)->dataModel(), [=](auto unpack) {
    PixelRows::convert<std::uint16_t, Floats>(
        in, out, width, [=](std::uint16_t pixel) { return floats(unpack(pixel)); });
  });
}

Rgb10ToGray::Rgb10ToGray(RowProviderInterface* rows)
    : ConversionFilter(rows, RgbModel10()) {
  start(RgbGrayModel());
}

void Rgb10ToGray::convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const {
  withUnpacking10(*input(0)->dataModel(), [=](auto unpack) {
    PixelRows::convert<std::uint32_t, std::uint8_t>(
        in, out, width, [=](std::uint32_t pixel) {
          Unpacked const color = unpack(pixel);
          // Weighs the 10-bit values and reduces once, so no channel is rounded before the sum.
          // The weights add up to 1, which keeps the grey within the 0 to 1023 that byteOf() needs
          // here.
          return std::uint8_t(
              byteOf(PixelRows::weighed(color.red, color.green, color.blue), 1023));
        });
  });
}

Rgb10ToRgb8::Rgb10ToRgb8(RowProviderInterface* rows)
    : ConversionFilter(rows, RgbModel10()) {
  start(RgbModel());
}

void Rgb10ToRgb8::convertRow(std::uint8_t const* in, std::uint8_t* out, int width) const {
  withUnpacking10(*input(0)->dataModel(), [=](auto unpack) {
    // The 2-bit alphas 0 to 3 become 0, 85, 170 and 255.
    PixelRows::convert<std::uint32_t, std::uint32_t>(
        in, out, width, [=](std::uint32_t pixel) { return rgba(unpack(pixel)); });
  });
}

Rgb10ToRgb16f::Rgb10ToRgb16f(RowProviderInterface* rows)
    : ConversionFilter(rows, RgbModel10()) {
  start(RgbModel16f());
}

void Rgb10ToRgb16f::convertRow(std::uint8_t const* in, std::uint8_t* out,
                               int width) const {
  withUnpacking10(*input(0)->dataModel(), [=](auto unpack) {
    PixelRows::convertToHalves<std::uint32_t, Floats>(
        in, out, width, [=](std::uint32_t pixel) { return floats(unpack(pixel)); });
  });
}

Rgb10ToRgb32f::Rgb10ToRgb32f(RowProviderInterface* rows)
    : ConversionFilter(rows, RgbModel10()) {
  start(RgbModel32f());
}

void Rgb10ToRgb32f::convertRow(std::uint8_t const* in, std::uint8_t* out,
                               int width) const {
  withUnpacking10(*input(0)->dataModel(), [=](auto unpack) {
    PixelRows::convert<std::uint32_t, Floats>(
        in, out, width, [=](std::uint32_t pixel) { return floats(unpack(pixel)); });
  });
}

SwabRgb5b::SwabRgb5b(RowProviderInterface* rows) : ConversionFilter(rows) {
  DataModel const& model = *input(0)->dataModel();
  // The input's bit fields are kept because convertRow() asks this filter's own model for them.
  start(RgbModel5b(RgbModelAttributes::Rgba, otherChannelOrder(model.channelOrder()),
                   model.bitFields()),
        {.inPlace = true});
}

void SwabRgb5b::convertRow(std::uint8_t const*, std::uint8_t* out, int width) const {
  Attributes::BitFields const fields = dataModel()->bitFields();
  if (fields != Attributes::Fields555 && fields != Attributes::Fields565) return;
  int const shift = fields == Attributes::Fields555 ? 10 : 11;
  // Stays in place: green, and for 555 the top bit. The outer 5 bits on each side trade places:
  // 0x001F becomes 0x7C00 in 555 and 0xF800 in 565.
  unsigned const kept = fields == Attributes::Fields555 ? 0x83E0 : 0x07E0;
  PixelRows::change<std::uint16_t>(out, width, [=](std::uint16_t pixel) {
    return std::uint16_t((pixel & kept) | (pixel >> shift & 31) | (pixel & 31) << shift);
  });
}

SwabRgb10::SwabRgb10(RowProviderInterface* rows) : ConversionFilter(rows) {
  DataModel const& model = *input(0)->dataModel();
  start(RgbModel10(channelsOf(model), otherChannelOrder(model.channelOrder())),
        {.inPlace = true});
}

void SwabRgb10::convertRow(std::uint8_t const*, std::uint8_t* out, int width) const {
  PixelRows::change<std::uint32_t>(out, width, [](std::uint32_t pixel) {
    // The mask keeps green and the top two bits; 0x000003FF becomes 0x3FF00000.
    return (pixel & 0xC00FFC00) | (pixel >> 20 & 1023) | (pixel & 1023) << 20;
  });
}

ConvertToRgb5b::ConvertToRgb5b(RowProviderInterface* rows) : ConvertToTablePixels(rows) {
  ColorTable const colors(*input(0)->dataModel());
  for (int i = 0; i < 256; ++i) {
    RgbColor const color = colors[i];
    // Byte 2 goes lowest and byte 0 to bit 10. Any alpha above 0 sets the single alpha bit: 1
    // counts the same as 255.
    pixels_[i] = std::uint16_t(
        topBits(color.byte(2), 5) | topBits(color.byte(1), 5) << 5 |
        topBits(color.byte(0), 5) << 10 | (color.alpha() > 0 ? 1u : 0u) << 15);
  }
  start(RgbModel5b(), {.anyColor = true});
}

ConvertToRgb10::ConvertToRgb10(RowProviderInterface* rows) : ConvertToTablePixels(rows) {
  ColorTable const colors(*input(0)->dataModel());
  bool const bitonal = input(0)->dataModel()->dataModelType() == Attributes::TypeBitonal;
  for (int i = 0; i < 256; ++i) {
    RgbColor const color = colors[i];
    // Only bitonal colours bring their alpha, cut to 2 bits: 64 becomes 1, 128 becomes 2. Other
    // input is made opaque, whatever alpha its colours have.
    pixels_[i] = topBits(color.byte(0), 10) | topBits(color.byte(1), 10) << 10 |
                 topBits(color.byte(2), 10) << 20 |
                 (bitonal ? topBits(color.alpha(), 2) : 3u) << 30;
  }
  start(RgbModel10(32), {.anyColor = true});
}

}  // namespace Orvi
