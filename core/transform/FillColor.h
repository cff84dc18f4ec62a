#pragma once

#include "core/base/ImagePixel.h"
#include "core/model/DataModel.h"

namespace Orvi {

/// The colour around an image, when it is 8-bit RGBA, as a pixel of the model. Other
/// pixels stay as they are.
ImagePixel colorIn(DataModel const& model, ImagePixel const& color);

/// A pixel of the model as 8-bit RGBA. Other pixels stay as they are.
ImagePixel rgbaOf(DataModel const& model, ImagePixel const& color);

}  // namespace Orvi
