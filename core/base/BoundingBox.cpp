/*
 * Computes with rectangles of pixels and finds the box of a polygon clipped to such a rectangle.
 * The plain box operations combine corners by minima and maxima, so the inverted default box is a
 * neutral start for them. For a polygon, Crossing gives the times at which an edge enters and
 * leaves the window in one direction, getIntersection compares the times of both directions to
 * choose the points to emit, and Extent keeps only the corners of these points, not the clipped
 * outline.
 */
#include "core/base/BoundingBox.h"

#include <algorithm>
#include <cmath>

#include "core/base/Vector2d.h"
#include "core/base/WholePixel.h"

namespace Orvi {
namespace {

constexpr double farAway = std::numeric_limits<double>::max();

/// One direction of an edge: where it enters the window and where it leaves.
struct Crossing {
  Crossing(double start, double delta, double minimum, double maximum) {
    // An edge that stands still beyond the maximum counts as forward, so that `out` is the side it
    // lies beyond. With a window of 0 to 10 and a start of 20, `out` is 10, which the turning
    // corner needs.
    bool const isForward = delta > 0 || (delta == 0 && start > maximum);
    in = isForward ? minimum : maximum;
    out = isForward ? maximum : minimum;
    if (delta != 0) {
      timeIn = (in - start) / delta;
      timeOut = (out - start) / delta;
    } else {
      // Without movement there is no division. Inside the range the edge is in for all time;
      // outside it has left before any entry in the other direction.
      timeIn = -farAway;
      timeOut = minimum <= start && start <= maximum ? farAway : -farAway;
    }
  }

  double in, out;
  double timeIn, timeOut;  // from 0 at the start of the edge to 1 at its end
};

/// The corners of what was emitted.
class Extent {
 public:
  void add(double x, double y) {
    if (count_++ == 0) {
      minimum_ = maximum_ = Point2d(x, y);
      return;
    }
    minimum_.set(std::min(minimum_.x, x), std::min(minimum_.y, y));
    maximum_.set(std::max(maximum_.x, x), std::max(maximum_.y, y));
  }

  int count() const { return count_; }

  BoundingBox pixels() const {
    return BoundingBox(Offset(toPixel(minimum_.x), toPixel(minimum_.y)),
                       Offset(nearestPixel(maximum_.x), nearestPixel(maximum_.y)));
  }

 private:
  int count_ = 0;
  Point2d minimum_, maximum_;
};

}  // namespace

void BoundingBox::set(int count, Offset const* points) {
  *this = BoundingBox();
  expandToInclude(count, points);
}

void BoundingBox::expandToInclude(Offset point) {
  minimum.set(std::min(minimum.x, point.x), std::min(minimum.y, point.y));
  maximum.set(std::max(maximum.x, point.x), std::max(maximum.y, point.y));
}

void BoundingBox::expandToInclude(int count, Offset const* points) {
  for (int i = 0; i < count; ++i) expandToInclude(points[i]);
}

Offset BoundingBox::clipToBounds(Offset const& point) const {
  return Offset(std::max(minimum.x, std::min(point.x, maximum.x)),
                std::max(minimum.y, std::min(point.y, maximum.y)));
}

bool BoundingBox::intersects(BoundingBox const& other) const {
  BoundingBox shared;
  return getIntersection(other, shared);
}

bool BoundingBox::getIntersection(BoundingBox const& other, BoundingBox& result) const {
  // Both corners are inclusive, so ranges 0 to 10 and 10 to 20 share pixel 10. The separate
  // `shared` lets `result` be one of the two inputs.
  BoundingBox const shared(
      Offset(std::max(minimum.x, other.minimum.x), std::max(minimum.y, other.minimum.y)),
      Offset(std::min(maximum.x, other.maximum.x), std::min(maximum.y, other.maximum.y)));
  if (shared.minimum.x > shared.maximum.x || shared.minimum.y > shared.maximum.y)
    return false;
  result = shared;
  return true;
}

void BoundingBox::getUnion(BoundingBox const& other, BoundingBox& result) const {
  result = BoundingBox(
      Offset(std::min(minimum.x, other.minimum.x), std::min(minimum.y, other.minimum.y)),
      Offset(std::max(maximum.x, other.maximum.x), std::max(maximum.y, other.maximum.y)));
}

bool BoundingBox::getIntersection(int count, Point2d const* polygon,
                                  BoundingBox& result) const {
  // Liang and Barsky's clipping. Corners of the window where the outline turns around it
  // are emitted with the points inside.
  if (count < 1) return false;
  Extent extent;
  Point2d previous = polygon[count - 1];
  // The closing edge from the last point comes first, unless the outline already repeats its first
  // point. The step also runs after `continue`, so `previous` stays right for skipped edges.
  for (int i = previous == polygon[0] ? 1 : 0; i < count; previous = polygon[i++]) {
    double const dx = polygon[i].x - previous.x, dy = polygon[i].y - previous.y;
    Crossing const x(previous.x, dx, minimum.x, maximum.x);
    Crossing const y(previous.y, dy, minimum.y, maximum.y);
    double const firstIn = std::min(x.timeIn, y.timeIn);
    double const lastIn = std::max(x.timeIn, y.timeIn);
    if (firstIn > 1) continue;
    // Both entries still lie ahead of the start, so the outline passes the corner between them.
    if (firstIn > 0) extent.add(x.in, y.in);
    if (lastIn > 1) continue;
    double const firstOut = std::min(x.timeOut, y.timeOut);
    if (lastIn <= 0 && firstOut <= 0) continue;

    bool const entersByX = x.timeIn > y.timeIn;
    // The edge leaves one range before it enters the other, so it misses the window but turns
    // around a corner. In a window of 0 to 10, the edge from (20, -5) to (20, 15) has lastIn 0.25
    // and emits (10, 0).
    if (lastIn > firstOut) {
      if (entersByX)
        extent.add(x.in, y.out);
      else
        extent.add(x.out, y.in);
      continue;
    }
    if (lastIn > 0) {
      if (entersByX)
        extent.add(x.in, previous.y + x.timeIn * dy);
      else
        extent.add(previous.x + y.timeIn * dx, y.in);
    }
    // The edge ends before it leaves, so its end point is inside. Otherwise the side with the
    // earlier exit cuts it.
    if (firstOut >= 1)
      extent.add(polygon[i].x, polygon[i].y);
    else if (y.timeOut > x.timeOut)
      extent.add(x.out, previous.y + x.timeOut * dy);
    else
      extent.add(previous.x + y.timeOut * dx, y.out);
  }
  if (extent.count() < 3) return false;
  result = extent.pixels();
  return true;
}

}  // namespace Orvi
