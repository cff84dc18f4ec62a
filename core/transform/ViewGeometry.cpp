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

/// Moves an image's first edge, from which the output begins at `corner`, and its last
/// one to whole pixels. Each goes its own way: images that touch have one edge.
void takeWholeEdges(double& corner, double& extent) {
  // Many lie at half a pixel, and some slightly beside it.
  auto const whole = [](double edge) { return std::floor(edge + 0.54); };
  double const end = whole(corner - extent);
  corner = whole(corner);
  extent = std::max(1.0, corner - end);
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

/// Whether the part reaches over all corners of the output, as the image has them.
bool reachesOver(BoundingBox const& part, Point2d const (&corners)[4]) {
  return std::all_of(std::begin(corners), std::end(corners), [&](Point2d const& point) {
    return point.x >= part.minimum.x && point.x < part.maximum.x + 1.0 &&
           point.y >= part.minimum.y && point.y < part.maximum.y + 1.0;
  });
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

bool partInView(ViewFrame const& frame, BoundingBox const& readable, BoundingBox& part,
                bool& fillsOutput) {
  Matrix2d const toImage = Matrix2d::alignCoordSys(
      frame.origin, frame.xAxis, frame.yAxis, Point2d(0, 0),
      Vector2d(frame.image.width, 0), Vector2d(0, frame.image.height));
  // What only touches the output isn't in view.
  constexpr double first = 1.0 / 1024;
  double const right = frame.output.width - first, lowest = frame.output.height - first;
  Point2d corners[] = {Point2d(first, first), Point2d(right, first),
                       Point2d(right, lowest), Point2d(first, lowest)};
  for (Point2d& corner : corners) corner.transformBy(toImage);
  if (!findPart(frame.image, corners, part) || !part.getIntersection(readable, part))
    return false;
  fillsOutput = reachesOver(part, corners);
  return true;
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
  corner_.set(toCorner.x + (mirroredAcross ? extent.x : 0),
              toCorner.y + (mirroredDown ? extent.y : 0));
  if (smallAngle == 0) {
    takeWholeEdges(corner_.x, extent.x);
    takeWholeEdges(corner_.y, extent.y);
  }
  scale_.set(extent.x / image.width, extent.y / image.height);

  Point2d corners[] = {corner_, corner_ + across, corner_ + across + down,
                       corner_ + down};
  for (Point2d& point : corners) point.set(point.x / scale_.x, point.y / scale_.y);
  readable_ = toUpright(readable);
  if (!findPart(image, corners, part_) || !part_.getIntersection(readable_, part_))
    return false;
  fillsOutput_ = reachesOver(part_, corners);
  return true;
}

void ViewGeometry::addMargin() {
  // Kernels look at neighbours, and turning and rounding reach over the edges.
  bool const isOnGrid = smallAngle == 0 && corner_.x == std::floor(corner_.x) &&
                        corner_.y == std::floor(corner_.y);
  auto const margin = [isOnGrid](double scale) {
    return isOnGrid && scale == 1 ? 0 : std::max(3.0, std::ceil(2 / scale));
  };
  double const x = margin(scale_.x), y = margin(scale_.y);
  Offset& first = part_.minimum;
  Offset& last = part_.maximum;
  first.set(std::max(readable_.minimum.x, toPixel(first.x - x)),
            std::max(readable_.minimum.y, toPixel(first.y - y)));
  last.set(std::min(readable_.maximum.x, toPixel(last.x + x)),
           std::min(readable_.maximum.y, toPixel(last.y + y)));
  // Views of neighbouring parts share one grid then, and join without a seam.
  first.set(settledEdge(first.x, -1, readable_.minimum.x, scale_.x),
            settledEdge(first.y, -1, readable_.minimum.y, scale_.y));
  last.set(settledEdge(last.x + 1, 1, readable_.maximum.x + 1, scale_.x) - 1,
           settledEdge(last.y + 1, 1, readable_.maximum.y + 1, scale_.y) - 1);
}

bool ViewGeometry::isExtremelyMagnified() const {
  // By the longer side: a strip looks like the window that it comes into.
  double const most = 1.5 * std::max(frame_.output.width, frame_.output.height);
  return scale_.x > most || scale_.y > most;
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
  int const width = std::max(1, nearestPixel(extent.x));
  int const height = std::max(1, nearestPixel(extent.y));
  return remaining < OrientationTransposed ? Size(width, height) : Size(height, width);
}

Point2d ViewGeometry::placement() const {
  // Turning moves the middle of a pixel against its corner.
  Vector2d const middle = Vector2d(0.5, 0.5).rotate(-smallAngle) - Vector2d(0.5, 0.5);
  // Whole pixels are rendered: the part has slightly another size than in the view. An
  // edge of the image stays where it is.
  auto const before = [this](int first, int last, int end, double excess) {
    if (smallAngle == 0 && first == 0) return 0.0;
    return smallAngle == 0 && last == end ? excess : excess / 2;
  };
  Size const rendered = renderedSize(OrientationTopDown);
  Point2d const corner = renderedCorner(), exact = renderedExtent();
  Offset const end = toUpright(boxOf(frame_.image)).maximum;
  return Point2d(
      corner_.x - corner.x + middle.x +
          before(part_.minimum.x, part_.maximum.x, end.x, rendered.width - exact.x),
      corner_.y - corner.y + middle.y +
          before(part_.minimum.y, part_.maximum.y, end.y, rendered.height - exact.y));
}

}  // namespace Orvi
