#pragma once

#include <memory>

#include "core/base/ImagePixel.h"
#include "core/model/DataModel.h"
#include "core/pipeline/RowProviderInterface.h"

namespace Orvi {

/// The colour around an image, when it is 8-bit RGBA, as a pixel of the model. Other
/// pixels stay as they are.
ImagePixel colorIn(DataModel const& model, ImagePixel const& color);

/// A pixel of the model as 8-bit RGBA. Other pixels stay as they are.
ImagePixel rgbaOf(DataModel const& model, ImagePixel const& color);

/// Whether an 8-bit RGBA colour lets through what lies under it.
bool canBeSeenThrough(ImagePixel const& color);

/// Rows that a fill is put beside: with one that can be seen through they get an alpha,
/// as it would be black otherwise.
std::unique_ptr<RowProviderInterface> besideFill(
    std::unique_ptr<RowProviderInterface> rows, ImagePixel const& fill);

}  // namespace Orvi
