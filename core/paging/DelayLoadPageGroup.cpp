/*
 * Decodes the tiles of one image file on demand and keeps them in the default pager, so that later
 * reads needn't decode again. A read first tries load(), which brings in neighbours through
 * keepTiles(), then takes each run of tiles from the pager or from the file. The loaded flags,
 * under lock_, decide which of the two has the valid pixels. When the page file is full, reading
 * goes on without storing. Blocks in use are counted, and the caller deletes the group when the
 * last one goes.
 */
#include "core/paging/DelayLoadPageGroup.h"

#include <span>
#include <utility>

#include "core/base/ORVIException.h"
#include "core/paging/TemporaryPagingAndJobManager.h"
#include "core/paging/TileFile.h"

namespace Orvi {

namespace {

/// Of which all is loaded when a part of a large tile is needed.
constexpr long long smallImage = 1 << 24;

}  // namespace

DelayLoadPageGroup::DelayLoadPageGroup(FileReadDescriptor const& file,
                                       DataModel::TileSize tileSize, Size const& size,
                                       DataModelAttributes::BitsPerPixel bitsPerPixel,
                                       bool writeable,
                                       PagingSystemInterface* defaultPager)
    : file_(std::make_shared<TileFile>(file, tileSize, size, bitsPerPixel)),
      tileColumns_(file_->tileColumns()),
      tileBytes_(file_->tileBytes()),
      defaultPager_(defaultPager),
      writeable_(writeable),
      blocks_(static_cast<std::size_t>(file_->tileRows()) * tileColumns_) {
  // The limit itself still counts as small: 64 tiles of 262144 bytes make exactly 1 << 24 and are
  // loaded whole, 65 are not.
  loadsWhole_ = static_cast<long long>(blocks_.size()) * tileBytes_ <= smallImage;
  // A group that isn't writeable has no places in the default pager, so its reads decode from the
  // file each time.
  if (!writeable_) return;
  defaultGroup_ = defaultPager_->newGroup(file_->tileRows(), tileColumns_, tileBytes_);
  groupHold_ = defaultPager_->newBlock(defaultGroup_, 0, 0);
}

DelayLoadPageGroup::~DelayLoadPageGroup() {
  // Tiles that were moved to the default pager live on there, so just the hold is given back.
  if (writeable_) defaultPager_->deleteBlock(defaultGroup_, groupHold_);
}

// With 5 columns, row 2 and column 3 give 13. Each call takes a new place in the default pager and
// counts one more block, so a tile is to be requested once until it is deleted.
int DelayLoadPageGroup::newBlock(int tileRow, int tileColumn) {
  int const index = tileRow * tileColumns_ + tileColumn;
  std::lock_guard const lock(lock_);
  DelayLoadPageBlock& block = blocks_[index];
  if (writeable_)
    block.defaultBlock = defaultPager_->newBlock(defaultGroup_, tileRow, tileColumn);
  block.inUse = true;
  ++blocksInUse_;
  return index;
}

void DelayLoadPageGroup::readBlock(int block, unsigned char* tile) {
  long long const id = block;
  readBlocks(1, &id, tile);
}

// Cuts the list into runs of tiles that are all loaded or all not. Tiles from the file must also
// lie side by side in one row, since readTiles() takes a start and a length; the pager takes any
// list of blocks.
void DelayLoadPageGroup::readBlocks(int count, long long const* ids,
                                    unsigned char* tiles) {
  // The answer isn't needed, as the loop looks at each tile's flag itself.
  load(count, ids);
  std::vector<long long> stored;
  for (int first = 0, next; first < count; first = next) {
    std::unique_lock lock(lock_);
    bool const loaded = blocks_[ids[first]].loaded;
    stored.clear();
    for (next = first; next < count; ++next) {
      DelayLoadPageBlock const& block = blocks_[ids[next]];
      if (block.loaded != loaded ||
          (!loaded && next > first &&
           !isAdjacentSlot(static_cast<int>(ids[next - 1]), static_cast<int>(ids[next]))))
        break;
      stored.push_back(block.defaultBlock);
    }
    int const length = next - first;
    // Widened first, as tile 10000 of 262144 bytes starts beyond the range of an int.
    unsigned char* const destination = tiles + static_cast<long long>(first) * tileBytes_;
    if (loaded) {
      lock.unlock();
      defaultPager_->getBlocks(defaultGroup_, length, stored.data(), destination);
      continue;
    }
    // Others go on reading what is loaded already.
    lock.unlock();
    int const index = static_cast<int>(ids[first]);
    file_->readTiles(index / tileColumns_, index % tileColumns_, length, destination);
    if (!writeable_) continue;
    // Who reads the same tile meanwhile decodes it once more, and stores the same.
    auto const store = [&] {
      defaultPager_->storeBlocks(defaultGroup_, stored.data(), length, destination);
    };
    try {
      isFull_ ? storeWithoutAsking(store) : store();
      // Room is back, so hasRoom() lets load() work again.
      isFull_ = false;
    } catch (TemporaryFilePagingSystemException* thrown) {
      // The first lack of room goes up to the caller when a volume can be asked for later. The
      // flags are still unset then, so the same read can be repeated.
      if (!isFull_ && isVolumeAskedForLater() &&
          thrown->getExceptionType() == TemporaryFilePagingSystemException::NoRoom)
        throw;
      // They can be seen all the same, and are decoded again the next time.
      delete thrown;
      isFull_ = true;
      continue;
    }
    // Flagged after the store has succeeded; before that, findLoaded() would point others to a
    // place without pixels.
    lock.lock();
    for (int i = first; i < next; ++i) blocks_[ids[i]].loaded = true;
  }
}

void DelayLoadPageGroup::storeBlock(int block, unsigned char* tile) {
  long long const id = block;
  storeBlocks(&id, 1, tile);
}

void DelayLoadPageGroup::storeBlocks(long long const* ids, int count,
                                     unsigned char* tiles) {
  std::vector<long long> stored, fresh;
  {
    std::lock_guard const lock(lock_);
    for (long long const id : std::span(ids, static_cast<std::size_t>(count))) {
      stored.push_back(blocks_[id].defaultBlock);
      // Nobody may store the file's pixels over them.
      if (!std::exchange(blocks_[id].loaded, true)) fresh.push_back(id);
    }
  }
  // On failure the tiles that weren't loaded before fall back to the file. With 4 fresh and 7
  // loaded earlier, 4 is reset and 7 keeps its flag, as its pixels aren't those of the file.
  try {
    defaultPager_->storeBlocks(defaultGroup_, stored.data(), count, tiles);
  } catch (...) {
    std::lock_guard const lock(lock_);
    for (long long const id : fresh) blocks_[id].loaded = false;
    throw;
  }
}

bool DelayLoadPageGroup::deleteBlock(int index) {
  std::lock_guard const lock(lock_);
  DelayLoadPageBlock& block = blocks_[index];
  // Deleting a tile that isn't in use leaves the count alone.
  if (!block.inUse) return blocksInUse_ == 0;
  // It has a place there whether it was loaded or not.
  if (writeable_) defaultPager_->deleteBlock(defaultGroup_, block.defaultBlock);
  block = {};
  return --blocksInUse_ == 0;
}

// Hands the tile's place in the default pager to the caller, who has to delete it there. The
// buffer must hold a whole tile, as one that isn't loaded passes through it.
bool DelayLoadPageGroup::moveBlockToDefaultPager(int index, unsigned char* tile,
                                                 long long& defaultBlock) {
  std::unique_lock lock(lock_);
  if (!blocks_[index].loaded) {
    // readBlock() and storeBlock() take the same lock, which isn't recursive.
    lock.unlock();
    readBlock(index, tile);
    storeBlock(index, tile);  // reading does without the page file when that is full
    lock.lock();
  }
  defaultBlock = blocks_[index].defaultBlock;
  blocks_[index] = {};
  return --blocksInUse_ == 0;
}

bool DelayLoadPageGroup::load(int count, long long const* ids) {
  if (!hasRoom() || !file_->hasLargerTiles()) return false;
  auto const isLoaded = [&](int i) {
    std::lock_guard const lock(lock_);
    return blocks_[ids[i]].loaded;
  };
  auto const areLoaded = [&] {
    for (int i = 0; i < count; ++i)
      if (!isLoaded(i)) return false;
    return true;
  };
  // Asked before waiting for loadLock_, so that loaded tiles aren't held up by another thread's
  // decoding.
  if (areLoaded()) return true;
  std::lock_guard const loading(loadLock_);
  try {
    for (int first = 0, next; first < count; first = next) {
      next = first + 1;
      // Another thread, or the run before, may have brought it in meanwhile.
      if (isLoaded(first)) continue;
      int const index = static_cast<int>(ids[first]);
      while (next < count &&
             isAdjacentSlot(static_cast<int>(ids[next - 1]), static_cast<int>(ids[next])))
        ++next;
      // To decode them again for each tile row would take many times as long.
      file_->readWithOthers(index / tileColumns_, index % tileColumns_, next - first,
                            loadsWhole_,
                            [this](auto... neighbours) { keepTiles(neighbours...); });
    }
  } catch (ORVIException* thrown) {
    delete thrown;  // who reads the tiles then is told
    // The next attempt asks for less than the whole image. The lock taken before the try still
    // covers this.
    loadsWhole_ = false;
  }
  return areLoaded();
}

// The block goes in as a tile index and comes out as the default pager's id. On false both
// arguments stay as they were.
bool DelayLoadPageGroup::findLoaded(long long& group, long long& block) {
  std::lock_guard const lock(lock_);
  DelayLoadPageBlock const& found = blocks_[block];
  if (!found.loaded) return false;
  group = defaultGroup_;
  block = found.defaultBlock;
  return true;
}

bool DelayLoadPageGroup::hasStoredTiles() const { return file_->hasStoredTiles(); }

// With 5 columns, 3 and 4 are adjacent, but 4 and 5 are not: 5 begins the next row.
bool DelayLoadPageGroup::isAdjacentSlot(int first, int second) const {
  return second == first + 1 && second % tileColumns_ != 0;
}

void DelayLoadPageGroup::keepTiles(int tileRow, int firstColumn, int count,
                                   unsigned char* tiles) {
  // Under the lock, as nobody keeps others from writing these tiles meanwhile.
  std::lock_guard const lock(lock_);
  DelayLoadPageBlock* const blocks = &blocks_[tileRow * tileColumns_ + firstColumn];
  std::vector<long long> missing;
  // The tile that ends a run is skipped, as it is loaded or not in use. Of 5 tiles with the third
  // loaded, the first two are stored together, then the last two.
  for (int first = 0, next; first < count; first = next + 1) {
    missing.clear();
    for (next = first; next < count && blocks[next].inUse && !blocks[next].loaded; ++next)
      missing.push_back(blocks[next].defaultBlock);
    if (missing.empty()) continue;
    storeWithoutAsking([&] {
      defaultPager_->storeBlocks(defaultGroup_, missing.data(), next - first,
                                 tiles + static_cast<long long>(first) * tileBytes_);
    });
    for (int i = first; i < next; ++i) blocks[i].loaded = true;
  }
}

}  // namespace Orvi
