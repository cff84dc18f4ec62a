#include "core/transform/ReadReduced.h"

#include <utility>

#include "core/base/ORVIException.h"
#include "core/image/TiledImage.h"

namespace Orvi {

std::unique_ptr<RowProviderInterface> readReduced(ImageRep const& image, Size const& size,
                                                  Offset const& offset,
                                                  Size const& target) {
  auto const* const tiled = dynamic_cast<TiledImage const*>(&image);
  if (!tiled || !tiled->readsFromFile()) return nullptr;
  try {
    std::unique_ptr<RowProviderInterface> rows(tiled->readFromFile(size, offset, target));
    return rows && rows->isValid() ? std::move(rows) : nullptr;
  } catch (ORVIException* thrown) {
    // The file can't be opened once more. The tiles have one that is open.
    delete thrown;
    return nullptr;
  }
}

}  // namespace Orvi
