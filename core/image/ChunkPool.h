#pragma once

#include <memory>
#include <vector>

#include "core/base/Size.h"
#include "core/image/Chunk.h"
#include "core/image/RowColumn.h"
#include "core/image/TileModifiedReactor.h"
#include "core/runtime/MutexLock.h"

namespace Orvi {

class TiledImage;

/// The tiles that a context holds, replaced oldest first.
///
/// One thread uses it. Others only ask it to store its changes, so the lock is taken for
/// that, for exchanging chunks and for writing runs of pixels; looking pixels up needs
/// none.
class ChunkPool {
 public:
  ChunkPool();
  ~ChunkPool();
  ChunkPool(ChunkPool const&) = delete;
  ChunkPool& operator=(ChunkPool const&) = delete;

  /// `tiles` is the size of the image's grid.
  void construct(TiledImage* image, RowColumn tiles, int slots);
  /// Over a client's own pixels: `extent` is the bytes of a row and the rows.
  void construct(unsigned char* pixels, int stride, Size const& extent);

  /// Null when the tile isn't held. Reads it again when somebody else wrote it and this
  /// context didn't.
  Chunk* find(RowColumn const& tile);
  /// Makes room, then reads the tile. When changes can't be stored it throws and keeps
  /// them.
  Chunk* load(RowColumn const& tile);
  unsigned char get8(int x, int y);
  /// Stores the changes and empties the pool.
  void flushCache();
  /// Stores the changes of a chunk and forgets it. Its slot, or -1.
  int unload(Chunk* chunk);

  /// Stores the changes for another thread and leaves everything in place.
  void writeBack();

  /// The chunk that holds a byte of the image's rows, up to date.
  Chunk* chunkAt(int byteColumn, int row);

 private:
  TiledImage* image_ = nullptr;
  std::unique_ptr<MutexLock> lock_;
  std::vector<Chunk*> rowHeads_;
  std::vector<std::unique_ptr<Chunk>> slots_;
  std::unique_ptr<TileModifiedReactor> reactor_;
  Chunk* last_ = nullptr;
  int tileRowBytes_ = 0;
  int tileHeight_ = 0;
  int nextSlot_ = 0;
};

}  // namespace Orvi
