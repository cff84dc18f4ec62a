#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "core/base/DataBuffer.h"
#include "core/model/DataModel.h"
#include "core/paging/TileMemoryBlock.h"

namespace Orvi {

class Job;
class TileDraft;
class TiledImage;

/// Some lines of the tiles along one tile row or tile column of an image, in memory.
///
/// A line is a run of the region's pixels across the whole strip. Along a tile column it
/// is an image column, turned on its way in and out: its pixels lie side by side here,
/// and who works with the lines needs to know nothing of columns.
class TileStrip {
 public:
  enum Direction : std::uint8_t { AlongRow, AlongColumn };

  /// The lines have `pixels` pixels, the first one `firstPixel` from the image's edge.
  /// `job` asks for their memory.
  TileStrip(Job& job, TiledImage const& image, Direction direction, int firstPixel,
            int pixels);
  ~TileStrip();

  int tiles() const { return tiles_; }
  /// Lines of a tile; a strip has as many.
  int edge() const { return edge_; }

  /// Makes sure of memory for lines of a strip.
  void enter(int strip);
  /// Lets go of the lines and of the job's memory.
  void leave();
  /// Lines there is memory for.
  int capacity() const { return capacity_; }

  /// Holds lines of the strip from now on, without reading them: `from` and as many as
  /// there is memory for on the way to `to`, which can lie on either side.
  void hold(int from, int to);
  void holdNothing() { lines_ = 0; }
  bool holds(int strip, int line) const {
    return strip == strip_ && line >= firstLine_ && line < firstLine_ + lines_;
  }

  void read();
  /// In place of reading, where the held lines up to `last` will be drawn from end to
  /// end: what lies behind them and behind the image's end gets the clear colour.
  void clearBehind(int last);
  /// Writes held lines, and nothing beside them. Tiles that don't have pixels of their
  /// own yet show them only after `finish`.
  void write(TiledImage& image, int first, int last);
  void finish();

  /// Calls `piece(pixels, offset, position, count)` for each tile that the line crosses:
  /// pixel `position` of the line is pixel `offset` of `pixels`.
  template <typename Piece>
  void forPieces(int line, Piece piece) const {
    int position = 0;
    int offset = start_;
    for (int tile = 0; tile < tiles_; ++tile) {
      int const end = tile == tiles_ - 1 ? end_ : edge_;
      piece(at(tile, line), offset, position, end - offset);
      position += end - offset;
      offset = 0;
    }
  }

 private:
  unsigned char* at(int tile, int line) const {
    return data_ + (std::int64_t{tile} * lines_ + line - firstLine_) * lineBytes_;
  }
  /// Takes memory for the few lines that are fastest to hold at once, or for fewer where
  /// tile memory is short. False when the strip needs that of whole tiles.
  bool useHandful(int strip);
  void useMemory(TileMemoryBlock const& block);
  void useOwnMemory(int lines);
  void writeRows(TiledImage& image, int line, int lines);
  void writeColumns(TiledImage& image, int column, int columns);
  struct Run {
    int first, count;
  };
  /// The pixels of a tile's line that are the region's, or no part of the image.
  Run covered(int tile) const;
  /// The rows of a tile that the region's columns cross.
  void crossedRows(int tile, int& first, int& count) const;
  int bytesOf(int pixels) const {
    return static_cast<int>(std::int64_t{pixels} * bits_ / 8);
  }
  int rowsTurnedAtOnce() const;
  unsigned char* turningRoom(int numBytes);

  Job& job_;
  TiledImage const& image_;
  Direction direction_;
  DataModel::BitsPerPixel bitsPerPixel_;
  int bits_;
  int edge_;
  int lineBytes_;  // of one tile
  int firstTile_;
  int tiles_;
  int start_;        // first pixel in the first tile
  int end_;          // after the last pixel in the last tile
  bool toImageEnd_;  // what follows in the last tile is no part of the image
  int unit_;         // lines come in multiples of it: whole bytes of columns

  bool hasJobMemory_ = false;
  int capacity_ = 0;
  unsigned char* data_ = nullptr;
  DataBuffer own_;
  DataBuffer turning_;

  int strip_ = -1;
  int firstLine_ = 0;
  int lines_ = 0;
  std::vector<std::unique_ptr<TileDraft>> drafts_;  // a tile each, none if it needs none
};

}  // namespace Orvi
