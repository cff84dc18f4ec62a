/*
 * Turns rows into their negative by flipping bits in place, or by 1 - v for half and float
 * samples. The constructor settles what belongs to the model, inverted palette entries and moved
 * alphas, before it starts the filter. makeRow then changes only the pixels, with a mask or sample
 * type chosen by the model. Single colours go through invertColor, which needs no filter.
 */
#include "filters/tables/Invert.h"

#include <limits>

#include "core/model/BitonalModel.h"
#include "core/model/PixelRows.h"
#include "filters/common/ColorList.h"

namespace InternalFilters {

using namespace Orvi;
using namespace OrviFilters;

namespace {

constexpr std::uint32_t colorBytes = 0x00FFFFFF;

// Bits that are 0 in `bits` pass unchanged, which is how alpha and unused bits survive.
template <typename Word>
void flip(std::uint8_t* row, int count, Word bits) {
  PixelRows::change<Word>(row, count, [bits](Word word) { return Word(word ^ bits); });
}

/// A signed sample has its sign in all bits above those used.
template <typename Word>
void flipGray(std::uint8_t* row, int width, DataModel const& model) {
  constexpr int digits = std::numeric_limits<Word>::digits;
  int const used =
      DataModel::isSigned(model.dataType()) ? digits : model.bitsUsedPerPixel();
  // With 12 of 16 bits used the mask is 0xFFFF >> 4 = 0x0FFF, so 0 becomes 4095. Signed samples
  // flip all bits, which makes 0 into -1. The clamp keeps the shift below the width of the word.
  flip(row, width,
       Word(std::numeric_limits<Word>::max() >> (digits - std::clamp(used, 1, digits))));
}

/// Of four samples a pixel the last is alpha.
template <typename Sample, int samples>
void subtractFromOne(std::uint8_t* row, int width) {
  auto* pixel = reinterpret_cast<Sample*>(row);
  for (int x = 0; x < width; ++x, pixel += samples)
    for (int i = 0; i < std::min(samples, 3); ++i)
      pixel[i] = Sample(1.0f - float(pixel[i]));
}

/// What a value looked like is now another value's. Its alpha goes with it.
void exchangeAlphas(DataModel const& from, std::unique_ptr<DataModel>& to) {
  // Only models derived from the grey one keep an alpha for each value; others leave here with
  // `to` as it was.
  auto const* const grays = dynamic_cast<RgbGrayModel const*>(&from);
  if (!grays) return;
  int last = 255;
  if (auto const* const bits = dynamic_cast<BitonalModel const*>(&from)) {
    last = 1;
    // The rows of a bitonal image have their bits flipped, so the entries must keep their colours
    // or the two changes would cancel out. Only the alphas trade places: a pixel 0 with alpha 40
    // becomes 1, and entry 1 now has alpha 40.
    RgbColor colors[2];
    bits->getEntries(bits->numEntries(), colors);
    RgbColor const entries[] = {colors[0].withAlpha(colors[1].alpha()),
                                colors[1].withAlpha(colors[0].alpha())};
    to = std::make_unique<BitonalModel>(bits->numEntries(), entries);
  }
  // In 8-bit grey the alpha of 10 moves to 245, the value that 10 turns into.
  for (int i = 0; i <= last; ++i)
    static_cast<RgbGrayModel&>(*to).setAlpha(static_cast<std::uint8_t>(last - i),
                                             grays->alpha(static_cast<std::uint8_t>(i)));
}

}  // namespace

Invert::Invert(RowProviderInterface* input) {
  connectInput(input);
  auto model = withChangedPalette(inputModel(), [](RgbColor* entries, int count) {
    for (int i = 0; i < count; ++i) entries[i] = entries[i] ^ colorBytes;
  });
  exchangeAlphas(inputModel(), model);
  start(*model);
}

void Invert::convertColor(ImagePixel& color) const {
  ImageFilter::convertColor(color);
  invertColor(color);
}

void Invert::invertColor(ImagePixel& color) {
  // The mask covers the three colour bytes alike, so the order of red and blue doesn't matter.
  if (color.pixelType == DataModel::PixelRgb || color.pixelType == DataModel::PixelBgr)
    color.set(color.as<std::uint32_t>() ^ colorBytes);
  else if (color.pixelType == DataModel::PixelGray)
    color.value[0] ^= 0xFF;
  else if (color.pixelType == DataModel::PixelBitonal)
    color.value[0] = !color.value[0];
}

void Invert::makeRow(DataBuffer& buffer) {
  input(0)->getNextRow(buffer);
  std::uint8_t* const row = buffer.dataPtr();
  DataModel const& model = *dataModel();
  switch (model.dataModelType()) {
    // The constructor has inverted the entries, so the indices must stay.
    case DataModel::TypeRgbPalette:
      return;
    case DataModel::TypeRgb:
      return flip(row, width(), colorBytes);
    case DataModel::TypeRgb5b:
      // Fields of 5, 6 and 5 bits fill the word; otherwise bit 15 belongs to no colour and stays.
      return flip<std::uint16_t>(
          row, width(), model.bitFields() == DataModel::Fields565 ? 0xFFFF : 0x7FFF);
    case DataModel::TypeRgb10:
      return flip<std::uint32_t>(row, width(), 0x3FFFFFFF);
    case DataModel::TypeRgb16i:
      return flip<std::uint64_t>(row, width(), 0x0000FFFFFFFFFFFF);
    case DataModel::TypeRgb16f:
      return subtractFromOne<Imath::half, 4>(row, width());
    case DataModel::TypeRgb32f:
      return subtractFromOne<float, 4>(row, width());
    case DataModel::TypeRgbGray16i:
      return flipGray<std::uint16_t>(row, width(), model);
    case DataModel::TypeRgbGray32i:
      return flipGray<std::uint32_t>(row, width(), model);
    case DataModel::TypeRgbGray16f:
      return subtractFromOne<Imath::half, 1>(row, width());
    case DataModel::TypeRgbGray32f:
      return subtractFromOne<float, 1>(row, width());
    default:
      // Whole words are flipped whatever the pixel size, so a grey row of 10 pixels padded to 12
      // bytes changes as 3 words, padding included.
      return flip<std::uint32_t>(row, bytesPerRow() / 4, 0xFFFFFFFF);
  }
}

}  // namespace InternalFilters
