/*
 * Splits a turn into an orientation, which `orient` applies, and a remaining angle, which `Rotate`
 * shears.
 */
#include "core/transform/RotateFilter.h"

#include "core/transform/Orient.h"
#include "core/transform/OrientedRotate.h"
#include "core/transform/ShearFilter.h"

namespace Orvi {

RowProviderInterface* newRotateFilter(RowProviderInterface* input, double const& angle,
                                      ImagePixel fill, Shear::Quality quality,
                                      bool alphaAware, bool keepDataModel) {
  // A null input comes back as null, just as the refusal below does.
  if (!input || !input->isValid()) return input;
  // Tested before `orient` is handed the input, so that a refusal leaves it untouched.
  if (!canShear(*input->dataModel(), keepDataModel)) return nullptr;
  Orientation orientation;
  double smallAngle;
  OrientedRotate::getOrientationAndSmallAngle(angle, orientation, smallAngle);
  input = orient(input, orientation, fill);
  return new Rotate(
      input, smallAngle, fill,
      quality == Shear::Interpolated ? Rotate::Interpolated : Rotate::Rounded, alphaAware,
      keepDataModel);
}

}  // namespace Orvi
