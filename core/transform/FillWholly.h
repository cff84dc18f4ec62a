#pragma once

#include <functional>
#include <memory>

#include "core/image/Image.h"
#include "core/pipeline/RowProviderInterface.h"

namespace Orvi {

/// Has `fill` consume the rows, and throws when the progress callback stopped it. A
/// client knows that he stopped the filling of his own image; half a temporary image of
/// ours would pass for a whole one.
void fillWholly(std::unique_ptr<RowProviderInterface> rows,
                std::function<void(RowProviderInterface*)> const& fill);

/// An image of all the rows, in that way.
std::unique_ptr<Image> wholeImageOf(std::unique_ptr<RowProviderInterface> rows,
                                    DataModel::TileSize tileSize);

}  // namespace Orvi
