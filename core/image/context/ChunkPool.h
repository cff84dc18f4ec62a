#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "core/base/Size.h"
#include "core/image/context/Chunk.h"
#include "core/image/context/TileModifiedReactor.h"
#include "core/image/tiles/RowColumn.h"
#include "core/runtime/MutexLock.h"

namespace Orvi {

class TiledImage;

/// The tiles that a context holds, replaced oldest first.
///
/// One thread uses it. Others only ask it to store its changes: the lock is there for
/// that. It is taken to exchange chunks and to write runs of pixels; looking pixels up
/// and writing single ones goes without.
class ChunkPool {
 public:
  ChunkPool();
  /// Drops changes: whoever wants them calls `flushCache` first, which can fail.
  ~ChunkPool();
  ChunkPool(ChunkPool const&) = delete;
  ChunkPool& operator=(ChunkPool const&) = delete;

  /// `tiles` is the size of the image's grid.
  void construct(TiledImage* image, RowColumn const& tiles, int slots);
  /// Over a client's own pixels: `extent` is the bytes of a row and the rows.
  void construct(unsigned char* pixels, int stride, Size const& extent);

  /// Null when the tile isn't held.
  Chunk* find(RowColumn const& tile);
  /// Stores the changes of the chunk that makes room. When that fails it keeps them and
  /// throws.
  Chunk* load(RowColumn const& tile);
  /// The chunk with a byte of the image's rows, up to date.
  Chunk& chunkAt(int byteColumn, int row) {
    if (last_ && last_->contains(byteColumn, row) && last_->isCurrent()) return *last_;
    return seek(byteColumn, row);
  }
  /// Bytes of the chunk used last; null when they aren't all there.
  unsigned char const* atHand(int byteColumn, int row, int count) const {
    if (!last_ || !last_->contains(byteColumn, row) || !last_->isCurrent())
      return nullptr;
    int const left = last_->firstByte + last_->rowBytes - byteColumn;
    return left >= count ? last_->at(byteColumn, row) : nullptr;
  }
  unsigned char get8(int x, int y) { return *chunkAt(x, y).at(x, y); }
  /// Stores the changes and empties the pool.
  void flushCache();
  /// Stores the changes of a chunk and forgets it. Its slot, or -1.
  int unload(Chunk* chunk);

  /// Stores the changes for another thread and leaves everything in place.
  void writeBack();
  /// Gives up the chunks that have changes.
  std::vector<std::unique_ptr<Chunk>> takeModified();
  /// Lets go of the image, and of the changes.
  void detach();

  /// Keeps a tile from being written until `releaseTile`. One at a time.
  void holdTile(RowColumn const& tile);
  void releaseTile();

  /// Taken while runs of pixels are written.
  MutexLock* lock() const { return lock_.get(); }

 private:
  Chunk& seek(int byteColumn, int row);
  Chunk* findInRow(RowColumn const& tile) const;
  void exchange(RowColumn const& tile);
  void refresh(Chunk& chunk);
  void store(Chunk& chunk);
  void read(Chunk& chunk, RowColumn const& tile);
  int forget(Chunk& chunk);

  TiledImage* image_ = nullptr;
  std::unique_ptr<MutexLock> lock_;
  std::unique_ptr<TileModifiedReactor> reactor_;
  std::vector<Chunk*> rowHeads_;               // under lock_
  std::vector<std::unique_ptr<Chunk>> slots_;  // under lock_
  std::optional<RowColumn> heldTile_;          // under lock_
  Chunk* last_ = nullptr;
  int tileRowBytes_ = 0;
  int tileHeight_ = 0;
  int nextSlot_ = 0;
};

}  // namespace Orvi
