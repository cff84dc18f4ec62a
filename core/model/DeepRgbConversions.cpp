/*
 * Converts rows of 16-bit, half-float and float RGB to grey, to 8-bit RGB, to each other or to the
 * opposite channel order, and builds deep RGB from grey and bitonal rows. Constructors announce
 * the resulting model through start, and convertRow then has to write that layout. Floating-point
 * colours reach grey through a tone map that is looked up by the bits of a half, so floats are
 * narrowed first. Grey and bitonal sources use a table of finished pixels that the constructor
 * fills and the base class reads for each row.
 */
#include "core/model/DeepRgbConversions.h"

#include "core/model/ChannelExchange.h"
#include "core/model/ColorTable.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbModel16f.h"
#include "core/model/RgbModel16i.h"
#include "core/model/RgbModel32f.h"
#include "core/model/ToneMap.h"

namespace Orvi {

namespace {

using Attributes = DataModelAttributes;
using Floats = PixelRows::Samples<float>;

/// The table that grey and bitonal rows are looked up in. Grey is opaque, whatever its
/// alphas.
template <typename Pixel, typename Make>
void fill(std::array<Pixel, 256>& pixels, DataModel const& model, Make make) {
  ColorTable const colors(model);
  bool const gray = model.dataModelType() == Attributes::TypeRgbGray;
  // All 256 entries are filled for either kind of source, though bitonal rows read only the first
  // two.
  for (int i = 0; i < 256; ++i) {
    RgbColor const color = gray ? colors[i].withAlpha(255) : colors[i];
    pixels[i] = {make(color.byte(0)), make(color.byte(1)), make(color.byte(2)),
                 make(color.byte(3))};
  }
}

/// Halves as the grey of the colours that they are shown in.
void convertShown(ToneMap const& map, std::uint8_t const* in, std::uint8_t* out,
                  int width, Attributes::ChannelOrder order) {
  // Red is at 0 or 2, so blue is at 2 - red, and green stays at 1.
  PixelRows::withRedAt(order, [&](auto red) {
    PixelRows::convert<PixelRows::Samples<std::uint16_t>, std::uint8_t>(
        in, out, width, [&](auto const& pixel) {
          // The half's raw 16 bits are the index, so no arithmetic on halves is needed.
          auto const shown = [&](int index) { return map.sixteenths[pixel.at[index]]; };
          // Thousandths of sixteenths.
          return std::uint8_t(
              (shown(red) * 299 + shown(1) * 587 + shown(2 - red) * 114 + 8000) / 16000);
        });
  });
}

}  // namespace

Rgb16iToGray::Rgb16iToGray(RowProviderInterface* rows)
    : ConversionFilter(rows, RgbModel16i()) {
  start(RgbGrayModel());
}

void Rgb16iToGray::convertRow(std::uint8_t const* in, std::uint8_t* out,
                              int width) const {
  // The divisor 257 brings 16-bit samples down to bytes: 65535 / 257 = 255.
  PixelRows::weigh<std::uint64_t, std::uint8_t, 257>(
      in, out, width, input(0)->dataModel()->channelOrder());
}

Rgb16iToRgb8::Rgb16iToRgb8(RowProviderInterface* rows)
    : ConversionFilter(rows, RgbModel16i()) {
  start(RgbModel(RgbModelAttributes::Rgba, Attributes::OrderRgb));
}

void Rgb16iToRgb8::convertRow(std::uint8_t const* in, std::uint8_t* out,
                              int width) const {
  // 65535 levels in 255: the quotient is whole.
  PixelRows::convert<std::uint16_t, std::uint8_t>(
      in, out, 4 * width,
      [](std::uint16_t sample) { return std::uint8_t(sample / 257); });
  DataModel const& model = *input(0)->dataModel();
  // The samples were narrowed in the input's order, but the model given to start has red first.
  if (model.channelOrder() == Attributes::OrderBgr) PixelRows::exchangeBytes(out, width);
  // The fourth sample of a model without alpha has no meaning, yet the delivered model has alpha,
  // so it is overwritten with 255.
  if (!hasAlpha(model))
    PixelRows::change<std::uint32_t>(
        out, width, [](std::uint32_t pixel) { return pixel | 0xFF000000; });
}

Rgb16fToGray::Rgb16fToGray(RowProviderInterface* rows)
    : ConversionFilter(rows, RgbModel16f()), toneMap_(ToneMap::of({})) {
  start(RgbGrayModel());
}

void Rgb16fToGray::convertRow(std::uint8_t const* in, std::uint8_t* out,
                              int width) const {
  convertShown(*toneMap_, in, out, width, input(0)->dataModel()->channelOrder());
}

Rgb32fToGray::Rgb32fToGray(RowProviderInterface* rows)
    : ConversionFilter(rows, RgbModel32f()), toneMap_(ToneMap::of({})) {
  start(RgbGrayModel());
}

void Rgb32fToGray::convertRow(std::uint8_t const* in, std::uint8_t* out,
                              int width) const {
  // The halves lie on the stack, so a row of any width is done in portions. The input moves by
  // four floats per pixel and the output by one byte.
  constexpr int most = PixelRows::samplesAtATime / 4;
  half halves[4 * most];
  for (int x = 0; x < width; x += most) {
    int const count = std::min(most, width - x);
    floatToHalf(reinterpret_cast<float const*>(in) + 4 * x, halves, 4 * count);
    convertShown(*toneMap_, reinterpret_cast<std::uint8_t const*>(halves), out + x, count,
                 input(0)->dataModel()->channelOrder());
  }
}

Rgb16fToRgb32f::Rgb16fToRgb32f(RowProviderInterface* rows)
    : ConversionFilter(rows, RgbModel16f()) {
  // The result has alpha even if the input has none; convertRow then fills it with 1.
  start(RgbModel32f(RgbModelAttributes::Rgba, input(0)->dataModel()->channelOrder()));
}

void Rgb16fToRgb32f::convertRow(std::uint8_t const* in, std::uint8_t* out,
                                int width) const {
  halfToFloat(reinterpret_cast<half const*>(in), reinterpret_cast<float*>(out),
              4 * width);
  if (!hasAlpha(*input(0)->dataModel())) PixelRows::setAlpha(out, width, 1.0f);
}

Rgb32fToRgb16f::Rgb32fToRgb16f(RowProviderInterface* rows)
    : ConversionFilter(rows, RgbModel32f()) {
  DataModel const& model = *input(0)->dataModel();
  start(RgbModel16f(channelsOf(model), model.channelOrder()));
}

void Rgb32fToRgb16f::convertRow(std::uint8_t const* in, std::uint8_t* out,
                                int width) const {
  floatToHalf(reinterpret_cast<float const*>(in), reinterpret_cast<half*>(out),
              4 * width);
  // The delivered model has no alpha either in this case, but its pixels still take four samples,
  // and the fourth gets a defined value.
  if (!hasAlpha(*input(0)->dataModel()))
    PixelRows::setAlpha(out, width, PixelRows::halfOne);
}

// No expected model goes to the base, because two kinds are accepted; the branch below tells them
// apart.
SwabRgb16x::SwabRgb16x(RowProviderInterface* rows) : ConversionFilter(rows) {
  DataModel const& model = *input(0)->dataModel();
  Attributes::ChannelOrder const order = otherChannelOrder(model.channelOrder());
  if (model.dataModelType() == Attributes::TypeRgb16f)
    start(RgbModel16f(channelsOf(model), order), {.inPlace = true});
  else
    start(RgbModel16i(channelsOf(model), order), {.inPlace = true});
}

void SwabRgb16x::convertRow(std::uint8_t const*, std::uint8_t* out, int width) const {
  // The rows are changed in place, so `out` already holds the input. Only bits move, which is why
  // integers and halves can share the code.
  PixelRows::change<std::uint64_t>(out, width, [](std::uint64_t pixel) {
    // Keeps the second and fourth samples and exchanges the first and third: 0x4444333322221111
    // becomes 0x4444111122223333.
    return (pixel & 0xFFFF0000FFFF0000) | (pixel >> 32 & 0xFFFF) | (pixel & 0xFFFF) << 32;
  });
}

SwabRgb32f::SwabRgb32f(RowProviderInterface* rows) : ConversionFilter(rows) {
  DataModel const& model = *input(0)->dataModel();
  start(RgbModel32f(channelsOf(model), otherChannelOrder(model.channelOrder())),
        {.inPlace = true});
}

void SwabRgb32f::convertRow(std::uint8_t const*, std::uint8_t* out, int width) const {
  PixelRows::change<Floats>(out, width, [](Floats const& pixel) {
    return Floats{pixel.at[2], pixel.at[1], pixel.at[0], pixel.at[3]};
  });
}

ConvertToRgb16i::ConvertToRgb16i(RowProviderInterface* rows)
    : ConvertToTablePixels(rows) {
  // 257 spreads a byte over 16 bits without a gap at the top: 255 becomes 65535 and 128 becomes
  // 32896.
  fill(pixels_, *input(0)->dataModel(),
       [](std::uint8_t value) { return std::uint16_t(value * 257); });
  start(RgbModel16i(64), {.anyColor = true});
}

ConvertToRgb16f::ConvertToRgb16f(RowProviderInterface* rows)
    : ConvertToTablePixels(rows) {
  // The table holds the bits of the halves as 16-bit integers, with 255 stored as 1.0.
  fill(pixels_, *input(0)->dataModel(),
       [](std::uint8_t value) { return half(value / 255.0f).bits(); });
  start(RgbModel16f(64), {.anyColor = true});
}

ConvertToRgb32f::ConvertToRgb32f(RowProviderInterface* rows)
    : ConvertToTablePixels(rows) {
  // Bytes become 0 to 1, alpha included, so an opaque 255 is 1.0.
  fill(pixels_, *input(0)->dataModel(),
       [](std::uint8_t value) { return value / 255.0f; });
  start(RgbModel32f(), {.anyColor = true});
}

}  // namespace Orvi
