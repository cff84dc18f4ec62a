/*
 * Colours a pixel by how deep it lies inside the rectangle, measured from the nearer side, so that
 * equal colours form nested rectangles. A row has one vertical depth, and the pixel for it is made
 * once; only pixels nearer to the left or right side need one of their own.
 */
#include "filters/gradient/RectangularGradient.h"

#include <algorithm>
#include <cmath>

namespace OrviFilters {

using namespace Orvi;

namespace {

double apart(int a, int b) { return std::fabs(double(a) - b); }

}  // namespace

RectangularGradient::RectangularGradient(Size const& size, DataModel const* model,
                                         Offset const& center, Offset const& corner,
                                         EColorSpace space, int count,
                                         RgbColor const* colors)
    : Gradient(size, model, space, count, colors),
      center_(center),
      halfWidth_(apart(corner.x, center.x)),
      halfHeight_(apart(corner.y, center.y)) {}

void RectangularGradient::getNextRow(DataBuffer& row) {
  auto const y = beginRow(row);
  if (!y) return;
  // Depths count inward from the nearer side.
  double const deepest = std::min(halfWidth_, halfHeight_);
  double const rowDepth = halfHeight_ - apart(*y, center_.y);
  // With half sizes of 100 and 50, a row 20 from the centre has depth 30 and position 1 - 30 / 50
  // = 0.4.
  RgbColor const rowPixel = pixelAt(deepest == 0 ? 0 : 1 - rowDepth / deepest);
  std::uint8_t* const pixels = row.dataPtr();
  for (int x = 0, width = size().width; x < width; ++x) {
    double const depth = halfWidth_ - apart(x, center_.x);
    putPixel(
        pixels, x,
        depth < rowDepth ? pixelAt(deepest == 0 ? 1 : 1 - depth / deepest) : rowPixel);
  }
}

}  // namespace OrviFilters
