#pragma once

#include <array>
#include <cstdint>

#include "core/base/Point2d.h"
#include "core/base/Vector2d.h"
#include "filters/clip/SpanShape.h"

namespace OrviFilters {

/// The part of a ring that lies within a sweep of directions. It intersects the shapes
/// before it.
class WideArcClip : public SpanShape {
 public:
  /// `radius` points to where the inner rim starts, and the outer lies `width` further
  /// out. `sweep` is in radians, counter-clockwise as the image is seen. There are no
  /// spans with an inner radius below 1 or above the outer, or with a negative sweep.
  WideArcClip(Orvi::Point2d const& center, Orvi::Vector2d const& radius,
              double const& sweep, double const& width);

  WideArcClip* clone() const override;
  Mode mode() override;

 private:
  /// The direction of a ray from the centre, with y pointing up.
  struct sEdge {
    double x = 0, y = 0;
  };

  void findSpans(int row) override;
  Orvi::BoundingBox boundsOfSector() const;
  bool isFull() const;
  bool sweeps(double direction) const;
  /// The columns in the sweep of a row so far above the centre, from left to right.
  std::array<Run, 2> sweptColumns(std::int64_t height) const;

  Orvi::Offset center_;
  int inner_ = 0;
  int outer_ = 0;
  double startAngle_;
  double sweep_;
  sEdge start_;
  sEdge end_;
};

}  // namespace OrviFilters
