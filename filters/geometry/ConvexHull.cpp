/*
 * Builds the hull from two chains: hullOf sorts the points, and sideOf walks them once forwards
 * and once backwards. The result stays in hull_ until points are appended. The const queries read
 * it as it is, so calculateConvexHull has to run before them, while getMinimumEnclosingRectangle
 * calls it itself. That method needs to try only directions of hull edges, since a smallest
 * rectangle has a side along one of them.
 */
#include "filters/geometry/ConvexHull.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "core/base/Tolerance.h"

namespace InternalFilters {

using namespace Orvi;

namespace {

using Points = std::vector<Point2d>;

/// Rounding makes no corner of a straight way.
bool turnsLeft(Point2d const& from, Point2d const& corner, Point2d const& to) {
  // Cross product over dot product is the tangent of the turn, so the limit doesn't depend on the
  // lengths. From 90 degrees on the limit is 0. A repeated point gives 0 > 0 and is no corner.
  Vector2d const in = corner - from, out = to - corner;
  return in.x * out.y - in.y * out.x > tolerance * std::max(in.dotProduct(out), 0.0);
}

/// The side of the hull that has the points, which are sorted, to its left; without its
/// end.
Points sideOf(Points const& points) {
  Points side;
  for (Point2d const& point : points) {
    // One new point can undo several corners, so this goes on until the last turn is to the left.
    while (side.size() > 1 && !turnsLeft(side[side.size() - 2], side.back(), point))
      side.pop_back();
    side.push_back(point);
  }
  // The other side begins with this point, and would bring it in twice.
  side.pop_back();
  return side;
}

// The square (0,0), (1,0), (0,1), (1,1) gives (0,0), (1,0) on the way up and (1,1), (0,1) on the
// way back.
Points hullOf(Points points) {
  // NaN would break the order that the sort relies on, and infinite coordinates the cross
  // products.
  std::erase_if(points, [](Point2d const& p) {
    return !std::isfinite(p.x) || !std::isfinite(p.y);
  });
  // sideOf drops its last point, so a single point would vanish from both sides.
  if (points.size() < 2) return points;
  std::ranges::sort(points, {}, [](Point2d const& p) { return std::pair(p.y, p.x); });
  Points hull = sideOf(points);
  std::ranges::reverse(points);
  for (Point2d const& vertex : sideOf(points)) hull.push_back(vertex);
  // Equal points can leave a vertex twice in a row, and also at both ends of the ring, which
  // `unique` doesn't compare. Two equal points end as one vertex.
  hull.erase(std::unique(hull.begin(), hull.end()), hull.end());
  if (hull.size() > 1 && hull.back() == hull.front()) hull.pop_back();
  return hull;
}

struct Extent {
  void include(double value) {
    least = std::min(least, value);
    most = std::max(most, value);
  }
  double length() const { return most - least; }

  double least = std::numeric_limits<double>::infinity();
  // Has to be declared after `least`, from which it takes its start.
  double most = -least;
};

struct Rectangle {
  Point2d origin;
  Vector2d side1, side2;
  double area;
};

/// Measured from `anchor`, with side1 along the unit vector `along`.
Rectangle rectangleAround(Points const& hull, Point2d const& anchor,
                          Vector2d const& along) {
  Vector2d const across = along.perpVector();
  Extent first, second;
  for (Point2d const& vertex : hull) {
    double const x = vertex.x - anchor.x, y = vertex.y - anchor.y;
    first.include(x * along.x + y * along.y);
    second.include(x * across.x + y * across.y);
  }
  Rectangle box{anchor + (along * first.least + across * second.least),
                along * first.length(), across * second.length(),
                first.length() * second.length()};
  // A side that points to negative x is turned round, and the origin moves to its other end, so
  // the box stays the same: (-3,4) from (3,0) becomes (3,-4) from (0,4).
  for (Vector2d* const side : {&box.side1, &box.side2})
    if (side->x < 0) {
      box.origin += *side;
      side->negate();
    }
  return box;
}

}  // namespace

ConvexHull::ConvexHull() = default;

ConvexHull::ConvexHull(int count, Point2d const* points)
    : points_(points, points + std::max(count, 0)) {}

void ConvexHull::appendPoints(int count, Point2d const* points) {
  points_.insert(points_.end(), points, points + std::max(count, 0));
  hull_.clear();
}

void ConvexHull::appendCoords(Point2d origin, Vector2d a, Vector2d b) {
  Point2d const corners[] = {origin, origin + b, origin + b + a, origin + a};
  appendPoints(4, corners);
}

int ConvexHull::calculateConvexHull() {
  // Empty stands for not yet calculated. Without finite points it stays empty, and each call tries
  // again.
  if (hull_.empty()) hull_ = hullOf(points_);
  return int(hull_.size());
}

int ConvexHull::getConvexHull(int most, Point2d* vertices) const {
  int const count = std::min(most, int(hull_.size()));
  std::copy_n(hull_.begin(), count, vertices);
  return count;
}

int ConvexHull::farthestPointFromLine(LineSegment2d const& line) const {
  auto const distance = [&](Point2d const& vertex) { return line.perpDist(vertex); };
  // Of vertices equally far away the first is taken.
  return int(std::ranges::max_element(hull_, {}, distance) - hull_.begin());
}

int ConvexHull::farthestPointFromLine(LineSegment2d const& line,
                                      Vector2d const& side) const {
  int farthest = -1;
  // Starting at 0 with a strict comparison leaves out vertices on the line itself.
  double greatest = 0;
  for (int i = 0; i < int(hull_.size()); ++i) {
    Vector2d const offset = hull_[i] - line.perpIntercept(hull_[i]);
    if (offset.isCodirectionalTo(side) && offset.length() > greatest) {
      greatest = offset.length();
      farthest = i;
    }
  }
  return farthest;
}

// Exact at multiples of 45 degrees and only near the angle between them, without trigonometry:
// (1,1) gives 45 and (-1,1) 135, but (2,1) gives 30. It serves for ordering directions.
double ConvexHull::theta(Point2d const& a, Point2d const& b) const {
  Vector2d const way = a - b;
  if (way.x == 0 && way.y == 0) return 0;
  double const share = way.y / (std::fabs(way.x) + std::fabs(way.y));
  return 90 * (way.x < 0 ? 2 - share : way.y < 0 ? share + 4 : share);
}

void ConvexHull::getMinimumEnclosingRectangle(Point2d& origin, Vector2d& side1,
                                              Vector2d& side2) {
  if (calculateConvexHull() == 0) return;
  Rectangle best = rectangleAround(hull_, Point2d(), Vector2d(1, 0));
  // The last edge leads back to the first vertex. With a single vertex the edge is zero and is
  // skipped before the division by its length.
  for (std::size_t i = 0; i < hull_.size(); ++i) {
    Vector2d const edge = hull_[(i + 1) % hull_.size()] - hull_[i];
    // Along an axis it is the first rectangle again, which rounding must not beat.
    if (edge.x == 0 || edge.y == 0) continue;
    Rectangle const candidate = rectangleAround(hull_, hull_[i], edge / edge.length());
    if (candidate.area < best.area) best = candidate;
  }
  origin = best.origin;
  side1 = best.side1;
  side2 = best.side2;
}

}  // namespace InternalFilters
