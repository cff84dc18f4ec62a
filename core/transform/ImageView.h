#pragma once

#include "core/base/BoundingBox.h"
#include "core/base/ImagePixel.h"
#include "core/base/Matrix2d.h"
#include "core/base/Offset.h"
#include "core/base/Orientation.h"
#include "core/base/Point2d.h"
#include "core/base/Resample.h"
#include "core/base/Size.h"
#include "core/base/Vector2d.h"
#include "core/transform/ViewGeometry.h"

namespace Orvi {

class Image;
class ImageRep;
class RowProviderInterface;

/// How an image is seen in an output of a given size: anywhere, at any scale, turned,
/// mirrored or slanted.
///
/// In the output's pixels the image's corner lies at the origin, its whole top edge along
/// the x axis and its whole left edge along the y axis. Angles are in radians; positive
/// ones turn clockwise as displayed.
class ImageView {
 public:
  /// How the last, small angle of a turned image is made.
  enum RotationMethod : int {
    Interpolated = 0,  ///< rows moved by fractions of a pixel
    Rounded = 1  ///< rows moved by whole pixels: images side by side keep small gaps
  };

  /// The whole image at its own size. It must outlive the view and what the view
  /// delivers.
  ImageView(Image const& image, Size const& output);
  /// A view of row providers that deliver images of this size.
  ImageView(Size const& imageSize, ImagePixel fillColor, Size const& output);

  Size const& output() const { return output_; }
  Point2d const& origin() const { return origin_; }
  /// The angle of the x axis, in [0, 2 pi).
  double rotation() const { return xAxis_.angle(); }
  Vector2d const& xAxis() const { return xAxis_; }
  Vector2d const& yAxis() const { return yAxis_; }
  /// What the output has where the image doesn't cover it: at first its clear colour. For
  /// sheets side by side make it one with an alpha of 0, and paste them transparently;
  /// not with `returnRawData`, where opaque images have no alpha and cover the others.
  ImagePixel const& fillColor() const { return fillColor_; }
  bool transparency() const { return transparency_; }
  bool returnRawData() const { return returnRawData_; }

  /// 8-bit RGBA, or a pixel of the image's model.
  void setFillColor(ImagePixel color) { fillColor_ = color; }
  /// Resample and turn the alphas of grey values with them.
  void setTransparency(bool transparency) { transparency_ = transparency; }
  /// Keep the image's own model where it's possible.
  void setReturnRawData(bool rawData) { returnRawData_ = rawData; }
  void moveTo(Point2d const& origin) { origin_ = origin; }
  void moveBy(double const& dx, double const& dy) { origin_ += Vector2d(dx, dy); }
  void scaleBy(double const& factor);
  /// The lengths of the axes.
  void setSize(double const& width, double const& height);
  void rotateBy(double const& angle);
  void rotateBy(int quarterTurns);
  /// Drops any mirroring and slant. So does the next.
  void setRotation(double const& angle);
  /// Negative ones change nothing.
  void setRotation(int quarterTurns);
  void setByVectors(Point2d const& origin, Vector2d const& xAxis, Vector2d const& yAxis);
  /// Limits what is read of the image, and shows it as an image of its own: sheets that
  /// are cut out of their collars join. The region can only shrink: false, with no
  /// change, when the new one misses it.
  bool setRegionOfInterest(Size const& size, Offset const& offset);

  /// From the image to the output.
  Matrix2d getTransformation() const;
  Point2d transform(Point2d point) const;

  /// The part of the image under the output, as it lies when it is turned into the view.
  /// False when there is none, or the output is less than 3 pixels wide or high.
  bool imageInView(Size& size, Offset& offset) const;
  /// The region of the image that would be read, and the orientation to read it in.
  /// False as above.
  bool getInputandOrientation(Offset& offset, Size& size, Orientation& orientation) const;

  /// New rows of the output's size, or null when nothing of the image is in view.
  ///
  /// `fast` is for pictures in motion: between 0.38 and 1.5 times the size it only picks
  /// pixels, and thin lines of maps break up. Draw without it when they rest.
  RowProviderInterface* getViewedImageData(Resample::FilterTypes type, bool fast,
                                           RotationMethod method);
  /// `noData` marks missing samples, which don't mix with others: 32-bit floats are
  /// resampled around them, other pixels are picked.
  RowProviderInterface* getViewedImageData(ImagePixel noData, Resample::FilterTypes type,
                                           bool fast, RotationMethod method);
  /// Of rows that deliver the whole image. The answer owns them; when it is null, they
  /// are untouched and the caller's. What throws has deleted them, except an
  /// `ImageFilterException` with "No valid inputs".
  RowProviderInterface* getViewedImageData(RowProviderInterface* input,
                                           Resample::FilterTypes type, bool fast,
                                           RotationMethod method);
  RowProviderInterface* getViewedImageData(RowProviderInterface* input, ImagePixel noData,
                                           Resample::FilterTypes type, bool fast,
                                           RotationMethod method);

 private:
  struct Rendering;

  ViewFrame frame() const { return {imageSize_, output_, origin_, xAxis_, yAxis_}; }
  ImageRep* imageRep() const;

  BoundingBox regionOfInterest_;
  Image const* image_;
  ImagePixel fillColor_;
  Point2d origin_;
  Vector2d xAxis_;
  Vector2d yAxis_;
  Size imageSize_;
  Size output_;
  bool transparency_ = false;
  bool returnRawData_ = false;
};

}  // namespace Orvi
