/*
 * Collects a tile's new pixels in a block set aside for them. Each write stores whole lines and
 * widens the range from first_ to end_. At the end show copies the lines outside that range from
 * the tile and moves the tile to the block; without it the destructor gives the block up.
 */
#include "core/image/tiles/TileDraft.h"

#include <algorithm>

#include "core/base/DataBuffer.h"
#include "core/image/TiledImage.h"
#include "core/paging/TemporaryPagingAndJobManager.h"

namespace Orvi {

TileDraft::TileDraft(TiledImage& image, Tile& tile)
    : image_(image),
      at_(tile.at()),
      place_(image.grid_.placeForDraft(tile)),
      pageFile_(static_cast<TemporaryPagingAndJobManager&>(*place_.pager)) {}

TileDraft::~TileDraft() {
  if (!place_.isNew) return;
  TileWriteLock lock(image_.grid_, at_, false);
  image_.grid_.discardDraft(place_, lock.tile);
}

void TileDraft::write(TilePart const& lines, unsigned char const* pixels) {
  pageFile_.storeBlockPart(place_.group, place_.block, lines.line * lines.bytes,
                           lines.lines * lines.bytes, pixels);
  first_ = end_ == 0 ? lines.line : std::min(first_, lines.line);
  end_ = std::max(end_, lines.line + lines.lines);
}

void TileDraft::show() {
  withRetries([this] {
    TileWriteLock lock(image_.grid_, at_);
    keepLines(lock.tile, 0, first_);
    keepLines(lock.tile, end_, image_.tileSize().height);
    image_.grid_.moveTo(place_, false, lock.tile);
    place_.isNew = false;
  });
  image_.tilesWritten(at_, 1, false);
}

void TileDraft::keepLines(Tile* tile, int first, int end) {
  if (first == end) return;
  int const lineBytes = image_.bytesPerTileRow();
  DataBuffer pixels((end - first) * lineBytes);
  TilePart const lines{first, end - first, 0, lineBytes};
  image_.readLocked({&tile, 1}, lines, pixels.dataPtr());
  write(lines, pixels.dataPtr());
}

}  // namespace Orvi
