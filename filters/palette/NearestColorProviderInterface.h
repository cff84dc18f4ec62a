#pragma once

#include "core/model/RgbColor.h"

namespace OrviFilters {

/// Finds colours in a palette, by their distance in red, green and blue.
class NearestColorProviderInterface {
 public:
  virtual ~NearestColorProviderInterface() = default;
  virtual unsigned char nearestColor(Orvi::RgbColor color) const = 0;
  /// The other entry that is nearest to this one.
  virtual unsigned char indexClosestTo(unsigned char index) const = 0;
};

}  // namespace OrviFilters
