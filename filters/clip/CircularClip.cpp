/*
 * Hands out a disc as one span per row, computed by CircleImp from the current row. Callers begin,
 * then take the span and call nextRow in turn. Without a circle there are 0 rows and no spans.
 */
#include "filters/clip/CircularClip.h"

#include "core/base/WholePixel.h"

namespace OrviFilters {

using namespace Orvi;

CircularClip::CircularClip(Point2d center, double const& radius) {
  int const pixels = nearestPixel(radius);
  if (pixels < 1 || radius >= std::numeric_limits<int>::max()) return;
  Offset const middle(nearestPixel(center.x), nearestPixel(center.y));
  circle_.emplace(middle, pixels);
  // Rows count from 0 and not from the disc's top: centre row 10 and radius 3 give 14 rows.
  numRows_ = limitedToInt(std::int64_t(middle.y) + pixels + 1);
}

CircularClip* CircularClip::clone() const { return new CircularClip(*this); }

CircularClip::Mode CircularClip::mode() { return Intersection; }

void CircularClip::begin() { row_ = 0; }

void CircularClip::end() { row_ = 0; }

bool CircularClip::nextRow() { return row_ < numRows_ && ++row_ < numRows_; }

int CircularClip::numRows() { return numRows_; }

bool CircularClip::getNextSpan(int& start, int& count) {
  return circle_ && circle_->span(row_, start, count);
}

int CircularClip::numSpans() { return row_ < numRows_ ? 1 : 0; }

BoundingBox CircularClip::bounds() const {
  return circle_ ? circle_->bounds() : BoundingBox();
}

}  // namespace OrviFilters
