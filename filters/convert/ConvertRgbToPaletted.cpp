/*
 * Asks a quantizer for the index of each RGB pixel inside the spans; the base class fills the rest
 * with the key. Single colours go the same way, but without the key.
 */
#include "filters/convert/ConvertRgbToPaletted.h"

#include "filters/common/ByteTable.h"

namespace OrviFilters {

using namespace Orvi;

ConvertRgbToPaletted::ConvertRgbToPaletted(RowProviderInterface* input,
                                           RgbColor const* colors, int count,
                                           QuantizeColorInterface const* quantizer)
    : PalettingFilter(input, colors, count), quantizer_(quantizer) {
  // Without a quantizer the filter never starts and has no rows, so convertRow can use the pointer
  // unchecked.
  if (quantizer)
    start(palette_.asModel());
  else
    refuse(palette_.asModel());
}

void ConvertRgbToPaletted::setPaletteKeyColor(int key, int replacement) {
  setKey(key, replacement);
  showKeyInModel();
}

void ConvertRgbToPaletted::convertColor(ImagePixel& color) const {
  ImageFilter::convertColor(color);
  convert(color);
}

void ConvertRgbToPaletted::convert(ImagePixel& color) const {
  if (quantizer_)
    color =
        pixelOf(DataModel::PixelPalette, quantizer_->quantizeColor(color.as<RgbColor>()));
}

void ConvertRgbToPaletted::convertRow(DataBuffer& row, std::uint8_t* out) {
  RgbColor const* const in = colorsOf(row);
  convertSpans(out, [&](int start, int count) {
    for (int x = start; x < start + count; ++x)
      out[x] =
          isKeyed(in[x]) ? keyIndex() : avoidingKey(quantizer_->quantizeColor(in[x]));
  });
}

}  // namespace OrviFilters
