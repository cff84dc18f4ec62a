#pragma once

#include <condition_variable>
#include <list>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

#include "core/base/Size.h"
#include "core/image/tiles/RowColumn.h"
#include "core/image/tiles/Tile.h"
#include "core/model/DataModel.h"
#include "core/runtime/MutexLock.h"

namespace Orvi {

class DelayLoadPageSystem;
class PagingSystemInterface;

/// The tiles of one image. Copies share tiles; a tile that is written while it is shared
/// is replaced by one of the grid's own. Tile positions are not checked.
class TileGrid {
 public:
  TileGrid() = default;
  TileGrid(TileGrid const&) = delete;
  TileGrid& operator=(TileGrid const&) = delete;

  // One of these makes the grid. When it throws, `destruct` is still due.

  /// Blank tiles in the default paging system.
  void construct(Size size, DataModel::TileSize tileSize,
                 DataModelAttributes::BitsPerPixel bitsPerPixel);
  /// Filled tiles in a paging system that reads them from the file.
  void construct(Size size, DataModel::TileSize tileSize,
                 DataModelAttributes::BitsPerPixel bitsPerPixel,
                 PagingSystemInterface* pager, long long const& group);
  /// Blank tiles for one thread only.
  void constructNoLocks(Size size, DataModel::TileSize tileSize,
                        DataModelAttributes::BitsPerPixel bitsPerPixel);
  /// Shares the tiles of `source`.
  void construct(TileGrid* source);
  /// Lets go of the tiles. The owner calls it before it deletes the grid.
  void destruct();

  int numTiles() const { return numTiles_; }
  /// Tile rows and columns; answers their product.
  int numTiles(RowColumn& grid) const;
  DataModel::TileSize tileSize() const { return tileSize_; }
  int bytesPerTile() const { return bytesPerTile_; }
  /// Safe only while the tile is locked, or where one thread has the image.
  Tile* tileAt(RowColumn const& at) const { return tiles_[index(at)]; }
  bool hasSharedTile() const;
  /// Where written tiles go: the group is invalid until there are any.
  void getPagingInfo(PagingSystemInterface*& pager, long long& group) const;
  /// Without locks one thread at a time uses the image.
  void setPerTileLocking(bool lock) { perTileLocking_ = lock; }
  bool perTileLocking() const { return perTileLocking_; }

  // Each claim waits, then answers the tile that is now at the position. The tile stays
  // there until the lock is released. The forms with a tile mean the tile's position.

  Tile* getReadLock(RowColumn const& at) const;
  Tile* getReadLock(Tile* tile) const { return getReadLock(tile->at()); }
  Tile* getWriteLock(RowColumn const& at) const;
  Tile* getWriteLock(Tile* tile) const { return getWriteLock(tile->at()); }
  void releaseReadLock(RowColumn const& at) const;
  void releaseWriteLock(RowColumn const& at) const;

  /// Nobody writes the tile until it is taken back: a client has it, and can take his
  /// time. Others wait for him without any tile's lock, as he may need other tiles.
  void handOut(RowColumn const& at);
  void takeBack(RowColumn const& at);

  // The caller holds the write lock; it then holds that of the tile that `tile` has
  // become. Null data makes the tile blank. When storing fails the tile is as before.

  void writeTile(RowColumn const& at, unsigned char const* data);
  void writeTile(Tile*& tile, unsigned char const* data);

  // Whole tiles one after the other, to the right or downwards. These take the locks
  // themselves.

  void writeTiles(RowColumn const& first, int count, unsigned char const* data);
  void writeColumnTiles(RowColumn const& first, int count, unsigned char const* data);

  /// Replaces a shared tile by a blank one of this grid's own. Its write lock is held,
  /// then that of the new tile.
  void unshareTile(Tile*& tile);

  /// Where a tile's new pixels are stored, before the tile says so.
  struct Place {
    PagingSystemInterface* pager;
    long long group, block;
    bool isNew;
    RowColumn at;
  };
  /// Nobody else gets that place before `moveTo` or `discard`.
  Place newPlace(Tile const& tile);
  /// The same, but a blank tile that nobody shares gives up its own block for it. The
  /// caller holds the write lock.
  Place placeForDraft(Tile& tile);
  /// `discard` for such a place: a tile that is still without a block gets it back.
  void discardDraft(Place const& place, Tile*& tile);
  /// The tile's pixels are at `place` now; a shared tile is replaced. The caller holds
  /// the write lock, then that of the tile that `tile` has become.
  void moveTo(Place const& place, bool blank, Tile*& tile);
  void discard(Place const& place);

  /// Makes the grid independent of the image file.
  void switchTilesToDefaultPager();

 private:
  friend class TileWriteLock;
  enum Access { Read, Write };

  long long index(RowColumn const& at) const {
    return static_cast<long long>(at.row) * across_ + at.column;
  }

  void setGeometry(Size size, DataModel::TileSize tileSize,
                   DataModelAttributes::BitsPerPixel bitsPerPixel);
  void makeTable(int numTiles);
  void makeTiles(PagingSystemInterface* pager, long long group, bool blank);
  Tile* lock(RowColumn const& at, Access access) const;
  /// Calls `claim`, which takes the write locks of the positions. As long as a client has
  /// one of the tiles it calls `release` and waits, without other locks either, before
  /// the next attempt.
  template <typename Claim, typename Release>
  void claimReturned(std::span<RowColumn const> positions, Claim claim,
                     Release release) const;
  void write(std::span<RowColumn const> positions, unsigned char const* data);
  Place placeFor(Tile const& tile);
  void switchTiles(RowColumn const& first, int count, DelayLoadPageSystem* delayed);
  /// The block is a tile's, or nobody's.
  void settle(Place const& place);

  Tile** tiles_ = nullptr;  // replaced under the tile's write lock and the mutex
  DataModel::TileSize tileSize_ = DataModel::TileAutomatic;
  int bytesPerTile_ = 0;
  int numTiles_ = 0;
  int down_ = 0;
  int across_ = 0;
  PagingSystemInterface* pager_ = nullptr;
  // A group goes with its last block. This one has a block more than there are tiles in
  // it, so that it stays until the grid doesn't need it.
  long long group_ = -1;              // under the mutex
  long long groupHold_ = -1;          // under the mutex
  std::vector<RowColumn> newPlaces_;  // in the group, by position; under the mutex
  PagingSystemInterface* sourcePager_ = nullptr;  // has the tiles as first filled
  std::shared_ptr<MutexLock> mutex_;  // of this grid and its copies; none without locks
  bool perTileLocking_ = true;
  mutable std::mutex handedOutLock_;
  mutable std::condition_variable takenBack_;
  std::list<RowColumn> handedOut_;  // under handedOutLock_
};

/// The write lock of a position, whatever tile comes to lie there.
class TileWriteLock {
 public:
  TileWriteLock(TileGrid const& grid, RowColumn const& at, bool waitsForClient = true)
      : tile(waitsForClient ? grid.getWriteLock(at) : grid.lock(at, TileGrid::Write)),
        grid_(grid),
        at_(at) {}
  ~TileWriteLock() { grid_.releaseWriteLock(at_); }
  TileWriteLock(TileWriteLock const&) = delete;
  TileWriteLock& operator=(TileWriteLock const&) = delete;

  Tile* tile;

 private:
  TileGrid const& grid_;
  RowColumn const at_;
};

}  // namespace Orvi
