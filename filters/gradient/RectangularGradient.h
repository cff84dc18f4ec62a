#pragma once

#include "core/base/Offset.h"
#include "filters/gradient/Gradient.h"

namespace OrviFilters {

/// Shades from the middle of a rectangle to its sides, which have the last colour, as all
/// pixels outside do.
class RectangularGradient : public Gradient {
 public:
  RectangularGradient(Orvi::Size const& size, Orvi::DataModel const* model,
                      Orvi::Offset const& center, Orvi::Offset const& corner,
                      EColorSpace space, int count, Orvi::RgbColor const* colors);

  void getNextRow(Orvi::DataBuffer& row) override;

 private:
  Orvi::Offset center_;
  double halfWidth_;
  double halfHeight_;
};

}  // namespace OrviFilters
