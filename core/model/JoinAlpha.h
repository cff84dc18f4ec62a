#pragma once

#include "core/model/DataModel.h"
#include "core/pipeline/RowProviderInterface.h"

namespace Orvi {

/// Rows of `input` for an image of `model`: opaque where the image has an alpha and the
/// rows have none, since their fourth channel can hold anything; otherwise the input
/// itself. Stands after any model conversion. The answer owns the input, which is deleted
/// when this throws.
RowProviderInterface* joinAlpha(RowProviderInterface* input, DataModel const& model);

}  // namespace Orvi
