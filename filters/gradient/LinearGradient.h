#pragma once

#include "core/base/Offset.h"
#include "core/base/Point2d.h"
#include "filters/gradient/Gradient.h"

namespace OrviFilters {

/// Shades along the line from `start` to `end`; before and behind it the colours stay.
/// Not valid when the two are the same.
class LinearGradient : public Gradient {
 public:
  LinearGradient(Orvi::Size const& size, Orvi::DataModel const* model,
                 Orvi::Offset const& start, Orvi::Offset const& end, EColorSpace space,
                 int count, Orvi::RgbColor const* colors);

  void getNextRow(Orvi::DataBuffer& row) override;

 private:
  double positionOf(int x, int y) const;
  /// Of the perpendicular from a pixel to the line.
  Orvi::Point2d footOf(double x, double y) const;

  Orvi::Point2d start_;
  Orvi::Point2d end_;
  double length_;
  double slope_ = 0;
  double intercept_ = 0;
  std::vector<std::uint8_t> everyRow_;  // of a level line, once it is made
};

}  // namespace OrviFilters
