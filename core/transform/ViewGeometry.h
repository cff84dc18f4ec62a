#pragma once

#include "core/base/BoundingBox.h"
#include "core/base/Offset.h"
#include "core/base/Orientation.h"
#include "core/base/Point2d.h"
#include "core/base/Size.h"
#include "core/base/Vector2d.h"
#include "core/base/WholePixel.h"

namespace Orvi {

/// An image as a view has it, in the output's pixels: its corner, its whole top edge and
/// its whole left edge.
///
/// It can be a region of a larger image: then parts of it are told as that one has them.
struct ViewFrame {
  Size image;
  Size output;
  Point2d origin;
  Vector2d xAxis;
  Vector2d yAxis;
  Offset firstPixel = {};

  /// An image without an extent can't be seen, nor anything in an output without one.
  bool hasExtent() const;
  /// A region of the whole image as an image of its own.
  ViewFrame of(BoundingBox const& region) const;
  /// Turned about the middle of the output.
  ViewFrame turned(double angle) const;
};

/// The part of an image that a view shows. Quarter turns and mirroring bring the image
/// close to the view: what is called upright here is the image after them.
class ViewGeometry {
 public:
  explicit ViewGeometry(ViewFrame const& frame);

  Orientation orientation;
  double smallAngle;  // left to turn after the orientation

  /// Finds the part in view; false when there is none. The rest is known after this.
  bool find();
  /// Adds what rendering needs beyond the part in view.
  void addMargin();

  /// The part as a region of the image.
  BoundingBox imageRegion() const { return toImage(part_); }
  /// The pixel shown first.
  Offset firstPixel() const {
    return toImage(BoundingBox(part_.minimum, part_.minimum)).minimum;
  }
  /// Whether the part fills the output.
  bool fillsOutput() const { return fillsOutput_; }
  /// Whether a single pixel of the image is wider or higher than the output.
  bool isExtremelyMagnified() const;
  bool isTransposed() const { return orientation >= OrientationTransposed; }
  /// The part's size in the output, for rows that are still to be turned by `remaining`.
  Size renderedSize(Orientation remaining) const;
  /// Where in the rendered part the output's first pixel lies, before the small turn.
  Point2d placement() const;

 private:
  BoundingBox mirrored(BoundingBox box) const;
  BoundingBox toImage(BoundingBox const& upright) const;
  /// The part's in the output, from the upright image's corner.
  Point2d renderedCorner() const;
  Point2d renderedExtent() const;

  ViewFrame frame_;
  Vector2d scale_;   // output pixels to a pixel of the upright image
  Point2d corner_;   // the output's, from the upright image's, before the small turn
  BoundingBox all_;  // this and the next of the upright image
  BoundingBox part_;
  bool fillsOutput_ = false;
};

/// Outputs of fewer pixels across are no pictures.
inline constexpr int leastAcross = 3;

inline bool isTooSmall(Size const& output) {
  return output.width < leastAcross || output.height < leastAcross;
}

/// The part that any view shows of the image, slanted ones too; false when there is none.
bool partInView(ViewFrame const& frame, BoundingBox& part, bool& fillsOutput);

/// All pixels of an image, or of a region of it.
inline BoundingBox boxOf(Size const& size, Offset const& offset = Offset(0, 0)) {
  return BoundingBox(offset, Offset(toPixel(double(offset.x) + size.width - 1),
                                    toPixel(double(offset.y) + size.height - 1)));
}

inline Size sizeOf(BoundingBox const& box) {
  return Size(box.maximum.x - box.minimum.x + 1, box.maximum.y - box.minimum.y + 1);
}

}  // namespace Orvi
