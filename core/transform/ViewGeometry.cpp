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

BoundingBox moved(BoundingBox const& box, Offset const& by) {
  return BoundingBox(Offset(box.minimum.x + by.x, box.minimum.y + by.y),
                     Offset(box.maximum.x + by.x, box.maximum.y + by.y));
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
  BoundingBox const withEdges(Offset(0, 0), Offset(image.width, image.height));
  return withEdges.getIntersection(4, corners, part) &&
         part.getIntersection(boxOf(image), part);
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
  return image.width > 0 && image.height > 0 && output.width > 0 && output.height > 0 &&
         area > 0 && std::isfinite(area);
}

ViewFrame ViewFrame::of(BoundingBox const& region) const {
  ViewFrame result = *this;
  result.image = sizeOf(region);
  result.firstPixel = region.minimum;
  result.origin += xAxis * (double(region.minimum.x) / image.width) +
                   yAxis * (double(region.minimum.y) / image.height);
  result.xAxis *= double(result.image.width) / image.width;
  result.yAxis *= double(result.image.height) / image.height;
  return result;
}

ViewFrame ViewFrame::turned(double angle) const {
  ViewFrame result = *this;
  Point2d const middle(output.width / 2.0, output.height / 2.0);
  result.origin.transformBy(Matrix2d::rotation(angle, middle));
  result.xAxis.rotate(angle);
  result.yAxis.rotate(angle);
  return result;
}

bool partInView(ViewFrame const& frame, BoundingBox& part, bool& fillsOutput) {
  Matrix2d const toImage = Matrix2d::alignCoordSys(
      frame.origin, frame.xAxis, frame.yAxis, Point2d(0, 0),
      Vector2d(frame.image.width, 0), Vector2d(0, frame.image.height));
  // What only touches the output isn't in view.
  constexpr double first = 1.0 / 1024;
  double const right = frame.output.width - first, lowest = frame.output.height - first;
  Point2d corners[] = {Point2d(first, first), Point2d(right, first),
                       Point2d(right, lowest), Point2d(first, lowest)};
  for (Point2d& corner : corners) corner.transformBy(toImage);
  if (!findPart(frame.image, corners, part)) return false;
  fillsOutput = reachesOver(part, corners);
  part = moved(part, frame.firstPixel);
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
  return moved(mirrored(isTransposed() ? transposed(upright) : upright),
               frame_.firstPixel);
}

bool ViewGeometry::find() {
  // Straight images have their edges on whole pixels: none begins at the output's end.
  int const inside = smallAngle == 0 ? 1 : 0;
  Vector2d across(frame_.output.width - inside, 0),
      down(0, frame_.output.height - inside);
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
  all_ = boxOf(image);
  if (!findPart(image, corners, part_)) return false;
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
  first.set(std::max(all_.minimum.x, toPixel(first.x - x)),
            std::max(all_.minimum.y, toPixel(first.y - y)));
  last.set(std::min(all_.maximum.x, toPixel(last.x + x)),
           std::min(all_.maximum.y, toPixel(last.y + y)));
  // Views of neighbouring parts share one grid then, and join without a seam.
  first.set(settledEdge(first.x, -1, all_.minimum.x, scale_.x),
            settledEdge(first.y, -1, all_.minimum.y, scale_.y));
  last.set(settledEdge(last.x + 1, 1, all_.maximum.x + 1, scale_.x) - 1,
           settledEdge(last.y + 1, 1, all_.maximum.y + 1, scale_.y) - 1);
}

bool ViewGeometry::isExtremelyMagnified() const {
  // By the longer side: a strip looks like the window that it comes into, and so does a
  // spot.
  constexpr int leastWindow = 48;
  double const most =
      1.5 * std::max({frame_.output.width, frame_.output.height, leastWindow});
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
  return Point2d(corner_.x - corner.x + middle.x +
                     before(part_.minimum.x, part_.maximum.x, all_.maximum.x,
                            rendered.width - exact.x),
                 corner_.y - corner.y + middle.y +
                     before(part_.minimum.y, part_.maximum.y, all_.maximum.y,
                            rendered.height - exact.y));
}

}  // namespace Orvi
