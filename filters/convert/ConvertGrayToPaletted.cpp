/*
 * Turns grey into palette indices through a table of 256 entries built in the constructor. Rows
 * and single pixels share that table, and setKeyColor edits it, so a change holds for both from
 * then on.
 */
#include "filters/convert/ConvertGrayToPaletted.h"

#include "core/model/RgbGrayModel.h"
#include "filters/common/ColorList.h"
#include "filters/convert/MapSpans.h"

namespace OrviFilters {

using namespace Orvi;

namespace {

// Needs a count of at least 2, since the step divides by count - 1. From 0 to 255 in 4 entries the
// step is 85.
ColorList rampBetween(RgbColor first, RgbColor last, int count) {
  ColorList ramp;
  for (int i = 0; i < count; ++i) {
    auto const valueOf = [&](int channel) {
      double const step = double(last.byte(channel) - first.byte(channel)) / (count - 1);
      return toByte(first.byte(channel) + step * i + 0.5);
    };
    ramp.append({valueOf(0), valueOf(1), valueOf(2)});
  }
  return ramp;
}

}  // namespace

ConvertGrayToPaletted::ConvertGrayToPaletted(RowProviderInterface* input,
                                             unsigned char low, unsigned char high,
                                             RgbColor const& color1,
                                             RgbColor const& color2, int numColors)
    : low_(low), high_(high) {
  connectOrThrow(input, RgbGrayModel());
  numColors = std::clamp(numColors, 2, ColorList::capacity);
  indexOfGray_ = tableOf([&](int gray) -> double {
    if (gray < low) return 0;
    if (gray > high) return numColors - 1;
    // The + 1 keeps the result below numColors: with low 0, high 255 and 4 colours, grey 64 gives
    // 1 and grey 255 gives 3.98.
    return (gray - low) * (double(numColors) / (high - low + 1));
  });
  start(rampBetween(color2, color1, numColors).asModel());
}

void ConvertGrayToPaletted::setKeyColor(int key, int replacement) {
  key_ = std::uint8_t(key);
  std::fill_n(indexOfGray_.begin(), low_, key_);
  // Starts at low_, so the greys just set to the key are not replaced.
  for (int gray = low_; gray <= high_; ++gray)
    if (indexOfGray_[gray] == key) indexOfGray_[gray] = std::uint8_t(replacement);
}

void ConvertGrayToPaletted::convertColor(ImagePixel& color) const {
  ImageFilter::convertColor(color);
  convert(color);
}

void ConvertGrayToPaletted::convert(ImagePixel& color) const {
  color.value[0] = indexOfGray_[color.value[0]];
  color.pixelType = DataModel::PixelPalette;
}

void ConvertGrayToPaletted::makeRow(DataBuffer& row) {
  // Grey and index both take one byte, so the row is mapped in place.
  input(0)->getNextRow(row);
  mapSpans(*input(0), row.dataPtr(), indexOfGray_, key_);
}

}  // namespace OrviFilters
