/*
 * Splits a turn in two: an exact one by `orient` and a small one by `Rotate`, which becomes the
 * input of this filter. Rows and positions are passed on to that `Rotate`. The static methods find
 * the split for given axes or an angle.
 */
#include "core/transform/OrientedRotate.h"

#include "core/transform/Orient.h"
#include "core/transform/ShearFilter.h"

namespace Orvi {

OrientedRotate::OrientedRotate(RowProviderInterface* input, Orientation orientation,
                               double const& angle, ImagePixel fill,
                               Rotate::Quality quality, bool alphaAware,
                               bool keepDataModel) {
  // Checked before `orient` takes the input, so that the caller still owns it when this throws.
  if (!canShear(*input->dataModel(), keepDataModel))
    throw new ImageFilterException(AsciiStringBuffer("No valid inputs"),
                                   ImageFilterException::NoValidInputs);
  input = orient(input, orientation, fill);
  input = new Rotate(input, angle, fill, quality, alphaAware, keepDataModel);
  connectInput(input);
  init(input->size());
}

void OrientedRotate::getNextRow(DataBuffer& row) { input(0)->getNextRow(row); }

int OrientedRotate::rowsRemaining() { return input(0)->rowsRemaining(); }

void OrientedRotate::transform(Point2d& point) const { rotate().transform(point); }

void OrientedRotate::transform(Offset& point) const { rotate().transform(point); }

ImagePixel const& OrientedRotate::fill() const { return rotate().fill(); }

Rotate const& OrientedRotate::rotate() const {
  return dynamic_cast<Rotate const&>(*input(0));
}

void OrientedRotate::getOrientationAndSmallAngle(Vector2d const& xAxis,
                                                 Vector2d const& yAxis,
                                                 Orientation& orientation,
                                                 double& smallAngle) {
  Vector2d const nearest = xAxis.getOrthoVector();
  smallAngle = nearest.angleTo(xAxis);
  // `angleTo` gives no sign, so the turn is tried. An x axis at 80 degrees is 10 from (0, 1);
  // turning by +10 leads to 100, so the angle becomes -10.
  if (!Vector2d(nearest).rotate(smallAngle).isCodirectionalTo(xAxis))
    smallAngle = -smallAngle;

  // The y axis can lie on either side: then the image is mirrored.
  Vector2d side = nearest.perpVector();
  if (yAxis.dotProduct(side) < 0) side.negate();
  // A quarter turn has the x axis (0, 1) and the y axis (-1, 0), so side.x is negative: turned
  // right. With the x axis (-1, 0) and the y axis (0, 1) the image is mirrored.
  if (nearest.x > 0)
    orientation = side.y > 0 ? OrientationTopDown : OrientationUpsideDown;
  else if (nearest.x < 0)
    orientation = side.y > 0 ? OrientationMirrored : OrientationHalfTurn;
  else if (nearest.y > 0)
    orientation = side.x > 0 ? OrientationTransposed : OrientationTurnedRight;
  else
    orientation = side.x > 0 ? OrientationTurnedLeft : OrientationTransverse;
}

void OrientedRotate::getOrientationAndSmallAngle(double const& angle,
                                                 Orientation& orientation,
                                                 double& smallAngle) {
  // A plain angle never mirrors, as both axes turn alike: 180 degrees give the half turn.
  getOrientationAndSmallAngle(Vector2d(1, 0).rotate(angle), Vector2d(0, 1).rotate(angle),
                              orientation, smallAngle);
}

}  // namespace Orvi
