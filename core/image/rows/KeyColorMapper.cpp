/*
 * Passes rows through and folds their transparent pixels into a single key value. The constructor
 * looks at the input's model once and decides whether there is anything to do, which active_
 * records; models with a table then get a remap of 256 entries, 32-bit colours a fixed key and a
 * replacement for opaque pixels of the same colour. getNextRow applies this to pixels and
 * convertColor to single colours, while getKeyColor gives the value to compare with.
 */
#include "core/image/rows/KeyColorMapper.h"

#include <algorithm>
#include <cstring>

#include "core/model/ColorTable.h"

namespace Orvi {

namespace {

// Red, green, blue and alpha as one number: an alpha of 0, and a colour that is rare.
constexpr std::uint32_t rgbKey = 0x00000100;
constexpr std::uint32_t opaque = 0xFF000000;
constexpr std::uint32_t nearKey = 0xFF000000;

bool hasTable(DataModel const& model) {
  return model.dataModelType() == DataModelAttributes::TypeRgbGray ||
         model.dataModelType() == DataModelAttributes::TypeRgbPalette;
}

}  // namespace

KeyColorMapper::KeyColorMapper(RowProviderInterface* input)
    : key_(input->dataModel()->pixelType()),
      replacement_(key_),
      modelType_(input->dataModel()->dataModelType()) {
  connectInput(input);
  init(input->size());
  width_ = size().width;
  rows_ = size().height;
  if (hasTable(*dataModel())) {
    ColorTable const colors(*dataModel());
    for (int value = 0; value < 256; ++value) {
      remap_[value] = static_cast<std::uint8_t>(value);
      if (colors[value].isHalfVisible()) continue;
      // The first hidden entry becomes the key and later ones map to it: with 3 and 7 hidden, key_
      // is 3 and remap_[7] is 3. Visible entries keep their value, so none can turn into the key.
      if (!active_) key_.value[0] = static_cast<std::uint8_t>(value);
      active_ = true;
      remap_[value] = key_.value[0];
    }
  } else if (modelType_ == DataModelAttributes::TypeRgb) {
    active_ = dataModel()->bitsUsedPerPixel() == 32;
    key_.set(rgbKey);
    replacement_.set(nearKey);
  }
}

void KeyColorMapper::getNextRow(DataBuffer& row) {
  input(0)->getNextRow(row);
  ++delivered_;
  if (!active_) return;
  std::uint8_t* const pixels = row.dataPtr();
  if (modelType_ != DataModelAttributes::TypeRgb) {
    for (int i = 0; i < width_; ++i) pixels[i] = remap_[pixels[i]];
    return;
  }
  for (int i = 0; i < width_; ++i) {
    std::uint32_t pixel;
    std::memcpy(&pixel, pixels + 4 * std::ptrdiff_t{i}, 4);
    // An alpha of 0 decides alone, whatever the colour. Other pixels become fully opaque, and the
    // one that then has the key's colour moves aside: 0x80000100 becomes 0xFF000100 and ends as
    // 0xFF000000.
    if ((pixel & opaque) == 0)
      pixel = rgbKey;
    else if ((pixel |= opaque) == (rgbKey | opaque))
      pixel = nearKey;
    std::memcpy(pixels + 4 * std::ptrdiff_t{i}, &pixel, 4);
  }
}

int KeyColorMapper::rowsRemaining() { return rows_ - delivered_; }

void KeyColorMapper::convertColor(ImagePixel& color) const {
  ImageFilter::convertColor(color);
  if (!active_) return;
  if (modelType_ != DataModelAttributes::TypeRgb) {
    if (color.pixelType != DataModelAttributes::PixelBitonal)
      color.value[0] = remap_[color.value[0]];
  } else if (color.pixelType == DataModelAttributes::PixelRgb) {
    auto const pixel = color.as<std::uint32_t>();
    if ((pixel & opaque) == 0)
      color = key_;
    else if (pixel == (rgbKey | opaque))
      color = replacement_;
  }
}

ImagePixel KeyColorMapper::getKeyColor() const { return key_; }

bool KeyColorMapper::hasAlpha(DataModel const* model) {
  if (model->dataModelType() == DataModelAttributes::TypeRgb)
    return model->bitsUsedPerPixel() == 32;
  return hasTable(*model) &&
         std::ranges::any_of(ColorTable(*model).all(),
                             [](RgbColor color) { return !color.isHalfVisible(); });
}

}  // namespace Orvi
