#pragma once

#include "core/image/tiles/RowColumn.h"
#include "core/image/tiles/TileGrid.h"
#include "core/image/tiles/TilePart.h"

namespace Orvi {

class TemporaryPagingAndJobManager;
class TiledImage;

/// New pixels of a tile that come a few lines at a time. The tile keeps its old ones
/// until all are there.
class TileDraft {
 public:
  /// The caller holds the tile's write lock.
  TileDraft(TiledImage& image, Tile& tile);
  /// Drops what the tile doesn't show.
  ~TileDraft();
  TileDraft(TileDraft const&) = delete;
  TileDraft& operator=(TileDraft const&) = delete;

  /// Whole lines, next to those that came before.
  void write(TilePart const& lines, unsigned char const* pixels);
  /// The tile shows them, and what it has in its other lines.
  void show();

 private:
  void keepLines(Tile* tile, int first, int end);

  TiledImage& image_;
  RowColumn const at_;
  TileGrid::Place place_;
  TemporaryPagingAndJobManager& pageFile_;
  int first_ = 0;
  int end_ = 0;
};

}  // namespace Orvi
