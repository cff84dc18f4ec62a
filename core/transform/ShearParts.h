#pragma once

#include <optional>

#include "core/base/ImagePixel.h"
#include "core/pipeline/ImageFilter.h"

namespace Orvi {

/// How far row `y` of `height` rows is moved: from the first row on for a positive shear,
/// from the last one for a negative.
inline double displacement(double shear, double y, int height) {
  return shear * (shear < 0 ? y - height + 1 : y);
}

/// Makes of the fill what the rows' filters, if any, have made of their pixels.
void convertFill(RowProviderInterface const& rows, ImagePixel& fill);

/// What a factory of shears makes of an 8-bit RGBA fill: a pixel of the model that it
/// shears rows in. Those filters that know only their own pixels have left it as it was.
/// Null for other fills, which a shear takes as they are.
std::optional<ImagePixel> displayedFill(RowProviderInterface const& rows,
                                        DataModel const& sheared, ImagePixel fill);

/// The fill as a pixel of the model. When it is of another kind, this throws with the
/// name of the class; without one it is taken as it is.
ImagePixel fillOf(DataModel const& model, ImagePixel fill, char const* className);

}  // namespace Orvi
