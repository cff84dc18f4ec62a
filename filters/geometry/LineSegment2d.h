#pragma once

#include <cstdint>

#include "core/base/Point2d.h"

namespace InternalFilters {

/// A segment, and the line through it.
class LineSegment2d {
 public:
  enum Kind : std::int32_t { Vertical, Horizontal, Oblique };

  virtual ~LineSegment2d();

  /// Derives the line from `start` and `end`, for perpDist and perpIntercept.
  void set();
  /// From the whole line.
  double perpDist(Orvi::Point2d const& point) const;
  /// The nearest point of the whole line.
  Orvi::Point2d perpIntercept(Orvi::Point2d const& point) const;

  double length() const;
  /// Whether the segments meet. Unless they are parallel, `crossing` is that of their
  /// lines.
  bool intersectWith(LineSegment2d const& other, Orvi::Point2d& crossing) const;
  /// Between the ends, which are included.
  bool pointOnLine(Orvi::Point2d const& point) const;

  Orvi::Point2d start;
  Orvi::Point2d end;
  double slope = 0;
  double intercept = 0;
  Kind kind = Vertical;
};

}  // namespace InternalFilters
