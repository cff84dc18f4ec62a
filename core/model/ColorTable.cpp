#include "core/model/ColorTable.h"

#include <algorithm>

#include "core/model/BitonalModel.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbPaletteModel.h"

namespace Orvi {

ColorTable::ColorTable(DataModel const& model) : numUsed_(0) {
  colors_.fill(RgbColor(0, 0, 0));
  // Bitonal models are grey models too.
  if (auto const* const bitonal = dynamic_cast<BitonalModel const*>(&model)) {
    numUsed_ = 2;
    for (int bit : {0, 1}) colors_[bit] = bitonal->colorOfBit(bit);
  } else if (auto const* const palette = dynamic_cast<RgbPaletteModel const*>(&model)) {
    numUsed_ = std::size_t(palette->numEntries());
    palette->getEntries(0, palette->numEntries(), colors_.data());
    if (palette->channelOrder() == DataModelAttributes::OrderBgr)
      for (RgbColor& color : colors_) color = color.swapped();
  } else if (auto const* const gray = dynamic_cast<RgbGrayModel const*>(&model)) {
    numUsed_ = 256;
    for (int i = 0; i < 256; ++i) {
      auto const value = static_cast<unsigned char>(i);
      colors_[i] = RgbColor(value, value, value, gray->alpha(value));
    }
  }
}

bool ColorTable::isOpaque() const {
  return std::ranges::all_of(used(), [](RgbColor color) { return color.alpha() == 255; });
}

}  // namespace Orvi
