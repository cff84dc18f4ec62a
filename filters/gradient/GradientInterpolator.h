#pragma once

#include <cstdint>

namespace OrviFilters {

/// Maps each position of a gradient before it is used; this one leaves it.
class GradientInterpolator {
 public:
  enum EColorBand : std::int32_t { Gray, Red, Green, Blue, Hue, Saturation, Value };

  virtual ~GradientInterpolator() = default;
  virtual double interpolate(EColorBand, double const& position) { return position; }
};

}  // namespace OrviFilters
