/*
 * Holds the table of an image's tiles and decides where their pixels are stored. Copies of an
 * image share tiles, so a write first picks a place, stores the pixels there and then lets moveTo
 * update the tile or replace it in this table. The grid's mutex guards changes of the table, the
 * current group and the places under way; each tile's own lock guards its state and is waited for
 * without the mutex. Tiles handed out to clients are listed apart, and ordinary writers wait until
 * they are taken back.
 */
#include "core/image/tiles/TileGrid.h"

#include <algorithm>
#include <cstring>
#include <deque>
#include <new>
#include <tuple>
#include <utility>
#include <vector>

#include "core/base/DataBuffer.h"
#include "core/image/ImageConstructionException.h"
#include "core/paging/DelayLoadPageSystem.h"
#include "core/paging/DirectReadPagingSystem.h"
#include "core/paging/TemporaryPagingAndJobManager.h"
#include "core/session/AutoMutexLocker.h"
#include "core/session/ORVISession.h"

namespace Orvi {

namespace {

constexpr int decodedBytes = 1 << 25;  // of an image file at once

/// The paging systems only read what is stored.
unsigned char* toStore(unsigned char const* data) {
  return const_cast<unsigned char*>(data);
}

/// Stores tiles that lie one after the other, those of a group at once.
template <typename Place>
void storeRuns(std::span<Place const> places, int bytesPerTile,
               unsigned char const* data) {
  std::vector<long long> blocks;
  // Places in groups 7, 7 and 9 go out in two calls, of two blocks and of one; the second begins
  // two tiles into the data.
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
  tileSize_ = tileSize;
  bytesPerTile_ = DataModel::bytesPerRow(edge, bitsPerPixel) * edge;
  // Rounds up: with an edge of 256, widths of 1000 and 1024 take 4 tiles and 1025 takes 5.
  across_ = (size.width - 1) / edge + 1;
  down_ = (size.height - 1) / edge + 1;
  pager_ = ORVISession::Session()->defaultPagingSystem();
  // There is no group for rewritten tiles yet; newPlace makes one when it is first needed.
  group_ = groupHold_ = pager_->invalidGroupId();
  makeTable(across_ * down_);
}

void TileGrid::makeTable(int numTiles) {
  std::size_t const numBytes = sizeof(Tile*) * numTiles;
  tiles_ = static_cast<Tile**>(
      ORVISession::Session()->allocate(static_cast<unsigned int>(numBytes)));
  if (!tiles_) throw std::bad_alloc();
  // Null marks what wasn't made: when makeTiles fails halfway, destruct passes over these entries.
  std::memset(tiles_, 0, numBytes);
  numTiles_ = numTiles;
}

void TileGrid::makeTiles(PagingSystemInterface* pager, long long group, bool blank) {
  Tile** next = tiles_;
  for (int row = 0; row < down_; ++row)
    for (int column = 0; column < across_; ++column) {
      // Owned here until it is in the table, so that the record is freed if newBlock throws.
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
    pager_->deleteBlock(group, hold);
    throw;
  }
  // From here on the tiles' own blocks keep the group.
  pager_->deleteBlock(group, hold);
}

void TileGrid::construct(Size size, DataModel::TileSize tileSize,
                         DataModelAttributes::BitsPerPixel bitsPerPixel,
                         PagingSystemInterface* pager, long long const& group) {
  try {
    mutex_.reset(ORVISession::Session()->runTime()->newMutexLock());
    setGeometry(size, tileSize, bitsPerPixel);
    // The tiles are read from this pager, while pager_ stays the default one, in which new places
    // are made.
    sourcePager_ = pager;
    makeTiles(pager, group, false);
  } catch (...) {
    // Without a tile nobody else lets go of the group.
    if (!tiles_ || !tiles_[0]) pager->deleteBlock(group, 0);
    throw;
  }
}

void TileGrid::constructNoLocks(Size size, DataModel::TileSize tileSize,
                                DataModelAttributes::BitsPerPixel bitsPerPixel) {
  construct(size, tileSize, bitsPerPixel);
  // Without locks, lock only looks the tile up and the releases do nothing. With no source pager,
  // switchTilesToDefaultPager returns at once.
  mutex_.reset();
  sourcePager_ = nullptr;
  perTileLocking_ = false;
}

void TileGrid::construct(TileGrid* source) {
  // The copy uses the source's mutex, since the lock of a tile that both hold is made under it.
  mutex_ = source->mutex_;
  if (!mutex_) mutex_.reset(ORVISession::Session()->runTime()->newMutexLock());
  tileSize_ = source->tileSize_;
  bytesPerTile_ = source->bytesPerTile_;
  across_ = source->across_;
  down_ = source->down_;
  pager_ = source->pager_;
  group_ = groupHold_ = pager_->invalidGroupId();
  sourcePager_ = source->sourcePager_;
  makeTable(source->numTiles_);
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
    if (!tile || tile->decrementReference() != 0) continue;
    // A tile names its own pager and group: it can be in the source's pager or in a group older
    // than the current one. Its block goes only with the last reference.
    tile->pager_->deleteBlock(tile->group_, tile->block_);
    delete tile;
  }
  if (pager_ && !pager_->isInvalidGroupId(group_))
    pager_->deleteBlock(group_, groupHold_);
  if (tiles_) ORVISession::Session()->deallocate(tiles_);
  tiles_ = nullptr;
  numTiles_ = 0;
  // With the table and the pager cleared, a second call finds nothing to give back.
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

Tile* TileGrid::lock(RowColumn const& at, Access access) const {
  if (!perTileLocking_) return tileAt(at);
  for (;;) {
    std::shared_ptr<ReadManyWriteOneLock> lock;
    {
      AutoMutexLocker const locker(mutex_.get());
      std::shared_ptr<ReadManyWriteOneLock>& ofTile = tileAt(at)->lock_;
      if (!ofTile)
        ofTile.reset(ORVISession::Session()->runTime()->newReadManyWriteOneLock());
      lock = ofTile;
    }
    // Nobody waits with the mutex in hand. Meanwhile the tile can be replaced.
    access == Read ? lock->claimRead(0) : lock->claimWrite(0);
    {
      AutoMutexLocker const locker(mutex_.get());
      Tile* const tile = tileAt(at);
      // A tile that moveTo replaced took its lock with it. Another lock here means that the claim
      // was for the old tile, so it is given back and the loop begins again with the new one.
      if (tile->lock_ == lock) return tile;
    }
    access == Read ? lock->releaseRead() : lock->releaseWrite();
  }
}

Tile* TileGrid::getReadLock(RowColumn const& at) const { return lock(at, Read); }

Tile* TileGrid::getWriteLock(RowColumn const& at) const {
  Tile* tile = nullptr;
  claimReturned(
      {&at, 1}, [&] { tile = lock(at, Write); }, [&] { releaseWriteLock(at); });
  return tile;
}

template <typename Claim, typename Release>
void TileGrid::claimReturned(std::span<RowColumn const> positions, Claim claim,
                             Release release) const {
  auto const areReturned = [this](std::span<RowColumn const> tiles) {
    return std::ranges::find_first_of(handedOut_, tiles) == handedOut_.end();
  };
  // The list is looked at only after the claim: handOut adds to it under a read lock, so a tile
  // can't be added while its write lock is held. If one of the tiles is out, the locks are
  // released before the wait, which lets readers in meanwhile. Another client can get the tile
  // after the wait, so everything is checked again.
  for (;;) {
    claim();
    if (!perTileLocking_) return;
    {
      std::lock_guard const lock(handedOutLock_);
      if (areReturned(positions)) return;
    }
    release();
    waitUnlocked([=, this, tiles = std::vector(positions.begin(), positions.end())] {
      std::unique_lock lock(handedOutLock_);
      takenBack_.wait(lock, [&] { return areReturned(tiles); });
    });
  }
}

void TileGrid::handOut(RowColumn const& at) {
  if (!perTileLocking_) return;
  // The list node is made before the lock is claimed. Splicing allocates nothing, so a lack of
  // memory can't leave the read lock claimed.
  std::list<RowColumn> tile{at};
  // Who writes it just now comes first.
  getReadLock(at);
  {
    std::lock_guard const lock(handedOutLock_);
    handedOut_.splice(handedOut_.end(), tile);
  }
  releaseReadLock(at);
}

void TileGrid::takeBack(RowColumn const& at) {
  {
    std::lock_guard const lock(handedOutLock_);
    auto const tile = std::ranges::find(handedOut_, at);
    // Removes one entry only: a tile handed out twice has to be taken back twice before it can be
    // written.
    if (tile != handedOut_.end()) handedOut_.erase(tile);
  }
  takenBack_.notify_all();
}

void TileGrid::releaseReadLock(RowColumn const& at) const {
  if (!perTileLocking_) return;
  // Once the lock is released the tile can go, and its reference to the lock with it.
  std::shared_ptr<ReadManyWriteOneLock> const lock = tileAt(at)->lock_;
  if (lock) lock->releaseRead();
}

void TileGrid::releaseWriteLock(RowColumn const& at) const {
  if (!perTileLocking_) return;
  std::shared_ptr<ReadManyWriteOneLock> const lock = tileAt(at)->lock_;
  if (lock) lock->releaseWrite();
}

// Finds a block in the current group for new pixels of a tile, or begins another group. If the
// tile at (2, 3) is in the current group and shared with a copy, its block there is in use, so a
// new group is made and becomes the current one for later places too.
TileGrid::Place TileGrid::newPlace(Tile const& tile) {
  RowColumn const at = tile.at();
  AutoMutexLocker const locker(mutex_.get());
  // A group has one block a position, and whoever has that now keeps it.
  bool const taken =
      (tile.pager_ == pager_ && tile.group_ == group_) ||
      std::find(newPlaces_.begin(), newPlaces_.end(), at) != newPlaces_.end();
  if (taken || pager_->isInvalidGroupId(group_)) {
    long long const group = pager_->newGroup(down_, across_, bytesPerTile_);
    long long const hold = pager_->newBlock(group, 0, 0);
    // Only the block that held the old group is dropped; tiles that have blocks in that group keep
    // it. The new group has its own such block by now.
    if (!pager_->isInvalidGroupId(group_)) pager_->deleteBlock(group_, groupHold_);
    group_ = group;
    groupHold_ = hold;
    newPlaces_.clear();
  }
  // The position stays listed until settle, so that nobody else is given the same block before a
  // tile points to it.
  newPlaces_.push_back(at);
  return {pager_, group_, pager_->newBlock(group_, at.row, at.column), true, at};
}

TileGrid::Place TileGrid::placeForDraft(Tile& tile) {
  // A blank tile that isn't shared has a block without pixels, which the draft can take over. In
  // all other cases the tile needs its block, or has none to lend, and the draft gets a new place.
  if (!tile.isBlank() || tile.numReferences() > 1 || tile.pager_ != pager_ ||
      pager_->isInvalidGroupId(tile.group_))
    return newPlace(tile);
  Place const place{pager_, tile.group_, tile.block_, true, tile.at()};
  AutoMutexLocker const locker(mutex_.get());
  if (place.group == group_) newPlaces_.push_back(place.at);
  // Whoever else writes the tile meanwhile needs a new place.
  tile.group_ = pager_->invalidGroupId();
  return place;
}

// Undoes placeForDraft. A tile that lent its block, and was neither written nor shared since, gets
// it back and is blank again; otherwise the draft's block is deleted.
void TileGrid::discardDraft(Place const& place, Tile*& tile) {
  // Else it would need room in another group, while its neighbours keep this one's.
  if (tile->numReferences() == 1 && tile->pager_ == pager_ &&
      pager_->isInvalidGroupId(tile->group_))
    moveTo(place, true, tile);
  else
    discard(place);
}

// Chooses between writing in place and moving. A shared tile must keep its pixels for the other
// grids, and a group that isn't writeable can't take new ones, so both get a new place. Otherwise
// the tile's own block is overwritten; isNew is then false, which keeps discard from deleting it.
TileGrid::Place TileGrid::placeFor(Tile const& tile) {
  if (tile.numReferences() > 1 || !tile.pager_->isWriteable(tile.group_))
    return newPlace(tile);
  return {tile.pager_, tile.group_, tile.block_, false, tile.at()};
}

void TileGrid::settle(Place const& place) {
  AutoMutexLocker const locker(mutex_.get());
  // The list speaks of the current group alone, as newPlace clears it with each new one. A place
  // in an older group must not remove an entry that belongs to somebody else.
  if (place.group == group_) std::erase(newPlaces_, place.at);
}

void TileGrid::discard(Place const& place) {
  if (!place.isNew) return;
  settle(place);
  place.pager->deleteBlock(place.group, place.block);
}

// Makes the tile show what was stored at the place. The caller has the tile's write lock. If the
// place is the tile's own, only the blank state changes; an unshared tile changes its block; a
// shared one stays as it is for the other grids, and this grid gets a new record, which `tile`
// then points to.
void TileGrid::moveTo(Place const& place, bool blank, Tile*& tile) {
  if (!place.isNew) {
    tile->blank_ = blank;
    return;
  }
  if (tile->numReferences() == 1) {
    auto const [pager, group, block] =
        std::tuple(tile->pager_, tile->group_, tile->block_);
    tile->setPageInfo(place.pager, place.group, place.block);
    tile->blank_ = blank;
    pager->deleteBlock(group, block);
    // Now the tile itself shows newPlace that the position is taken, so the entry can go.
    settle(place);
    return;
  }
  auto own = std::make_unique<Tile>(place.at);
  own->setPageInfo(place.pager, place.group, place.block);
  own->blank_ = blank;
  std::shared_ptr<ReadManyWriteOneLock> oldLock;
  if (perTileLocking_) {
    own->lock_.reset(ORVISession::Session()->runTime()->newReadManyWriteOneLock());
    // Claimed before the tile is in the table, so that nobody gets at it before the caller is
    // done. The caller's releaseWriteLock looks the tile up by position and so releases this lock.
    own->lock_->claimWrite(0);
    oldLock = tile->lock_;
  }
  Tile* const shared = tile;
  {
    AutoMutexLocker const locker(mutex_.get());
    // A draft can be older than the group, in which a copy then keeps this position.
    if (shared->pager_ == pager_ && shared->group_ == group_)
      newPlaces_.push_back(place.at);
    tiles_[index(place.at)] = tile = own.release();
  }
  settle(place);
  // Other grids can have dropped the tile since its references were counted above, so this one may
  // be the last.
  if (shared->decrementReference() == 0) {
    shared->pager_->deleteBlock(shared->group_, shared->block_);
    delete shared;
  }
  // Whoever waited for the old tile through this grid now finds another lock in the table and
  // claims that one. The copy of the pointer keeps the lock alive even if the tile was deleted.
  if (oldLock) oldLock->releaseWrite();
}

void TileGrid::writeTile(RowColumn const& at, unsigned char const* data) {
  Tile* tile = tileAt(at);
  writeTile(tile, data);
}

void TileGrid::writeTile(Tile*& tile, unsigned char const* data) {
  Place const place = placeFor(*tile);
  try {
    // Without data nothing is stored, and the tile becomes blank.
    if (data) place.pager->storeBlock(place.group, place.block, toStore(data));
    moveTo(place, !data, tile);
  } catch (...) {
    discard(place);
    throw;
  }
}

// The grid's own tile starts out blank: the shared pixels aren't copied.
void TileGrid::unshareTile(Tile*& tile) {
  if (tile->numReferences() > 1) writeTile(tile, nullptr);
}

void TileGrid::write(std::span<RowColumn const> positions, unsigned char const* data) {
  // Everybody who takes several locks goes to the right and downwards.
  std::vector<Tile*> tiles;
  std::vector<Place> places;
  // With the room reserved, adding a tile can't fail after its lock was claimed, which would leave
  // a lock that release doesn't know of.
  tiles.reserve(positions.size());
  places.reserve(positions.size());
  std::size_t done = 0;
  auto const release = [&] {
    for (std::size_t i = 0; i < tiles.size(); ++i) releaseWriteLock(positions[i]);
  };
  try {
    claimReturned(
        positions,
        [&] {
          for (RowColumn const& at : positions) tiles.push_back(lock(at, Write));
        },
        [&] {
          release();
          tiles.clear();
        });
    for (Tile const* tile : tiles) places.push_back(placeFor(*tile));
    // All pixels are stored before the first tile is moved.
    storeRuns(std::span<Place const>(places), bytesPerTile_, data);
    for (; done < tiles.size(); ++done) moveTo(places[done], false, tiles[done]);
  } catch (...) {
    // If the third of four moves fails, done is 2: the first two tiles keep their new pixels and
    // the new places of the other two are dropped.
    for (std::size_t i = done; i < places.size(); ++i) discard(places[i]);
    release();
    throw;
  }
  release();
}

// The data holds the tiles one after the other, from left to right, which is also the order in
// which write claims their locks.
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

void TileGrid::switchTilesToDefaultPager() {
  auto* const delayed = dynamic_cast<DelayLoadPageSystem*>(sourcePager_);
  if (!delayed && !dynamic_cast<DirectReadPagingSystem*>(sourcePager_)) return;
  ORVISession& session = *ORVISession::Session();
  // Tiles of 196608 bytes are taken 170 at a time, or a whole row if it has fewer. A tile larger
  // than the limit still goes alone.
  int const atOnce = std::clamp(decodedBytes / bytesPerTile_, 1, across_);
  for (int row = 0; row < down_; ++row)
    for (int column = 0; column < across_; column += atOnce) {
      int const count = std::min(atOnce, across_ - column);
      for (int i = 0; delayed && session.hasRegisteredCallback() && i < count; ++i)
        session.progressCallback()->onProcessRow(row * across_ + column + i, numTiles_);
      withRetries([&] { switchTiles({row, column}, count, delayed); });
    }
}

void TileGrid::switchTiles(RowColumn const& first, int count,
                           DelayLoadPageSystem* delayed) {
  // A deque doesn't move its elements when it grows at the end, so each lock stays where it was
  // made. All are held until the function ends.
  std::deque<TileWriteLock> locks;
  std::vector<Tile*> tiles;
  std::vector<long long> unread;
  // A client can have the tiles: their pixels don't change.
  for (int i = 0; i < count; ++i) {
    Tile* const tile =
        locks.emplace_back(*this, RowColumn(first.row, first.column + i), false).tile;
    // Tiles that were written or already switched are passed over, so a retry takes up only what
    // is left.
    if (tile->pager_ != sourcePager_) continue;
    tiles.push_back(tile);
    PagingSystemInterface* pager;
    long long group = tile->group_, block = tile->block_;
    if (!delayed || !delayed->findLoaded(pager, group, block))
      unread.push_back(tile->block_);
  }
  if (tiles.empty()) return;
  // Codecs decode neighbours best at once.
  long long const group = tiles[0]->group_;
  bool const keepsTiles = sourcePager_->isWriteable(group);
  DataBuffer pixels(static_cast<int>(unread.size()) * bytesPerTile_);
  sourcePager_->getBlocks(group, static_cast<int>(unread.size()), unread.data(),
                          pixels.dataPtr());
  // The tiles stay shared: their pixels are the same for everybody.
  for (std::size_t i = 0; i < tiles.size(); ++i) {
    Tile& tile = *tiles[i];
    if (keepsTiles) {
      long long defaultGroup, block;
      delayed->getDefaultPagerGroupId(group, defaultGroup);
      delayed->moveBlockToDefaultPager(group, tile.block_, pixels.dataPtr(), block);
      tile.setPageInfo(pager_, defaultGroup, block);
      continue;
    }
    Place const place = newPlace(tile);
    try {
      pager_->storeBlock(place.group, place.block, pixels.dataPtr() + i * bytesPerTile_);
    } catch (...) {
      discard(place);
      throw;
    }
    // Remembered before setPageInfo replaces it. The source's block is deleted only when the tile
    // points to its new one.
    long long const block = tile.block_;
    tile.setPageInfo(place.pager, place.group, place.block);
    sourcePager_->deleteBlock(group, block);
    settle(place);
  }
}

}  // namespace Orvi
