/*
 * Gives each pixel the palette entry nearest to its colour plus the error that has reached it, and
 * passes on what that entry misses, with one Diffuse for each channel. convertRow dithers the
 * spans of a row and then finishes the row on all three. They have to stay in step, because
 * ditherRow takes the direction from the first alone.
 */
#include "filters/dither/DiffuseRgbToPalette.h"

#include <cmath>

#include "filters/common/ByteTable.h"
#include "filters/palette/InverseColormap.h"

namespace OrviFilters {

using namespace Orvi;

DiffuseRgbToPalette::DiffuseRgbToPalette(RowProviderInterface* input,
                                         RgbColor const* colors, int count,
                                         NearestColorProviderInterface const* colorMap)
    : PalettingFilter(input, colors, count), colorMap_(colorMap) {
  if (!colorMap) {
    ownColorMap_ = std::make_unique<InverseColormap>(colors, count);
    colorMap_ = ownColorMap_.get();
  }
  start(palette_.asModel());
  errors_.fill(Diffuse(width()));
}

void DiffuseRgbToPalette::setPaletteKeyColor(int key, int replacement) {
  setKey(key, replacement);
  if (!outputModel().isTransparent(key)) showKeyInModel();
}

// A single colour has no neighbours to share an error with, so it simply gets the nearest entry.
void DiffuseRgbToPalette::convertColor(ImagePixel& color) const {
  ImageFilter::convertColor(color);
  if (color.pixelType == DataModel::PixelRgb || color.pixelType == DataModel::PixelBgr)
    color =
        pixelOf(DataModel::PixelPalette, colorMap_->nearestColor(color.as<RgbColor>()));
}

void DiffuseRgbToPalette::convertRow(DataBuffer& in, std::uint8_t* out) {
  convertSpans(out,
               [&](int start, int count) { ditherRow(colorsOf(in), out, start, count); });
  for (Diffuse& errors : errors_) errors.finishRow();
}

void DiffuseRgbToPalette::ditherRow(RgbColor const* in, std::uint8_t* out, int start,
                                    int count) {
  int const direction = errors_[0].direction();
  // A run of 5 from column 10 goes from 10 to 14, or from 14 down to 10 when the direction is -1.
  for (int x = errors_[0].firstOf(start, count); count > 0; --count, x += direction)
    out[x] = ditherPixel(x, in[x]);
}

std::uint8_t DiffuseRgbToPalette::ditherPixel(int x, RgbColor color) {
  // A keyed pixel shows no colour and adds no error of its own. What has reached it moves on in
  // whole levels: 3.7 goes on as 3, and -3.7 as -3.
  if (isKeyed(color)) {
    for (int i = 0; i < 3; ++i)
      errors_[i].distributeError(x, color.byte(i), std::trunc(errors_[i].errorAt(x)));
    return keyIndex();
  }
  int wanted[3];
  for (int i = 0; i < 3; ++i)
    wanted[i] = Diffuse::wanted(color.byte(i), errors_[i].errorAt(x));
  // Only the lookup takes a negative level as 0. The error is still measured from the level
  // itself, so -20 shown as 0 passes on -20.
  auto const byteOf = [&](int i) { return std::uint8_t(std::max(wanted[i], 0)); };
  std::uint8_t const index =
      avoidingKey(colorMap_->nearestColor({byteOf(0), byteOf(1), byteOf(2), 0}));
  // Read after avoidingKey, so that the error fits the colour that is really shown when the key
  // was replaced.
  RgbColor const shown = palette_[index];
  for (int i = 0; i < 3; ++i)
    errors_[i].distributeError(x, color.byte(i), wanted[i] - shown.byte(i));
  return index;
}

}  // namespace OrviFilters
