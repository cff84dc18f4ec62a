#pragma once

#include <memory>

#include "core/model/DataModel.h"
#include "core/pipeline/RowProviderInterface.h"

namespace Orvi {

/// Transparent rows as they look on white, for an image of the model `wanted` that has no
/// alpha: what lies hidden in clear pixels would come out as colours else, often black.
/// Other pixels than colours of 8 or 16 bits a channel stay as they are where the image
/// has the same: sprites need the key colour of their palette.
std::unique_ptr<RowProviderInterface> onWhite(std::unique_ptr<RowProviderInterface> rows,
                                              DataModel const& wanted);

}  // namespace Orvi
