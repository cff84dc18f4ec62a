/*
 * Fills a fixed array of 256 colours from a plain array or a palette model, searches it, and
 * rewrites palettes. withChangedPalette clones the model, lets the callback edit the entries in
 * place and stores them again, so their number stays the same.
 */
#include "filters/common/ColorList.h"

#include <algorithm>
#include <limits>

namespace OrviFilters {

using namespace Orvi;

ColorList::ColorList(RgbColor const* colors, int count) : ColorList() {
  // A null pointer or a negative count gives an empty list, and copy_n then reads nothing.
  size_ = colors ? std::clamp(count, 0, capacity) : 0;
  std::copy_n(colors, size_, colors_.begin());
}

ColorList::ColorList(DataModel const& model) : ColorList() {
  if (auto const* const palette = dynamic_cast<RgbPaletteModel const*>(&model)) {
    size_ = palette->numEntries();
    palette->getEntries(0, size_, data());
  }
}

unsigned char ColorList::nearestTo(RgbColor color, int leftOut) const {
  int nearest = 0;
  int least = std::numeric_limits<int>::max();
  for (int i = 0; i < size_ && least > 0; ++i) {
    int distance = 0;
    for (int channel = 0; channel < 3; ++channel) {
      int const difference = colors_[i].byte(channel) - color.byte(channel);
      distance += difference * difference;
    }
    // The strict comparison keeps the first of equals. (10, 0, 0) and (13, 4, 0) are 9 + 16 = 25
    // apart.
    if (distance < least && i != leftOut) {
      least = distance;
      nearest = i;
    }
  }
  return static_cast<unsigned char>(nearest);
}

std::unique_ptr<DataModel> withChangedPalette(
    DataModel const& model, std::function<void(RgbColor*, int)> const& change) {
  std::unique_ptr<DataModel> copy(model.clone());
  if (auto* const palette = dynamic_cast<RgbPaletteModel*>(copy.get())) {
    ColorList entries(*palette);
    change(entries.data(), entries.size());
    palette->setEntries(0, entries.size(), entries.data());
  }
  return copy;
}

}  // namespace OrviFilters
