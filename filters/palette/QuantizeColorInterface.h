#pragma once

#include "core/model/RgbColor.h"

namespace OrviFilters {

/// Has chosen a palette for an image, and tells the index of each of its colours.
class QuantizeColorInterface {
 public:
  virtual ~QuantizeColorInterface() = default;
  virtual unsigned char quantizeColor(Orvi::RgbColor color) const = 0;
};

}  // namespace OrviFilters
