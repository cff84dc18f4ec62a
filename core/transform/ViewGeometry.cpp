#include "core/transform/ViewGeometry.h"

#include <algorithm>
#include <cmath>
#include <tuple>
#include <utility>

#include "core/base/Matrix2d.h"
#include "core/transform/OrientedRotate.h"

namespace Orvi {

namespace {

BoundingBox transposed(BoundingBox const& box) {
  return BoundingBox(Offset(box.minimum.y, box.minimum.x),
                     Offset(box.maximum.y, box.maximum.x));
}

/// Where an edge lies in the output: on a whole pixel when it's close to one.
double settled(double position) {
  double const whole = std::round(position);
  return std::abs(position - whole) < 1.0 / 32 ? whole : position;
}

/// The first edge from `edge` on, in steps of `step` up to `last`, that lies on a whole
/// pixel of the output; else the one nearest to one.
int settledEdge(int edge, int step, int last, double scale) {
  auto const distance = [scale](int at) {
    double const position = settled(at * scale);
    return std::abs(position - std::round(position));
  };
  constexpr double farthest = 128;
  int const steps = toPixel(std::min(farthest / scale, std::abs(double(last) - edge)));
  int best = edge;
  double least = distance(edge);
  for (int i = 1; i <= steps && least > 0; ++i)
    if (double const here = distance(edge + i * step); here < least)
      best = edge + i * step, least = here;
  return best;
}

/// The part of an image within four corners; false when there is none.
bool findPart(Size const& image, Point2d const (&corners)[4], BoundingBox& part) {
  BoundingBox const all = boxOf(image);
  if (all.getIntersection(4, corners, part)) return true;
  // They can all lie within the last pixels.
  BoundingBox const withEdges(Offset(0, 0), Offset(image.width, image.height));
  return withEdges.getIntersection(4, corners, part) && part.getIntersection(all, part);
}

}  // namespace

bool ViewFrame::hasExtent() const {
  double const area = xAxis.length() * yAxis.length();
  return image.width > 0 && image.height > 0 && area > 0 && std::isfinite(area);
}

ViewFrame ViewFrame::turned(double angle) const {
  ViewFrame result = *this;
  Point2d const middle(output.width / 2.0, output.height / 2.0);
  result.origin.transformBy(Matrix2d::rotation(angle, middle));
  result.xAxis.rotate(angle);
  result.yAxis.rotate(angle);
  return result;
}

bool partInView(ViewFrame const& frame, BoundingBox& part) {
  Matrix2d const toImage = Matrix2d::alignCoordSys(
      frame.origin, frame.xAxis, frame.yAxis, Point2d(0, 0),
      Vector2d(frame.image.width, 0), Vector2d(0, frame.image.height));
  int const right = frame.output.width, lowest = frame.output.height;
  Point2d corners[] = {Point2d(0, 0), Point2d(right, 0), Point2d(right, lowest),
                       Point2d(0, lowest)};
  for (Point2d& corner : corners) corner.transformBy(toImage);
  return findPart(frame.image, corners, part);
}

ViewGeometry::ViewGeometry(ViewFrame const& frame) : frame_(frame) {
  OrientedRotate::getOrientationAndSmallAngle(frame.xAxis, frame.yAxis, orientation,
                                              smallAngle);
}

BoundingBox ViewGeometry::mirrored(BoundingBox box) const {
  int const right = frame_.image.width - 1, lowest = frame_.image.height - 1;
  if (orientation & 1)
    std::tie(box.minimum.x, box.maximum.x) =
        std::pair(right - box.maximum.x, right - box.minimum.x);
  if (orientation & 2)
    std::tie(box.minimum.y, box.maximum.y) =
        std::pair(lowest - box.maximum.y, lowest - box.minimum.y);
  return box;
}

BoundingBox ViewGeometry::toImage(BoundingBox const& upright) const {
  return mirrored(isTransposed() ? transposed(upright) : upright);
}

BoundingBox ViewGeometry::toUpright(BoundingBox const& region) const {
  BoundingBox const box = mirrored(region);
  return isTransposed() ? transposed(box) : box;
}

bool ViewGeometry::find(BoundingBox const& readable) {
  Size const output = frame_.output;
  Vector2d across(output.width - 1, 0), down(0, output.height - 1);
  Vector2d toCorner(-frame_.origin.x, -frame_.origin.y);
  for (Vector2d* vector : {&across, &down, &toCorner}) vector->rotate(-smallAngle);

  Size image = frame_.image;
  Vector2d extent(frame_.xAxis.length(), frame_.yAxis.length());
  bool mirroredAcross = orientation & 1, mirroredDown = orientation & 2;
  if (isTransposed()) {
    std::swap(image.width, image.height);
    std::swap(extent.x, extent.y);
    std::swap(mirroredAcross, mirroredDown);
  }
  // The whole image ends where a pixel does, whatever part of it is rendered.
  if (smallAngle == 0)
    extent.set(std::max(1.0, std::round(extent.x)), std::max(1.0, std::round(extent.y)));
  scale_.set(extent.x / image.width, extent.y / image.height);
  corner_.set(toCorner.x + (mirroredAcross ? extent.x : 0),
              toCorner.y + (mirroredDown ? extent.y : 0));

  Point2d corners[] = {corner_, corner_ + across, corner_ + across + down,
                       corner_ + down};
  for (Point2d& point : corners) point.set(point.x / scale_.x, point.y / scale_.y);
  readable_ = toUpright(readable);
  if (!findPart(image, corners, part_) || !part_.getIntersection(readable_, part_))
    return false;
  fillsOutput_ =
      std::all_of(std::begin(corners), std::end(corners), [this](Point2d const& point) {
        return point.x >= part_.minimum.x && point.x < part_.maximum.x + 1.0 &&
               point.y >= part_.minimum.y && point.y < part_.maximum.y + 1.0;
      });
  return true;
}

void ViewGeometry::addMargin() {
  // Kernels look at neighbours, and turning and rounding reach over the edges.
  bool const isOnGrid = smallAngle == 0 && corner_.x == std::floor(corner_.x) &&
                        corner_.y == std::floor(corner_.y);
  auto const margin = [isOnGrid](double scale) {
    return isOnGrid && scale == 1 ? 0 : std::ceil(2 / scale);
  };
  double const x = margin(scale_.x), y = margin(scale_.y);
  Offset& first = part_.minimum;
  Offset& last = part_.maximum;
  first.set(std::max(readable_.minimum.x, toPixel(first.x - x)),
            std::max(readable_.minimum.y, toPixel(first.y - y)));
  last.set(std::min(readable_.maximum.x, toPixel(last.x + x)),
           std::min(readable_.maximum.y, toPixel(last.y + y)));
  if (smallAngle != 0) return;
  // Views of neighbouring parts share one grid then, and join without a seam.
  first.set(settledEdge(first.x, -1, readable_.minimum.x, scale_.x),
            settledEdge(first.y, -1, readable_.minimum.y, scale_.y));
  last.set(settledEdge(last.x + 1, 1, readable_.maximum.x + 1, scale_.x) - 1,
           settledEdge(last.y + 1, 1, readable_.maximum.y + 1, scale_.y) - 1);
}

bool ViewGeometry::isExtremelyMagnified() const {
  return scale_.x > 1.5 * frame_.output.width || scale_.y > 1.5 * frame_.output.height;
}

Point2d ViewGeometry::renderedCorner() const {
  return Point2d(settled(part_.minimum.x * scale_.x),
                 settled(part_.minimum.y * scale_.y));
}

Point2d ViewGeometry::renderedExtent() const {
  Point2d const corner = renderedCorner();
  return Point2d(settled((part_.maximum.x + 1.0) * scale_.x) - corner.x,
                 settled((part_.maximum.y + 1.0) * scale_.y) - corner.y);
}

Size ViewGeometry::renderedSize(Orientation remaining) const {
  Point2d const extent = renderedExtent();
  // A whole number can come out slightly higher.
  int const width = std::max(1, toPixel(std::ceil(extent.x - 1e-6)));
  int const height = std::max(1, toPixel(std::ceil(extent.y - 1e-6)));
  return remaining < OrientationTransposed ? Size(width, height) : Size(height, width);
}

Point2d ViewGeometry::placement() const {
  // Turning moves the middle of a pixel against its corner.
  Vector2d const middle = Vector2d(0.5, 0.5).rotate(-smallAngle) - Vector2d(0.5, 0.5);
  // Whole pixels are rendered: the part is slightly larger than in the view.
  Size const rendered = renderedSize(OrientationTopDown);
  Point2d const corner = renderedCorner(), exact = renderedExtent();
  return Point2d(corner_.x - corner.x + (rendered.width - exact.x) / 2 + middle.x,
                 corner_.y - corner.y + (rendered.height - exact.y) / 2 + middle.y);
}

}  // namespace Orvi
