/*
 * Keeps an image's tiles as an array of pointers to reference-counted records, whose pixels lie as
 * blocks of a group in a paging system. Copies of a grid share the records, and a write to a
 * shared tile, or to one whose group can't be written, goes to a new block: placeFor() picks it,
 * the pixels are stored, and moveTo() makes it the tile's. Readers and writers claim the tile's
 * own lock first; the mutex, which copies share, covers just short looks at the array and at the
 * grid's group.
 */
#include "core/image/TileGrid.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <new>
#include <utility>
#include <vector>

#include "core/base/DataBuffer.h"
#include "core/image/ImageConstructionException.h"
#include "core/paging/DelayLoadPageSystem.h"
#include "core/paging/DirectReadPagingSystem.h"
#include "core/paging/TemporaryFilePagingSystemInterface.h"
#include "core/session/AutoMutexLocker.h"
#include "core/session/ORVISession.h"

namespace Orvi {

namespace {

constexpr int maximumTilesAcross = 65535;  // a tile's position has 16 bits each way

/// The paging systems only read what is stored.
unsigned char* toStore(unsigned char const* data) {
  return const_cast<unsigned char*>(data);
}

/// Stores tiles that lie one after the other, those of a group at once.
template <typename Place>
void storeRuns(std::span<Place const> places, int bytesPerTile,
               unsigned char const* data) {
  std::vector<long long> blocks;
  // A run ends where the pager or the group changes. Places in groups 5, 5 and 7 give two calls,
  // the second with data that starts at 2 * bytesPerTile.
  for (std::size_t first = 0, next; first < places.size(); first = next) {
    blocks.clear();
    for (next = first;
         next < places.size() && places[next].pager == places[first].pager &&
         places[next].group == places[first].group;
         ++next)
      blocks.push_back(places[next].block);
    places[first].pager->storeBlocks(places[first].group, blocks.data(),
                                     static_cast<int>(blocks.size()),
                                     toStore(data) + first * bytesPerTile);
  }
}

}  // namespace

void TileGrid::setGeometry(Size size, DataModel::TileSize tileSize,
                           DataModelAttributes::BitsPerPixel bitsPerPixel) {
  int edge = 0, height = 0;
  DataModel::tileSize(tileSize, edge, height);
  // Rounds up, so a partly filled last column gets tiles of full size: a width of 130 with an edge
  // of 64 gives (130 + 63) / 64 = 3. The sum is 64 bits wide, as it could overflow an int.
  long long const across = (static_cast<long long>(size.width) + edge - 1) / edge;
  long long const down = (static_cast<long long>(size.height) + edge - 1) / edge;
  // The product is tested as well, because numTiles_ is an int and 65535 * 65535 wouldn't fit.
  if (across > maximumTilesAcross || down > maximumTilesAcross ||
      across * down > std::numeric_limits<int>::max())
    throw new ImageConstructionException(AsciiStringBuffer("TiledImage::construct"),
                                         ImageConstructionException::InvalidSize);
  tileSize_ = tileSize;
  bytesPerTile_ = DataModel::bytesPerRow(edge, bitsPerPixel) * edge;
  across_ = static_cast<int>(across);
  down_ = static_cast<int>(down);
  pager_ = ORVISession::Session()->defaultPagingSystem();
  // The grid has no group for rewritten tiles yet; newPlace() makes one when it is first needed,
  // and destruct() tests for this value.
  group_ = groupHold_ = pager_->invalidGroupId();

  long long const numBytes = across * down * static_cast<long long>(sizeof(Tile*));
  // The session's allocate() takes an unsigned int, so a larger number would be cut off by the
  // cast below.
  if (numBytes > std::numeric_limits<unsigned int>::max()) throw std::bad_alloc();
  tiles_ = static_cast<Tile**>(
      ORVISession::Session()->allocate(static_cast<unsigned int>(numBytes)));
  if (!tiles_) throw std::bad_alloc();
  // Null entries tell destruct() which positions makeTiles() never reached when it was
  // interrupted.
  std::memset(tiles_, 0, numBytes);
  numTiles_ = across_ * down_;
}

// Fills the array row by row, which is the order that switchTilesToDefaultPager() counts back
// from. A tile enters the array only once it has its block, so a failure in newBlock() leaves no
// entry without one.
void TileGrid::makeTiles(PagingSystemInterface* pager, long long group, bool blank) {
  Tile** next = tiles_;
  for (int row = 0; row < down_; ++row)
    for (int column = 0; column < across_; ++column) {
      auto tile = std::make_unique<Tile>(row, column);
      tile->setPageInfo(pager, group, pager->newBlock(group, row, column));
      tile->setBlank(blank);
      *next++ = tile.release();
    }
}

void TileGrid::construct(Size size, DataModel::TileSize tileSize,
                         DataModelAttributes::BitsPerPixel bitsPerPixel) {
  mutex_.reset(ORVISession::Session()->runTime()->newMutexLock());
  setGeometry(size, tileSize, bitsPerPixel);
  long long const group = pager_->newGroup(down_, across_, bytesPerTile_);
  if (pager_->isInvalidGroupId(group))
    throw new ImageConstructionException(AsciiStringBuffer("TiledImage::construct"),
                                         ImageConstructionException::NoRoom);
  sourcePager_ = pager_;
  // The group goes with its last block, so it needs one until there are tiles.
  long long const hold = pager_->newBlock(group, 0, 0);
  try {
    makeTiles(pager_, group, true);
  } catch (...) {
    // Tiles that were already made keep their blocks, and with them the group, until destruct()
    // deletes them.
    pager_->deleteBlock(group, hold);
    throw;
  }
  pager_->deleteBlock(group, hold);
}

void TileGrid::construct(Size size, DataModel::TileSize tileSize,
                         DataModelAttributes::BitsPerPixel bitsPerPixel,
                         PagingSystemInterface* pager, long long const& group) {
  try {
    mutex_.reset(ORVISession::Session()->runTime()->newMutexLock());
    setGeometry(size, tileSize, bitsPerPixel);
    sourcePager_ = pager;
    // Not blank: the pixels can be had from the given pager, so a read has to fetch them and not
    // fill in the clear colour.
    makeTiles(pager, group, false);
  } catch (...) {
    // Without a tile nobody else lets go of the group.
    if (!tiles_ || !tiles_[0]) pager->deleteBlock(group, 0);
    throw;
  }
}

// Without perTileLocking_, lock() hands out tiles at once and the release methods do nothing. The
// null sourcePager_ makes switchTilesToDefaultPager() return early.
void TileGrid::constructNoLocks(Size size, DataModel::TileSize tileSize,
                                DataModelAttributes::BitsPerPixel bitsPerPixel) {
  construct(size, tileSize, bitsPerPixel);
  mutex_.reset();
  sourcePager_ = nullptr;
  perTileLocking_ = false;
}

void TileGrid::construct(TileGrid* source) {
  // Both grids need the same mutex, because lock() creates and compares the lock_ of tiles that
  // they share.
  mutex_ = source->mutex_;
  if (!mutex_) mutex_.reset(ORVISession::Session()->runTime()->newMutexLock());
  tileSize_ = source->tileSize_;
  bytesPerTile_ = source->bytesPerTile_;
  across_ = source->across_;
  down_ = source->down_;
  pager_ = source->pager_;
  // The source's group isn't taken over. The first tile that this copy has to rewrite gets it a
  // group of its own.
  group_ = groupHold_ = pager_->invalidGroupId();
  sourcePager_ = source->sourcePager_;
  std::size_t const numBytes = sizeof(Tile*) * source->numTiles_;
  tiles_ = static_cast<Tile**>(
      ORVISession::Session()->allocate(static_cast<unsigned int>(numBytes)));
  if (!tiles_) throw std::bad_alloc();
  std::memset(tiles_, 0, numBytes);
  numTiles_ = source->numTiles_;
  for (int row = 0, i = 0; row < down_; ++row)
    for (int column = 0; column < across_; ++column, ++i) {
      RowColumn const at(row, column);
      // No tile is shared while it is being written.
      tiles_[i] = source->getReadLock(at);
      tiles_[i]->addReference();
      source->releaseReadLock(at);
    }
}

void TileGrid::destruct() {
  for (int i = 0; i < numTiles_; ++i) {
    Tile* const tile = tiles_[i];
    // A count above zero means that another grid still uses the tile and its block.
    if (!tile || tile->decrementReference() != 0) continue;
    tile->pager_->deleteBlock(tile->group_, tile->block_);
    delete tile;
  }
  if (pager_ && !pager_->isInvalidGroupId(group_))
    pager_->deleteBlock(group_, groupHold_);
  if (tiles_) ORVISession::Session()->deallocate(tiles_);
  tiles_ = nullptr;
  numTiles_ = 0;
  pager_ = nullptr;
}

int TileGrid::numTiles(RowColumn& grid) const {
  grid = {down_, across_};
  return numTiles_;
}

bool TileGrid::hasSharedTile() const {
  AutoMutexLocker const locker(mutex_.get());
  return std::any_of(tiles_, tiles_ + numTiles_,
                     [](Tile const* tile) { return tile->numReferences() > 1; });
}

void TileGrid::getPagingInfo(PagingSystemInterface*& pager, long long& group) const {
  AutoMutexLocker const locker(mutex_.get());
  pager = pager_;
  group = group_;
}

// Claims the tile's lock and then checks that the tile is still the one in the array. Suppose a
// reader waits for lock L1 of tile T1 while a writer puts T2 with L2 in its place: the reader gets
// L1, sees that T2 has another lock, lets go and starts again with L2.
Tile* TileGrid::lock(RowColumn const& at, Access access) const {
  if (!perTileLocking_) return tileAt(at);
  for (;;) {
    std::shared_ptr<ReadManyWriteOneLock> lock;
    {
      AutoMutexLocker const locker(mutex_.get());
      std::shared_ptr<ReadManyWriteOneLock>& ofTile = tileAt(at)->lock_;
      if (!ofTile)
        ofTile.reset(ORVISession::Session()->runTime()->newReadManyWriteOneLock());
      // This copy keeps the lock alive even if the tile is deleted while we wait for it.
      lock = ofTile;
    }
    // Nobody waits with the mutex in hand. Meanwhile the tile can be replaced.
    access == Read ? lock->claimRead(0) : lock->claimWrite(0);
    {
      AutoMutexLocker const locker(mutex_.get());
      Tile* const tile = tileAt(at);
      if (tile->lock_ == lock) return tile;
    }
    access == Read ? lock->releaseRead() : lock->releaseWrite();
  }
}

Tile* TileGrid::getReadLock(RowColumn const& at) const { return lock(at, Read); }

Tile* TileGrid::getWriteLock(RowColumn const& at) const { return lock(at, Write); }

void TileGrid::releaseReadLock(RowColumn const& at) const {
  if (!perTileLocking_) return;
  // Once the lock is released the tile can go, and its reference to the lock with it.
  std::shared_ptr<ReadManyWriteOneLock> const lock = tileAt(at)->lock_;
  if (lock) lock->releaseRead();
}

void TileGrid::releaseWriteLock(RowColumn const& at) const {
  if (!perTileLocking_) return;
  // After moveTo() has replaced the tile, this finds the new tile's lock, which moveTo() claimed
  // for the writer; the old one was released there.
  std::shared_ptr<ReadManyWriteOneLock> const lock = tileAt(at)->lock_;
  if (lock) lock->releaseWrite();
}

// Gets a block in the grid's own group. A new group is needed when there is none yet, or when the
// tile already lies in it: the grid wrote the tile, was then copied, and now writes it again.
TileGrid::Place TileGrid::newPlace(Tile const& tile) {
  AutoMutexLocker const locker(mutex_.get());
  bool const taken = tile.pager_ == pager_ && tile.group_ == group_;
  if (taken || pager_->isInvalidGroupId(group_)) {
    // A group has one block a position, and the shared tile keeps its own.
    long long const group = pager_->newGroup(down_, across_, bytesPerTile_);
    long long const hold = pager_->newBlock(group, 0, 0);
    // Tiles that lie in the former group keep it with their blocks; only the grid's placeholder
    // goes.
    if (!pager_->isInvalidGroupId(group_)) pager_->deleteBlock(group_, groupHold_);
    group_ = group;
    groupHold_ = hold;
  }
  return {pager_, group_, pager_->newBlock(group_, tile.row_, tile.column_), true};
}

// The caller holds the tile's write lock. As a copy of the grid takes the read lock before it adds
// its reference, a count of 1 stays 1 until the write is finished.
TileGrid::Place TileGrid::placeFor(Tile const& tile) {
  if (tile.numReferences() > 1 || !tile.pager_->isWriteable(tile.group_))
    return newPlace(tile);
  return {tile.pager_, tile.group_, tile.block_, false};
}

void TileGrid::discard(Place const& place) {
  // A place that isn't new is the block the tile uses now, which has to outlive a failed write.
  if (place.isNew) place.pager->deleteBlock(place.group, place.block);
}

// Makes the place the tile's once its pixels are stored. A tile overwritten in place changes just
// its blank flag, an unshared one is pointed to the new block, and a shared one is left to the
// others while this grid gets a record of its own. In that last case the caller's pointer changes
// too.
void TileGrid::moveTo(Place const& place, bool blank, Tile*& tile) {
  if (!place.isNew) {
    tile->blank_ = blank;
    return;
  }
  if (tile->numReferences() == 1) {
    Place const old{tile->pager_, tile->group_, tile->block_, true};
    tile->setPageInfo(place.pager, place.group, place.block);
    tile->blank_ = blank;
    discard(old);
    return;
  }
  auto own = std::make_unique<Tile>(tile->at());
  own->setPageInfo(place.pager, place.group, place.block);
  own->blank_ = blank;
  std::shared_ptr<ReadManyWriteOneLock> oldLock;
  if (perTileLocking_) {
    own->lock_.reset(ORVISession::Session()->runTime()->newReadManyWriteOneLock());
    // Claimed before the tile enters the array, so whoever finds it there waits until the caller
    // releases the write lock.
    own->lock_->claimWrite(0);
    oldLock = tile->lock_;
  }
  Tile* const shared = tile;
  {
    AutoMutexLocker const locker(mutex_.get());
    tiles_[index(shared->at())] = tile = own.release();
  }
  // The other grids can have let go since the count was looked at, which makes this the last
  // reference.
  if (shared->decrementReference() == 0) {
    discard({shared->pager_, shared->group_, shared->block_, true});
    delete shared;
  }
  // Wakes those who wait for the old tile. In this grid they find another tile in the array and
  // try again.
  if (oldLock) oldLock->releaseWrite();
}

void TileGrid::writeTile(RowColumn const& at, unsigned char const* data) {
  Tile* tile = tileAt(at);
  writeTile(tile, data);
}

void TileGrid::writeTile(Tile*& tile, unsigned char const* data) {
  Place const place = placeFor(*tile);
  try {
    // Storing comes before moveTo(), so that a failure leaves the tile with its former block. Null
    // data stores nothing and makes the tile blank.
    if (data) place.pager->storeBlock(place.group, place.block, toStore(data));
    moveTo(place, !data, tile);
  } catch (...) {
    discard(place);
    throw;
  }
}

// A shared tile comes out blank, as its pixels aren't copied; a caller who needs them has to read
// them first.
void TileGrid::unshareTile(Tile*& tile) {
  if (tile->numReferences() > 1) writeTile(tile, nullptr);
}

void TileGrid::write(std::span<RowColumn const> positions, unsigned char const* data) {
  // Everybody who takes several locks goes to the right and downwards.
  std::vector<Tile*> tiles;
  std::vector<Place> places;
  // Room is made beforehand so that push_back can't fail after a lock was claimed, which would
  // leave that lock out of reach of release().
  tiles.reserve(positions.size());
  places.reserve(positions.size());
  // Counts the tiles that already own their places. After a failure only the places from here on
  // are discarded.
  std::size_t done = 0;
  auto const release = [&] {
    for (std::size_t i = 0; i < tiles.size(); ++i) releaseWriteLock(positions[i]);
  };
  try {
    for (RowColumn const& at : positions) {
      tiles.push_back(getWriteLock(at));
      places.push_back(placeFor(*tiles.back()));
    }
    storeRuns(std::span<Place const>(places), bytesPerTile_, data);
    for (; done < tiles.size(); ++done) moveTo(places[done], false, tiles[done]);
  } catch (...) {
    for (std::size_t i = done; i < places.size(); ++i) discard(places[i]);
    release();
    throw;
  }
  release();
}

// The data holds whole tiles one after the other: from {2, 3}, a count of 3 fills {2, 3}, {2, 4}
// and {2, 5}.
void TileGrid::writeTiles(RowColumn const& first, int count, unsigned char const* data) {
  std::vector<RowColumn> positions;
  for (int i = 0; i < count; ++i) positions.emplace_back(first.row, first.column + i);
  write(positions, data);
}

void TileGrid::writeColumnTiles(RowColumn const& first, int count,
                                unsigned char const* data) {
  std::vector<RowColumn> positions;
  for (int i = 0; i < count; ++i) positions.emplace_back(first.row + i, first.column);
  write(positions, data);
}

// Moves what still has to be read from the image file to the default pager, so that the file can
// be closed afterwards. Grids with another source have nothing to move.
void TileGrid::switchTilesToDefaultPager() {
  auto* const delayed = dynamic_cast<DelayLoadPageSystem*>(sourcePager_);
  if (!delayed && !dynamic_cast<DirectReadPagingSystem*>(sourcePager_)) return;
  ORVISession& session = *ORVISession::Session();
  DataBuffer pixels;
  for (int i = 0; i < numTiles_; ++i) {
    if (delayed && session.hasRegisteredCallback())
      session.progressCallback()->onProcessRow(i, numTiles_);
    // With 3 tiles across, i = 7 is row 2, column 1.
    RowColumn const at(i / across_, i % across_);
    Tile* const tile = getWriteLock(at);
    try {
      // Tiles rewritten since, or moved already through a grid that shares them, lie elsewhere and
      // are passed over.
      if (tile->pager_ == sourcePager_) {
        if (pixels.numBytes() == 0) pixels.setSize(bytesPerTile_);
        // The tile stays shared: its pixels are the same for everybody.
        if (delayed && delayed->isWriteable(tile->group_)) {
          long long group, block;
          delayed->getDefaultPagerGroupId(tile->group_, group);
          delayed->moveBlockToDefaultPager(tile->group_, tile->block_, pixels.dataPtr(),
                                           block);
          tile->setPageInfo(pager_, group, block);
        } else {
          Place const place = newPlace(*tile);
          try {
            if (!tile->blank_) {
              sourcePager_->getBlock(tile->group_, tile->block_, pixels.dataPtr());
              pager_->storeBlock(place.group, place.block, pixels.dataPtr());
            }
          } catch (...) {
            discard(place);
            throw;
          }
          // Marked as new so that discard() deletes the old block, which it does only after the
          // tile points to the other one.
          Place const old{tile->pager_, tile->group_, tile->block_, true};
          tile->setPageInfo(place.pager, place.group, place.block);
          discard(old);
        }
      }
    } catch (...) {
      releaseWriteLock(at);
      throw;
    }
    releaseWriteLock(at);
  }
}

}  // namespace Orvi
