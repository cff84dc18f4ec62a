/*
 * Shades along the line from start to end. A pixel's position is the distance of its foot on that
 * line from the start, divided by the length. getNextRow saves work where the line runs along an
 * axis: a vertical one gives rows of a single colour, a horizontal one gives equal rows.
 */
#include "filters/gradient/LinearGradient.h"

#include <algorithm>

namespace OrviFilters {

using namespace Orvi;

LinearGradient::LinearGradient(Size const& size, DataModel const* model,
                               Offset const& start, Offset const& end, EColorSpace space,
                               int count, RgbColor const* colors)
    : Gradient(size, model, space, count, colors),
      start_(start.x, start.y),
      end_(end.x, end.y),
      length_(start_.distance(end_)) {
  // There would be no direction, and a length of 0 to divide by.
  if (start == end) valid_ = false;
  if (start.x == end.x) return;
  slope_ = (end_.y - start_.y) / (end_.x - start_.x);
  intercept_ = start_.y - slope_ * start_.x;
}

void LinearGradient::getNextRow(DataBuffer& row) {
  auto const y = beginRow(row);
  if (!y) return;
  std::uint8_t* const pixels = row.dataPtr();
  int const width = size().width;
  if (!everyRow_.empty()) {
    std::ranges::copy(everyRow_, pixels);
  } else if (start_.x == end_.x) {
    RgbColor const pixel = pixelAt(positionOf(0, *y));
    for (int x = 0; x < width; ++x) putPixel(pixels, x, pixel);
  } else {
    for (int x = 0; x < width; ++x) putPixel(pixels, x, pixelAt(positionOf(x, *y)));
    // The feet don't depend on y here and the rests start afresh, so the first row serves for all
    // that follow.
    if (start_.y == end_.y) everyRow_.assign(pixels, pixels + bytesPerRow());
  }
}

double LinearGradient::positionOf(int x, int y) const {
  Point2d const foot = footOf(x, y);
  double Point2d::*const along = start_.x == end_.x ? &Point2d::y : &Point2d::x;
  // Its sign makes both tests work in either direction. From x = 10 to 0 it is -10: a foot at 12
  // gives 2 * -10 < 0, before the start.
  double const forward = end_.*along - start_.*along;
  if ((foot.*along - start_.*along) * forward < 0) return 0;
  if ((foot.*along - end_.*along) * forward > 0) return 1;
  return start_.distance(foot) / length_;
}

Point2d LinearGradient::footOf(double x, double y) const {
  if (start_.y == end_.y) return {x, start_.y};
  if (start_.x == end_.x) return {start_.x, y};
  // Reached only with a slope that is neither zero nor infinite. For y = x and (4,0) footX is -4 /
  // -2 = 2.
  double const across = -1 / slope_;
  double const footX = (intercept_ - (y - x * across)) / (across - slope_);
  return {footX, slope_ * footX + intercept_};
}

}  // namespace OrviFilters
