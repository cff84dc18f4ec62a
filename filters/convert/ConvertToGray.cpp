/*
 * Weighs the three channels of each colour into one grey byte. Palette rows need one table lookup
 * per pixel, luminance rows add three precomputed shares, and rows with custom weights are
 * multiplied out. convert() uses the same weights for single pixels, but chooses by the pixel's
 * own type rather than the input's model.
 */
#include "filters/convert/ConvertToGray.h"

#include "core/model/PixelRows.h"
#include "core/model/RgbGrayModel.h"
#include "filters/common/ColorList.h"

namespace OrviFilters {

using namespace Orvi;

namespace {

constexpr std::array<double, 3> luminance = {0.299, 0.587, 0.114};

constexpr std::array<float, 256> sharesOf(double weight) {
  std::array<float, 256> shares{};
  for (int value = 0; value < 256; ++value) shares[value] = float(value * weight);
  return shares;
}

bool isRgbOrPaletted(DataModel const& model) {
  return model.dataModelType() == DataModel::TypeRgb ||
         model.dataModelType() == DataModel::TypeRgbPalette;
}

}  // namespace

// constinit has the tables computed at compile time, so static initialisers elsewhere can already
// read them.
constinit std::array<float, 256> const ConvertToGray::mcaRedTable =
    sharesOf(luminance[0]);
constinit std::array<float, 256> const ConvertToGray::mcaGreenTable =
    sharesOf(luminance[1]);
constinit std::array<float, 256> const ConvertToGray::mcaBlueTable =
    sharesOf(luminance[2]);

ConvertToGray::ConvertToGray(RowProviderInterface* input)
    : weights_(luminance), custom_(false) {
  // Tried first so that a palette is kept as it is; an input refused here is still the caller's
  // and can be connected as RGB.
  if (!connectIf(input, isRgbOrPaletted)) connectOrThrow(input, RgbModel());
  // The list is empty for RGB input, and the table then stays the identity.
  if (ColorList const palette(inputModel()); palette.size() > 0)
    grayOfIndex_ = tableOf([&](int index) { return weigh(palette.data()[index]); });
  start(RgbGrayModel());
}

ConvertToGray::ConvertToGray(RowProviderInterface* input, double const& redWeight,
                             double const& greenWeight, double const& blueWeight)
    : weights_{redWeight, greenWeight, blueWeight}, custom_(true) {
  connectOrThrow(input, RgbModel());
  start(RgbGrayModel());
}

void ConvertToGray::convertColor(ImagePixel& color) const {
  ImageFilter::convertColor(color);
  convert(color);
}

void ConvertToGray::convert(ImagePixel& color) const {
  // A pixel that is neither palette nor RGB keeps its first value.
  std::uint8_t gray = color.value[0];
  if (color.pixelType == DataModel::PixelPalette) gray = grayOfIndex_[gray];
  if (color.pixelType == DataModel::PixelRgb) gray = weigh(color.as<RgbColor>());
  color = pixelOf(DataModel::PixelGray, gray);
}

void ConvertToGray::convertRow(DataBuffer& in, std::uint8_t* out) {
  if (inputModel().dataModelType() == DataModel::TypeRgbPalette)
    PixelRows::convert<std::uint8_t, std::uint8_t>(
        in.dataPtr(), out, width(),
        [&](std::uint8_t index) { return grayOfIndex_[index]; });
  else if (custom_)
    PixelRows::convert<RgbColor, std::uint8_t>(
        in.dataPtr(), out, width(), [&](RgbColor color) { return weigh(color); });
  else
    PixelRows::convert<RgbColor, std::uint8_t>(
        in.dataPtr(), out, width(), [](RgbColor color) {
          float const gray = mcaRedTable[color.byte(0)] + mcaGreenTable[color.byte(1)] +
                             mcaBlueTable[color.byte(2)];
          // The cast cuts off, so 0.5 is added to round: (10, 200, 30) gives 2.99 + 117.4 + 3.42 =
          // 123.81, then 124.31, and so 124. The weights add up to 1, so white stays at 255.
          return std::uint8_t(gray + 0.5);
        });
}

std::uint8_t ConvertToGray::weigh(RgbColor color) const {
  return toByte(weights_[0] * color.byte(0) + weights_[1] * color.byte(1) +
                weights_[2] * color.byte(2) + 0.5);
}

}  // namespace OrviFilters
