#pragma once

#include <cstdint>
#include <vector>

#include "filters/common/ColorList.h"
#include "filters/palette/ColorCell.h"
#include "filters/palette/NearestColorProviderInterface.h"

namespace OrviFilters {

/// Answers from a table of 5 bits a channel: the entry nearest to the middle of the
/// colour's cell.
class InverseColormap : public NearestColorProviderInterface {
 public:
  /// Copies up to 256 colours.
  InverseColormap(Orvi::RgbColor const* colors, int count);

  unsigned char nearestColor(Orvi::RgbColor color) const override;
  unsigned char indexClosestTo(unsigned char index) const override;

  Orvi::RgbColor const* getColors() const;
  int getNumColors() const;

 private:
  ColorList palette_;
  std::vector<std::uint8_t> indexOfCell_;
};

}  // namespace OrviFilters
