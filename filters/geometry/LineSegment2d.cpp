/*
 * Works out distances, feet and crossings for a segment and its line. `set` stores the line as
 * kind, slope and intercept, which perpIntercept and perpDist read, so it has to run again after
 * `start` or `end` changes. The other methods use the ends alone.
 */
#include "filters/geometry/LineSegment2d.h"

#include <cmath>

#include "core/base/Vector2d.h"

namespace InternalFilters {

using namespace Orvi;

LineSegment2d::~LineSegment2d() = default;

void LineSegment2d::set() {
  Vector2d const along = end - start;
  // Equal ends count as vertical. Only an oblique line gets a slope, which keeps zero out of both
  // divisions, here and in perpIntercept.
  kind = along.x == 0 ? Vertical : along.y == 0 ? Horizontal : Oblique;
  slope = kind == Oblique ? along.y / along.x : 0;
  intercept = kind == Vertical ? 0 : start.y - slope * start.x;
}

double LineSegment2d::perpDist(Point2d const& point) const {
  Point2d const foot = perpIntercept(point);
  return std::hypot(foot.x - point.x, foot.y - point.y);
}

Point2d LineSegment2d::perpIntercept(Point2d const& point) const {
  if (kind == Horizontal) return {point.x, start.y};
  if (kind != Oblique) return {start.x, point.y};
  // Crosses the line with its perpendicular through the point. For y = x and (0,2) that gives x =
  // (0 - 2) / (-1 - 1) = 1, so the foot is (1,1).
  double const across = -1 / slope;
  double const x = (intercept - (point.y - point.x * across)) / (across - slope);
  return {x, slope * x + intercept};
}

double LineSegment2d::length() const {
  return std::hypot(end.x - start.x, end.y - start.y);
}

bool LineSegment2d::intersectWith(LineSegment2d const& other, Point2d& crossing) const {
  Vector2d const mine = end - start, others = other.end - other.start;
  if (mine.isParallelTo(others)) return false;
  Vector2d const apart = start - other.start;
  // The way along `other` to the crossing. From (0,0) to (2,2) against (0,2) to (2,0) it is 4 / 8,
  // which gives (1,1). Parallel lines would make the divisor 0.
  double const share =
      (apart.x * mine.y - apart.y * mine.x) / (mine.y * others.x - mine.x * others.y);
  crossing = other.start + others * share;
  return other.pointOnLine(crossing) && pointOnLine(crossing);
}

bool LineSegment2d::pointOnLine(Point2d const& point) const {
  // At the start `part` is zero and has no direction to compare.
  if (point == start) return true;
  Vector2d const whole = end - start, part = point - start;
  return part.isCodirectionalTo(whole) && whole.length() >= part.length();
}

}  // namespace InternalFilters
