#pragma once

#include "core/base/ImagePixel.h"
#include "core/base/Offset.h"
#include "core/base/Point2d.h"
#include "core/base/Vector2d.h"
#include "core/pipeline/ImageFilter.h"

namespace Orvi {

/// Turns an image by three shears. Angles are in radians; a positive one turns it
/// clockwise as displayed. The output is the box around the turned image.
class Rotate : public ImageFilter {
 public:
  enum Quality : int { Interpolated = 0, Rounded = 1 };
  /// How `transform` makes whole pixels of a point after every shear.
  enum CornerType : int { Truncated = 0, Nearest = 1 };

  /// Owns the input. Where its data model can't be sheared this throws "No valid inputs",
  /// and the input is still the caller's. For the last two see `newXShearFilter`.
  Rotate(RowProviderInterface* input, double const& angle, ImagePixel fill,
         Quality quality, bool alphaAware, bool keepDataModel);
  /// Moves the output by less than a pixel, so that `settled`, a position in the input,
  /// comes to lie on a whole one. Rounded ones stay where they are.
  Rotate(RowProviderInterface* input, double const& angle, ImagePixel fill,
         Quality quality, bool alphaAware, bool keepDataModel, Point2d const& settled);

  void getNextRow(DataBuffer& row) override;
  int rowsRemaining() override;

  /// From a position in the input to the one in the output.
  void transform(Point2d& point, CornerType type) const;
  void transform(Point2d& point) const;
  void transform(Offset& point) const;

  /// The colour of the corners, as a pixel of the output.
  ImagePixel const& fill() const;

 private:
  Rotate(RowProviderInterface* input, double const& angle, ImagePixel fill,
         Quality quality, bool alphaAware, bool keepDataModel, Point2d const* settled);
  template <typename ToPixel>
  void transform(Point2d& point, ToPixel toPixel) const;
  /// Sets the origin to that of the box around the turned image, and answers its size.
  Size findBox();

  bool halfTurn_ = false;  // before the shears
  double xShear_ = 0;
  double yShear_ = 0;
  // Before each shear.
  Size inputSize_;
  Size firstSize_;
  Size secondSize_;
  int raised_ = 0;  // by the vertical shear, against its transform
  Vector2d moved_;  // by less than a pixel
  Offset origin_;   // of the output in the rows of the last shear
  DataBuffer shearedRow_;
  int bytesPerPixel_ = 0;
  int rowsRemaining_ = 0;
};

}  // namespace Orvi
