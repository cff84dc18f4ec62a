/*
 * Copies the colours of a model into a table of 256, then answers from the table alone: by index
 * from value to colour, by a search from colour to value. Later changes to the model don't reach a
 * table already made. The functions at the end tell whether a model's pixels have alpha, from the
 * used bits for RGB and from such a table for the rest.
 */
#include "core/model/ColorTable.h"

#include <algorithm>
#include <limits>

#include "core/model/BitonalModel.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbModel.h"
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
    // Unused places may be swapped along with the others, because black stays black.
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

// An empty table counts as opaque.
bool ColorTable::isOpaque() const {
  return std::ranges::all_of(used(), [](RgbColor color) { return color.alpha() == 255; });
}

std::uint8_t ColorTable::valueOf(RgbColor color) const {
  // Further away another colour is worse than a hidden one: where white is hidden and the
  // others are red and black, white paper would become red. Black text may.
  constexpr int nearEnough = 255 * 255;
  bool const isSeen = color.alpha() > 0;
  int nearest = std::numeric_limits<int>::max(), nearestAlike = nearest;
  std::size_t value = 0, valueAlike = 0;
  for (std::size_t i = 0; i < numUsed_; ++i) {
    int distance = 0;
    for (int channel = 0; channel < 3; ++channel) {
      int const difference = color.byte(channel) - colors_[i].byte(channel);
      distance += difference * difference;
    }
    // Only a strictly smaller distance replaces the last find, so the lowest of equal entries
    // wins. An empty table answers 0.
    if (distance < nearest) nearest = distance, value = i;
    if (distance < nearestAlike && (colors_[i].alpha() > 0) == isSeen)
      nearestAlike = distance, valueAlike = i;
  }
  // The limit is one channel's full difference, 65025. With only red visible, black is exactly
  // that far away and becomes red; white is 130050 away and takes a hidden white instead. A hidden
  // colour accepts any hidden entry, however far.
  bool const isLike = isSeen ? nearestAlike <= std::max(nearest, nearEnough)
                             : nearestAlike < std::numeric_limits<int>::max();
  return static_cast<std::uint8_t>(isLike ? valueAlike : value);
}

bool hasAlpha(DataModel const& model) {
  // A 64-bit pixel with 48 bits in use, for example, has no alpha.
  return RgbModel::isRgb(model.dataModelType()) &&
         model.bitsUsedPerPixel() == DataModel::bitsPerPixel(model.bitsPerPixel());
}

// RGB without alpha reaches the table too, which is then empty and so opaque.
bool isTransparent(DataModel const& model) {
  return hasAlpha(model) ? model.dataModelType() != DataModelAttributes::TypeRgb5b
                         : !ColorTable(model).isOpaque();
}

}  // namespace Orvi
