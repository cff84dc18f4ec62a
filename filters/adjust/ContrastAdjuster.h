#pragma once

#include <array>
#include <cstdint>

#include "filters/adjust/TableAdjuster.h"

namespace OrviFilters {

/// Turns the line from black to white about its middle: flat at -100, upright at 100.
/// While the contrast of all channels is not 0, those of the single ones don't count.
class ContrastAdjuster : public TableAdjuster<ColorAdjustInterface> {
 public:
  enum Channel : std::int32_t { Red, Green, Blue, All };

  void setContrast(Channel channel, double const& contrast);
  double contrast(Channel channel) const;

  bool hasAdjustment() const override;
  ContrastAdjuster* clone() const override;

 private:
  std::array<double, 4> contrasts_{};
};

}  // namespace OrviFilters
