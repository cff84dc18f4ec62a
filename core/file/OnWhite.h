#pragma once

#include <memory>

#include "core/pipeline/RowProviderInterface.h"

namespace Orvi {

/// Colours with alpha as they look on white, all opaque: what lies hidden in clear pixels
/// would come out else, often black. Others become colours first. Light comes multiplied
/// by its alpha, and skies and flames often have none: halves and floats stay as they
/// are.
std::unique_ptr<RowProviderInterface> onWhite(std::unique_ptr<RowProviderInterface> rows);

}  // namespace Orvi
