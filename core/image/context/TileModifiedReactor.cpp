/*
 * Keeps one atomic flag per tile of an image and raises it when a write to that tile is reported.
 */
#include "core/image/context/TileModifiedReactor.h"

#include "core/image/TiledImage.h"

namespace Orvi {

TileModifiedReactor::TileModifiedReactor(TiledImage* image) : image_(image) {
  int rows;
  image->numTiles(rows, columns_);
  flags_ =
      std::make_unique<std::atomic<bool>[]>(static_cast<std::size_t>(rows) * columns_);
  // Comes last, since `onModified` can be called from another thread at once and needs `flags_`.
  image->addReactor(this);
}

TileModifiedReactor::~TileModifiedReactor() { image_->removeReactor(this); }

void TileModifiedReactor::onModified(int row, int column) {
  flag(row, column).store(true, std::memory_order_release);
}

}  // namespace Orvi
