#pragma once

#include <cstdint>
#include <memory>

#include "core/base/DataBuffer.h"
#include "core/base/ImagePixel.h"
#include "core/image/RowColumn.h"
#include "core/image/TilePart.h"
#include "core/paging/TileMemoryBlock.h"

namespace Orvi {

class TiledImage;

/// Some lines of the tiles along one tile row or tile column of an image, in memory.
///
/// A line is a row of pixels across the whole strip. Along a tile column it is an image
/// column, turned on its way in and out, so that its pixels lie side by side there too
/// and whoever works with the lines needs to know nothing of columns.
class TileStrip {
 public:
  enum Direction : std::uint8_t { AlongRow, AlongColumn };

  /// `tiles` of them, the first at `firstTile` in the strip's direction.
  TileStrip(TiledImage const& image, Direction direction, int firstTile, int tiles);

  /// Takes over as many lines as fit into the block, or into memory of its own when the
  /// block is too small for any. Answers their number, at most the edge of a tile.
  int setMemory(TileMemoryBlock const* block);
  int capacity() const { return capacity_; }

  /// The strip and the lines of it that are held from now on; nothing is read yet.
  void setLines(int strip, int firstLine, int lines);
  void setEmpty() { lines_ = 0; }
  bool holds(int strip, int line) const {
    return strip == strip_ && line >= firstLine_ && line < firstLine_ + lines_;
  }

  /// Reads the held lines from `fromLine` on, `lines` of them, of some of the tiles.
  void read(int firstTile, int tiles, int fromLine, int lines);
  /// Fills them with the image's clear colour.
  void clear(int firstTile, int tiles, int fromLine, int lines);
  /// Writes all held lines of all tiles to the image.
  void write(TiledImage& image);

  /// Where a held line crosses a tile.
  unsigned char* line(int tile, int line);

 private:
  RowColumn tileAt(int tile) const;
  unsigned char* bounce(std::int64_t bytes);

  TiledImage const& image_;
  Direction const direction_;
  int const firstTile_;
  int const tiles_;
  int edge_;
  int bitsPerPixel_;
  /// Bytes of a tile's line.
  int lineBytes_;

  int capacity_ = 0;
  unsigned char* data_ = nullptr;
  std::unique_ptr<DataBuffer> own_;
  std::unique_ptr<DataBuffer> bounce_;

  int strip_ = -1;
  int firstLine_ = 0;
  int lines_ = 0;
};

}  // namespace Orvi
