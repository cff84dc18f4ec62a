#pragma once

#include "core/base/ImagePixel.h"
#include "core/pipeline/RowProviderInterface.h"
#include "core/transform/Shear.h"

namespace Orvi {

/// A vertical shear that would keep more than this of its input uses a temporary image.
inline constexpr int mostWindowBytes = 30 << 20;

/// Whether there are shears for rows of the model, or for what they are converted to.
bool canShear(DataModel const& model, bool keepDataModel);

/// A horizontal shear that owns the input, or null when its data model has none; then the
/// input is untouched and the caller's. What throws has deleted the input, except an
/// `ImageFilterException` with "No valid inputs".
///
/// The fill is a pixel of the input, or 8-bit RGBA unless that is bare data.
///
/// `alphaAware` shears a grey input that has translucent entries as RGBA. Without
/// `keepDataModel` colour inputs are first converted to 8-bit RGBA or grey.
RowProviderInterface* newXShearFilter(RowProviderInterface* input, double const& shear,
                                      ImagePixel fill, Shear::Quality quality,
                                      bool alphaAware, bool keepDataModel);

/// The same for a vertical shear: column x sinks by about `shear` * x.
RowProviderInterface* newYShearFilter(RowProviderInterface* input, double const& shear,
                                      ImagePixel fill, Shear::Quality quality,
                                      bool alphaAware, bool keepDataModel);

}  // namespace Orvi
