#pragma once

#include "core/base/ImagePixel.h"
#include "core/pipeline/RowProviderInterface.h"
#include "core/transform/Shear.h"

namespace Orvi {

/// The input turned by any angle, in radians and clockwise as displayed: the answer owns
/// it. An input that isn't valid is answered as it is. Null when its data model can't be
/// sheared; then the input is untouched and the caller's. What throws has deleted the
/// input, except an `ImageFilterException` with "No valid inputs".
///
/// For the fill and the last two see `newXShearFilter`. Without `keepDataModel` colours
/// get an alpha beside a fill that can be seen through.
RowProviderInterface* newRotateFilter(RowProviderInterface* input, double const& angle,
                                      ImagePixel fill, Shear::Quality quality,
                                      bool alphaAware, bool keepDataModel);

}  // namespace Orvi
