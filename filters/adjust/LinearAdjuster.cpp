/*
 * Builds a tone table from a list of points by walking through the 256 inputs once, then lets the
 * base class cut it at the levels.
 */
#include "filters/adjust/LinearAdjuster.h"

#include <cmath>

namespace InternalFilters {

using namespace Orvi;
using namespace OrviFilters;

namespace {

constexpr int mostPoints = 32;

double slopeBetween(Point2d const& from, Point2d const& to) {
  return to.x == from.x ? 0 : (to.y - from.y) / (to.x - from.x);
}

}  // namespace

void LinearAdjuster::setPoints(int count, Point2d const* points) {
  // A negative count acts as 0 and clears the points, which brings back the identity table.
  points_.assign(points, points + std::clamp(count, 0, mostPoints));
  rebuild();
}

bool LinearAdjuster::hasAdjustment() const { return hasLevels() || !points_.empty(); }

LinearAdjuster* LinearAdjuster::clone() const { return new LinearAdjuster(*this); }

ByteTable LinearAdjuster::makeTable() const {
  if (points_.empty()) return identityTable;
  ByteTable curve;
  auto next = points_.begin();
  Point2d anchor = *next;
  double slope = 0.5;
  for (int value = 0; value < 256; ++value) {
    // Looks just at the next point, hence the need for rising x. From (0, 0) to (100, 200) the
    // slope is 2, so input 50 gives 100.
    if (next != points_.end() && value == std::trunc(next->x)) {
      anchor = *next++;
      slope = next == points_.end() ? 0 : slopeBetween(anchor, *next);
    }
    curve[value] = toByte((value - anchor.x) * slope + anchor.y);
  }
  return cutAtLevels(curve);
}

}  // namespace InternalFilters
