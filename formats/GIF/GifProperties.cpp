/*
 * Builds the transparency property of a GIF frame: all 256 alphas start at 255 and the one of the
 * transparent index becomes 0, so index 5 leaves only alphas[5] at 0.
 */
#include "formats/GIF/GifProperties.h"

#include <array>

#include "formats/GIF/GifFormatCodec.h"

GifTransparency::GifTransparency(std::uint8_t transparentIndex)
    : CodecProperty({.nameText = GifFormatCodec::TransparencyText,
                     .descriptionText = GifFormatCodec::TransparencyDescriptionText,
                     .usage = CorrelationUsage,
                     .isContextSensitive = true},
                    PaletteAlphas) {
  std::array<std::uint8_t, 256> alphas;
  alphas.fill(255);
  alphas[transparentIndex] = 0;
  setPaletteAlphas(alphas.data());
}
