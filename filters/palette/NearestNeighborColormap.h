#pragma once

#include "filters/common/ColorList.h"
#include "filters/palette/NearestColorProviderInterface.h"

namespace OrviFilters {

/// Searches the whole palette for each colour: exact, and slow.
class NearestNeighborColormap : public NearestColorProviderInterface {
 public:
  /// Copies up to 256 colours.
  NearestNeighborColormap(Orvi::RgbColor const* colors, int count);

  unsigned char nearestColor(Orvi::RgbColor color) const override;
  unsigned char indexClosestTo(unsigned char index) const override;

 private:
  ColorList palette_;
};

}  // namespace OrviFilters
