#include "filters/clip/CircleImp.h"

#include <cmath>
#include <cstdlib>

#include "core/base/WholePixel.h"

namespace OrviFilters {

using namespace Orvi;

namespace {

/// The greatest number whose square is less than `limit`, which is positive.
std::int64_t rootBelow(std::int64_t limit) {
  auto root = std::int64_t(std::sqrt(double(limit))) + 1;
  while (root * root >= limit) --root;
  return root;
}

/// The midpoint method draws the pixels with a * a - a + b * b < r * r, where a is the
/// longer and b the shorter distance from the centre. Solved for a row, that takes no
/// table, whatever the radius.
std::int64_t halfWidth(std::int64_t radius, std::int64_t height) {
  if (radius == 0) return 0;
  std::int64_t const room = radius * radius - height * height;
  std::int64_t const flat = rootBelow(room + height);
  if (room == 0) return flat;
  std::int64_t const root = rootBelow(room);
  return std::max(flat, root * (root + 1) < room ? root + 1 : root);
}

}  // namespace

CircleImp::CircleImp(Offset const& center, int radius)
    : center_(center), radius_(radius) {}

bool CircleImp::span(int row, int& start, int& count) const {
  auto const columns = run(row);
  return columns && columns->asSpan(start, count);
}

std::optional<Run> CircleImp::run(int row) const {
  std::int64_t const height = std::abs(std::int64_t(center_.y) - row);
  if (height > radius_) return std::nullopt;
  std::int64_t const half = halfWidth(radius_, height);
  return Run{center_.x - half, center_.x + half};
}

BoundingBox CircleImp::bounds() const {
  std::int64_t const radius = radius_;
  return {movedBy(center_, -radius, -radius), movedBy(center_, radius, radius)};
}

int CircleImp::roundAndClipToInt(double const& value) { return nearestPixel(value); }

}  // namespace OrviFilters
