/*
 * Cuts each row of a ring down to the columns inside a sweep of directions. The constructor rounds
 * centre and radii to whole pixels and keeps the two limiting rays. For each row, findSpans takes
 * the outer circle's run, splits it around the hole, and intersects the parts with the columns
 * from sweptColumns.
 */
#include "filters/clip/WideArcClip.h"

#include <cmath>
#include <numbers>

#include "core/base/Tolerance.h"
#include "core/base/WholePixel.h"
#include "filters/clip/CircleImp.h"

namespace OrviFilters {

using namespace Orvi;

namespace {

using std::numbers::pi;

/// Beyond every ring.
constexpr std::int64_t far = std::int64_t(1) << 40;
constexpr Run everything{-far, far};
// Its first column lies beyond its last, so intersecting it with any run leaves it empty.
constexpr Run nothing{far, -far};

}  // namespace

WideArcClip::WideArcClip(Point2d const& center, Vector2d const& radius,
                         double const& sweep, double const& width)
    : center_(nearestPixel(center.x), nearestPixel(center.y)),
      startAngle_(VectorUL(radius).angle()),
      sweep_(sweep) {
  double const length = radius.length();
  int const inner = nearestPixel(length), outer = nearestPixel(length + width);
  // Returning here leaves numRows_ at 0, so the shape has no rows.
  if (inner < 1 || outer < inner ||
      std::max(length, length + width) > std::numeric_limits<int>::max())
    return;
  outer_ = outer;
  // Keeps the rim at least one pixel wide: radii that both round to 10 become 9 and 10.
  inner_ = std::min(inner, outer - 1);

  VectorUL direction(radius.normal());
  start_ = {direction.x, -direction.y};
  direction.rotate(sweep);
  end_ = {direction.x, -direction.y};
  bounds_ = isFull() ? CircleImp(center_, outer_).bounds() : boundsOfSector();
  // Rows count from 0 of the image, not from the top of the box. The sum is made in 64 bits, since
  // the maximum may be the largest int.
  numRows_ = limitedToInt(std::int64_t(bounds_.maximum.y) + 1);
}

WideArcClip* WideArcClip::clone() const { return new WideArcClip(*this); }

WideArcClip::Mode WideArcClip::mode() { return Intersection; }

// A NaN sweep counts as full too, because the comparison is negated.
bool WideArcClip::isFull() const { return !(sweep_ < 2 * pi); }

bool WideArcClip::sweeps(double direction) const {
  // The turn from the start to the direction, counter-clockwise. From a start of 3π/2, direction 0
  // is a turn of π/2. The second test below accepts a direction that rounding puts just before the
  // start.
  double const turn = std::fmod(direction - startAngle_ + 2 * pi, 2 * pi);
  return turn <= sweep_ + tolerance || turn >= 2 * pi - tolerance;
}

BoundingBox WideArcClip::boundsOfSector() const {
  BoundingBox box;
  auto const include = [&](sEdge ray, int radius) {
    box.expandToInclude(movedBy(center_, toPixel(std::floor(radius * ray.x)),
                                toPixel(std::floor(radius * -ray.y))));
  };
  for (sEdge const ray : {start_, end_})
    for (int const radius : {inner_, outer_}) include(ray, radius);
  constexpr sEdge axes[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
  // The outer rim reaches furthest on an axis, so each axis inside the sweep widens the box. A
  // start of π/4 with a sweep of π passes π/2 and π but not 3π/2, which adds the top and the left.
  int const quarter = int(startAngle_ / (pi / 2));
  for (int next = quarter + 1; next <= quarter + 4; ++next)
    if (startAngle_ + sweep_ > next * (pi / 2)) include(axes[next % 4], outer_);
  return box;
}

std::array<Run, 2> WideArcClip::sweptColumns(std::int64_t height) const {
  if (isFull()) return {everything, nothing};
  if (height == 0) {
    bool const left = sweeps(pi), right = sweeps(0);
    // One run for both, or a ring without a hole would fall apart.
    if (left && right) return {everything, nothing};
    return {left ? Run{-far, center_.x} : nothing, right ? Run{center_.x, far} : nothing};
  }

  auto const crosses = [&](sEdge ray) {
    // A nearly level ray meets no row but the centre's, and dividing by its y would blow up.
    return (height > 0 ? ray.y : -ray.y) > tolerance;
  };
  // Above the centre the sweep runs to the left, below it to the right.
  auto const sideOf = [&](sEdge ray, bool ahead) {
    if (!crosses(ray)) return everything;
    // Where the ray meets the row: at height 10, the ray (0.6, 0.8) gives 7.5, cut to 7. The clamp
    // keeps the value within what the integer can hold.
    double const column =
        std::clamp<double>(std::floor(double(height) / ray.y * ray.x), -far, far);
    std::int64_t const x = center_.x + std::int64_t(column);
    return ahead == (height > 0) ? Run{-far, x} : Run{x, far};
  };
  // No ray divides this row, so straight up or straight down decides for all of it.
  if (!crosses(start_) && !crosses(end_))
    return {sweeps(height > 0 ? pi / 2 : 3 * pi / 2) ? everything : nothing, nothing};
  Run const afterStart = sideOf(start_, true), beforeEnd = sideOf(end_, false);
  // A ray that does not cross gives everything, so the intersection leaves the other ray's side
  // alone.
  if (!crosses(start_) || !crosses(end_) || sweep_ < pi)
    return {afterStart.within(beforeEnd), nothing};

  // What lies between the rays is the gap of the ring.
  if (!afterStart.within(beforeEnd).isEmpty()) return {everything, nothing};
  if (height > 0) return {afterStart, beforeEnd};
  return {beforeEnd, afterStart};
}

void WideArcClip::findSpans(int row) {
  auto const outer = CircleImp(center_, outer_).run(row);
  if (!outer || sweep_ < 0) return;
  // The inner circle's own edge belongs to the ring.
  auto const hole = CircleImp(center_, inner_).run(row);
  std::array const ring =
      hole ? std::array{Run{outer->first, hole->first}, Run{hole->last, outer->last}}
           : std::array{*outer, nothing};
  auto const swept = sweptColumns(std::int64_t(center_.y) - row);
  for (Run const part : ring)
    for (Run const columns : swept) addSpan(part.within(columns));
}

}  // namespace OrviFilters
