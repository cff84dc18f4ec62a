#pragma once

#include "core/base/Orientation.h"
#include "core/base/Vector2d.h"
#include "core/transform/Rotate.h"

namespace Orvi {

/// Turns an image by an orientation, exactly, and then by an angle. Buffers the whole
/// input in the constructor.
class OrientedRotate : public ImageFilter {
 public:
  /// As for `Rotate`.
  OrientedRotate(RowProviderInterface* input, Orientation orientation,
                 double const& angle, ImagePixel fill, Rotate::Quality quality,
                 bool alphaAware, bool keepDataModel);

  void getNextRow(DataBuffer& row) override;
  int rowsRemaining() override;

  /// From a position in the oriented image to the one in the output.
  void transform(Point2d& point) const;
  void transform(Offset& point) const;

  ImagePixel const& fill() const;

  /// The orientation and the angle of at most 45 degrees that together bring an image's
  /// axes to these.
  static void getOrientationAndSmallAngle(Vector2d const& xAxis, Vector2d const& yAxis,
                                          Orientation& orientation, double& smallAngle);
  static void getOrientationAndSmallAngle(double const& angle, Orientation& orientation,
                                          double& smallAngle);

 private:
  Rotate const& rotate() const;
};

}  // namespace Orvi
