#pragma once

#include <vector>

#include "core/base/Point2d.h"
#include "filters/adjust/TonalAdjuster.h"

namespace InternalFilters {

/// Straight lines through points. Without points it changes nothing, whatever the levels.
class LinearAdjuster : public TonalAdjuster {
 public:
  /// Takes the first 32, in rising x; x is the input and y the output, from 0 to 255.
  /// Before the first point the slope is 0.5, after the last 0.
  void setPoints(int count, Orvi::Point2d const* points);

  bool hasAdjustment() const override;
  LinearAdjuster* clone() const override;

 private:
  OrviFilters::ByteTable makeTable() const override;

  std::vector<Orvi::Point2d> points_;
};

}  // namespace InternalFilters
