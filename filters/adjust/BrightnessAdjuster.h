#pragma once

#include <array>
#include <cstdint>

#include "filters/adjust/TableAdjuster.h"

namespace OrviFilters {

/// Adds to each channel its own offset and that of all. Grey takes only the latter.
class BrightnessAdjuster : public TableAdjuster<ColorAdjustInterface> {
 public:
  enum Channel : std::int32_t { Red, Green, Blue, All };

  void setBrightness(Channel channel, int offset);
  int brightness(Channel channel) const;

  bool hasAdjustment() const override;
  BrightnessAdjuster* clone() const override;

 private:
  std::array<int, 4> offsets_{};
};

}  // namespace OrviFilters
