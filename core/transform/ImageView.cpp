/*
 * Keeps the placement of an image as an origin and two axis vectors in output pixels, and derives
 * the matrix and the visible region from them when asked. Scaling, resizing and turning only alter
 * the vectors. Both questions about what is in view pass a fresh frame to a `ViewGeometry`, whose
 * region is read only after `find` has succeeded.
 */
#include "core/transform/ImageView.h"

#include <algorithm>
#include <numbers>

#include "core/image/Image.h"
#include "core/image/ImageRep.h"
#include "core/image/Internal.h"

namespace Orvi {

ImageView::ImageView(Image const& image, Size const& output)
    : ImageView(Internal::getRep(&image)->size(), Internal::getRep(&image)->clearColor(),
                output) {
  // The delegated constructor leaves the image null and the region of interest as it is by
  // default, so both are set here.
  image_ = &image;
  regionOfInterest_ = boxOf(imageSize_);
}

ImageView::ImageView(Size const& imageSize, ImagePixel fillColor, Size const& output)
    : image_(nullptr),
      fillColor_(fillColor),
      xAxis_(imageSize.width, 0),
      yAxis_(0, imageSize.height),
      imageSize_(imageSize),
      output_(output) {}

ImageRep* ImageView::imageRep() const {
  return image_ ? Internal::getRep(image_) : nullptr;
}

// The origin stays, so the image grows from its corner and not from its middle.
void ImageView::scaleBy(double const& factor) {
  xAxis_ *= factor;
  yAxis_ *= factor;
}

void ImageView::setSize(double const& width, double const& height) {
  xAxis_.normalize() *= width;
  yAxis_.normalize() *= height;
}

void ImageView::rotateBy(double const& angle) {
  xAxis_.rotate(angle);
  yAxis_.rotate(angle);
}

void ImageView::rotateBy(int quarterTurns) {
  rotateBy(quarterTurns * (std::numbers::pi / 2));
}

void ImageView::setRotation(double const& angle) {
  // The literal picks the overload for quarter turns, which stands the axes upright at their
  // lengths; the other overload would call itself without end.
  setRotation(0);
  rotateBy(angle);
}

void ImageView::setRotation(int quarterTurns) {
  // The remainder of a negative number is negative and would index before the tables.
  if (quarterTurns < 0) return;
  double const width = xAxis_.length(), height = yAxis_.length();
  int const cosine[] = {1, 0, -1, 0}, sine[] = {0, 1, 0, -1};
  int const turn = quarterTurns % 4;
  // Five quarter turns of a 200 x 100 view leave turn 1: the x axis becomes (0, 200), the y axis
  // (-100, 0).
  xAxis_.set(width * cosine[turn], width * sine[turn]);
  yAxis_.set(-height * sine[turn], height * cosine[turn]);
}

void ImageView::setByVectors(Point2d const& origin, Vector2d const& xAxis,
                             Vector2d const& yAxis) {
  origin_ = origin;
  xAxis_ = xAxis;
  yAxis_ = yAxis;
}

bool ImageView::setRegionOfInterest(Size const& size, Offset const& offset) {
  return regionOfInterest_.getIntersection(boxOf(size, offset), regionOfInterest_);
}

Matrix2d ImageView::getTransformation() const {
  return Matrix2d::alignCoordSys(Point2d(0, 0), Vector2d(imageSize_.width, 0),
                                 Vector2d(0, imageSize_.height), origin_, xAxis_, yAxis_);
}

Point2d ImageView::transform(Point2d point) const {
  return point.transformBy(getTransformation());
}

bool ImageView::imageInView(Size& size, Offset& offset) const {
  if (!image_ || isTooSmall(output_) || !frame().hasExtent()) return false;
  ViewGeometry geometry(frame());
  if (!geometry.find()) return false;
  BoundingBox const region = geometry.imageRegion();
  size = sizeOf(region);
  offset = region.minimum;

  double const angle = rotation();
  if (angle == 0) return true;
  // As it lies when it's turned, moved against the output's corner.
  Vector2d const across = Vector2d(size.width, 0).rotate(angle);
  Vector2d const down = Vector2d(0, size.height).rotate(angle);
  // A region of 40 x 20 turned by a quarter has across (0, 40) and down (-20, 0). Then left is -20
  // and top is 0, and the moved corners span 0 to 20 and 0 to 40.
  double const left = std::min({0.0, across.x, down.x, across.x + down.x});
  double const top = std::min({0.0, across.y, down.y, across.y + down.y});
  BoundingBox turned;
  for (Vector2d const& corner : {Vector2d(0, 0), across, down, across + down})
    turned.expandToInclude(
        Offset(nearestPixel(corner.x - left), nearestPixel(corner.y - top)));
  // Only a turned region is cut to the output; an upright one has returned above with its size in
  // image pixels.
  turned.getIntersection(boxOf(output_), turned);
  size = sizeOf(turned);
  offset = turned.minimum;
  return true;
}

bool ImageView::getInputandOrientation(Offset& offset, Size& size,
                                       Orientation& orientation) const {
  if (!image_ || isTooSmall(output_) || !frame().hasExtent()) return false;
  ViewGeometry geometry(frame());
  if (!geometry.find()) return false;
  BoundingBox const region = geometry.imageRegion();
  offset = region.minimum;
  size = sizeOf(region);
  // The region as the image stores it: rendering turns it.
  orientation = OrientationTopDown;
  return true;
}

}  // namespace Orvi
