#include "core/transform/RotateFilter.h"

#include "core/transform/Rotate.h"

namespace Orvi {

RowProviderInterface* newRotateFilter(RowProviderInterface* input, double const& angle,
                                      ImagePixel fill, Shear::Quality quality,
                                      bool alphaAware, bool keepDataModel) {
  return new Rotate(input, angle, fill, Rotate::Quality(quality), alphaAware,
                    keepDataModel);
}

}  // namespace Orvi
