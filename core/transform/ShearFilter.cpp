#include "core/transform/ShearFilter.h"

namespace Orvi {

RowProviderInterface* newXShearFilter(RowProviderInterface*, double const&, ImagePixel,
                                      Shear::Quality, bool, bool) {
  return nullptr;
}

RowProviderInterface* newYShearFilter(RowProviderInterface*, double const&, ImagePixel,
                                      Shear::Quality, bool, bool) {
  return nullptr;
}

}  // namespace Orvi
