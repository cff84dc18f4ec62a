#pragma once

#include <vector>

#include "core/base/Point2d.h"
#include "core/base/Vector2d.h"
#include "filters/geometry/LineSegment2d.h"

namespace InternalFilters {

/// The convex hull of points, and the smallest rectangle around it. Points that are not
/// finite take no part.
class ConvexHull {
 public:
  ConvexHull();
  ConvexHull(int count, Orvi::Point2d const* points);

  /// The hull has to be calculated anew.
  void appendPoints(int count, Orvi::Point2d const* points);
  /// The corners of a parallelogram.
  void appendCoords(Orvi::Point2d origin, Orvi::Vector2d a, Orvi::Vector2d b);

  /// Answers the number of vertices. They begin with that of least y, then least x, and
  /// run counter-clockwise where y points up.
  int calculateConvexHull();

  // These three take the hull as it was last calculated.
  int getConvexHull(int most, Orvi::Point2d* vertices) const;
  /// The index of a vertex.
  int farthestPointFromLine(LineSegment2d const& line) const;
  /// Among those that lie off the line in the direction `side`; -1 when none does.
  int farthestPointFromLine(LineSegment2d const& line, Orvi::Vector2d const& side) const;

  /// From 0 to 360, rising with the angle of the direction from `b` to `a`.
  double theta(Orvi::Point2d const& a, Orvi::Point2d const& b) const;

  /// `origin` is the corner of least x, then least y. `side1` runs along x, or along the
  /// edge of the hull that gives a smaller area. Without points nothing is set.
  void getMinimumEnclosingRectangle(Orvi::Point2d& origin, Orvi::Vector2d& side1,
                                    Orvi::Vector2d& side2);

 private:
  std::vector<Orvi::Point2d> points_;
  std::vector<Orvi::Point2d> hull_;
};

}  // namespace InternalFilters
