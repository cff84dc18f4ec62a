#pragma once

#include <memory>

#include "core/base/ImagePixel.h"
#include "core/model/DataModel.h"
#include "core/pipeline/RowProviderInterface.h"

namespace Orvi {

/// Whether `convertRows` finds a way for rows of the model.
bool canConvertRows(DataModel const& model, DataModel const& wanted);

/// The input as rows of the wanted model, converted in at most one step. Null when no
/// conversion exists: then the caller still has the input. When this throws, the input is
/// deleted.
std::unique_ptr<RowProviderInterface> convertRows(
    std::unique_ptr<RowProviderInterface>& input, DataModel const& wanted);

/// A pixel of one model as a pixel of another, the way rows are converted. Zero when no
/// conversion exists.
ImagePixel convertPixel(ImagePixel const& pixel, DataModel const& from,
                        DataModel const& wanted);

}  // namespace Orvi
