#include "core/paging/DelayLoadPageGroup.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <limits>
#include <span>
#include <utility>

#include "core/base/DataBuffer.h"
#include "core/base/ORVIException.h"
#include "core/codec/DirectTileReadInterface.h"
#include "core/codec/ReadImageFileFrameInterface.h"
#include "core/codec/SubRegionRowIteratorInterface.h"
#include "core/file/FileReadDescriptor.h"
#include "core/file/FileReadDescriptorImp.h"
#include "core/image/Internal.h"
#include "core/paging/TemporaryPagingAndJobManager.h"

namespace Orvi {

namespace {

constexpr int largestStoredEdge = 1024;  // larger tiles are read in parts, like strips

// Of tiles that are cut out of larger ones:
constexpr int cutBytes = 1 << 18;          // at once
constexpr long long smallImage = 1 << 24;  // that is loaded whole when one is needed

[[noreturn]] void fail() {
  throw new TemporaryFilePagingSystemException(
      AsciiStringBuffer("Unable to read file."),
      TemporaryFilePagingSystemException::TransferFailed);
}

}  // namespace

DelayLoadPageGroup::DelayLoadPageGroup(FileReadDescriptor const& file,
                                       DataModel::TileSize tileSize, Size const& size,
                                       DataModelAttributes::BitsPerPixel bitsPerPixel,
                                       bool writeable,
                                       PagingSystemInterface* defaultPager)
    : file_(std::make_unique<FileReadDescriptor>(file)),
      frame_(static_cast<FileReadDescriptorImp*>(Internal::getRep(file_.get()))
                 ->fileFrameInterface()),
      defaultPager_(defaultPager),
      size_(size),
      writeable_(writeable) {
  if (!frame_) fail();
  DataModel::tileSize(tileSize, edge_, edge_);
  tileRows_ = (size.height + edge_ - 1) / edge_;
  tileColumns_ = (size.width + edge_ - 1) / edge_;
  tileRowBytes_ = DataModel::bytesPerRow(edge_, bitsPerPixel);
  tileBytes_ = tileRowBytes_ * edge_;
  blocks_.resize(static_cast<std::size_t>(tileRows_) * tileColumns_);
  auto* const tiles = dynamic_cast<DirectTileReadInterface*>(frame_);
  int const storedEdge = tiles ? tiles->getTileSize(edge_) : 0;
  if (storedEdge >= 8 && storedEdge <= largestStoredEdge &&
      std::has_single_bit(static_cast<unsigned>(storedEdge)))
    storedEdge_ = storedEdge;
  if (storedEdge_ > 0 && storedEdge_ <= edge_) storedTiles_ = tiles;
  loadsWhole_ = static_cast<long long>(blocks_.size()) * tileBytes_ <= smallImage;
  if (!writeable_) return;
  defaultGroup_ = defaultPager_->newGroup(tileRows_, tileColumns_, tileBytes_);
  groupHold_ = defaultPager_->newBlock(defaultGroup_, 0, 0);
}

DelayLoadPageGroup::~DelayLoadPageGroup() {
  if (writeable_) defaultPager_->deleteBlock(defaultGroup_, groupHold_);
}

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

void DelayLoadPageGroup::readBlocks(int count, long long const* ids,
                                    unsigned char* tiles) {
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
    unsigned char* const destination = tiles + static_cast<long long>(first) * tileBytes_;
    if (loaded) {
      lock.unlock();
      defaultPager_->getBlocks(defaultGroup_, length, stored.data(), destination);
      continue;
    }
    // Others go on reading what is loaded already.
    lock.unlock();
    int const index = static_cast<int>(ids[first]);
    loadTiles(index / tileColumns_, index % tileColumns_, length, destination);
    if (!writeable_) continue;
    // Who reads the same tile meanwhile decodes it once more, and stores the same.
    auto const store = [&] {
      defaultPager_->storeBlocks(defaultGroup_, stored.data(), length, destination);
    };
    try {
      isFull_ ? storeWithoutAsking(store) : store();
      isFull_ = false;
    } catch (TemporaryFilePagingSystemException* thrown) {
      if (!isFull_ && isVolumeAskedForLater() &&
          thrown->getExceptionType() == TemporaryFilePagingSystemException::NoRoom)
        throw;
      // They can be seen all the same, and are decoded again the next time.
      delete thrown;
      isFull_ = true;
      continue;
    }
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
  if (!block.inUse) return blocksInUse_ == 0;
  // It has a place there whether it was loaded or not.
  if (writeable_) defaultPager_->deleteBlock(defaultGroup_, block.defaultBlock);
  block = {};
  return --blocksInUse_ == 0;
}

bool DelayLoadPageGroup::moveBlockToDefaultPager(int index, unsigned char* tile,
                                                 long long& defaultBlock) {
  std::unique_lock lock(lock_);
  if (!blocks_[index].loaded) {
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
  if (!hasRoom() || storedEdge_ <= edge_) return false;
  auto const isLoaded = [&](int i) {
    std::lock_guard const lock(lock_);
    return blocks_[ids[i]].loaded;
  };
  auto const areLoaded = [&] {
    for (int i = 0; i < count; ++i)
      if (!isLoaded(i)) return false;
    return true;
  };
  if (areLoaded()) return true;
  std::lock_guard const file(fileLock_);
  try {
    for (int first = 0, next; first < count; first = next) {
      next = first + 1;
      if (isLoaded(first)) continue;
      int const index = static_cast<int>(ids[first]);
      while (next < count &&
             isAdjacentSlot(static_cast<int>(ids[next - 1]), static_cast<int>(ids[next])))
        ++next;
      loadWithOthers(index / tileColumns_, index % tileColumns_, next - first);
    }
  } catch (ORVIException* thrown) {
    delete thrown;  // who reads the tiles then is told
    loadsWhole_ = false;
  }
  return areLoaded();
}

bool DelayLoadPageGroup::findLoaded(long long& group, long long& block) {
  std::lock_guard const lock(lock_);
  DelayLoadPageBlock const& found = blocks_[block];
  if (!found.loaded) return false;
  group = defaultGroup_;
  block = found.defaultBlock;
  return true;
}

bool DelayLoadPageGroup::isAdjacentSlot(int first, int second) const {
  return second == first + 1 && second % tileColumns_ != 0;
}

void DelayLoadPageGroup::loadTiles(int tileRow, int firstColumn, int count,
                                   unsigned char* tiles) {
  try {
    if (storedTiles_) return joinStoredTiles(tileRow, firstColumn, count, tiles);
    std::lock_guard const file(fileLock_);
    readRows(*newRows(), {tileRow, firstColumn, 1, count}, tiles, [](int) {});
  } catch (...) {
    std::memset(tiles, 0, static_cast<std::size_t>(count) * tileBytes_);
    throw;
  }
}

void DelayLoadPageGroup::joinStoredTiles(int tileRow, int firstColumn, int count,
                                         unsigned char* tiles) const {
  int const across = edge_ / storedEdge_;
  int const storedRowBytes = tileRowBytes_ / across;
  DataBuffer stored(across > 1 ? storedRowBytes * storedEdge_ : 0);
  auto const read = [this](int row, int column, unsigned char* target) {
    if (!storedTiles_->getTileData(row, column, target)) fail();
  };
  for (int i = 0; i < count; ++i, tiles += tileBytes_) {
    int const column = firstColumn + i;
    if (across == 1) {
      read(tileRow, column, tiles);
      continue;
    }
    // What lies outside the image is zero.
    if ((tileRow + 1) * edge_ > size_.height || (column + 1) * edge_ > size_.width)
      std::memset(tiles, 0, tileBytes_);
    for (int y = 0; y < edge_ && tileRow * edge_ + y < size_.height; y += storedEdge_)
      for (int x = 0; x < edge_ && column * edge_ + x < size_.width; x += storedEdge_) {
        read((tileRow * edge_ + y) / storedEdge_, (column * edge_ + x) / storedEdge_,
             stored.dataPtr());
        for (int line = 0; line < storedEdge_; ++line)
          std::memcpy(
              tiles + (y + line) * tileRowBytes_ + x / storedEdge_ * storedRowBytes,
              stored.dataPtr() + line * storedRowBytes, storedRowBytes);
      }
  }
}

void DelayLoadPageGroup::loadWithOthers(int tileRow, int firstColumn, int count) {
  int const across = storedEdge_ / edge_;
  Region region{0, 0, tileRows_, tileColumns_};
  int atOnce = tileColumns_;
  if (!loadsWhole_) {
    region.firstRow = tileRow / across * across;
    region.firstColumn = firstColumn / across * across;
    region.rows = std::min(across, tileRows_ - region.firstRow);
    region.columns =
        std::min((firstColumn + count + across - 1) / across * across, tileColumns_) -
        region.firstColumn;
    atOnce = across * std::max(1, cutBytes / (across * tileBytes_));
  }
  auto const rows = newRows();
  DataBuffer tiles(std::min(atOnce, region.columns) * tileBytes_);
  int const endColumn = region.firstColumn + region.columns;
  for (int column = region.firstColumn; column < endColumn; column += atOnce) {
    int const columns = std::min(atOnce, endColumn - column);
    readRows(*rows, {region.firstRow, column, region.rows, columns}, tiles.dataPtr(),
             [&](int row) { keepTiles(row, column, columns, tiles.dataPtr()); });
  }
}

void DelayLoadPageGroup::keepTiles(int tileRow, int firstColumn, int count,
                                   unsigned char* tiles) {
  // Under the lock, as nobody keeps others from writing these tiles meanwhile.
  std::lock_guard const lock(lock_);
  DelayLoadPageBlock* const blocks = &blocks_[tileRow * tileColumns_ + firstColumn];
  std::vector<long long> missing;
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

std::unique_ptr<SubRegionRowIteratorInterface> DelayLoadPageGroup::newRows() {
  std::unique_ptr<RowIteratorInterface> rows(frame_->getRowIterator());
  auto* const regions = dynamic_cast<SubRegionRowIteratorInterface*>(rows.get());
  if (!regions) fail();
  rows.release();
  return std::unique_ptr<SubRegionRowIteratorInterface>(regions);
}

template <typename Use>
void DelayLoadPageGroup::readRows(SubRegionRowIteratorInterface& rows,
                                  Region const& region, unsigned char* tiles, Use use) {
  int const startRow = region.firstRow * edge_;
  int const endRow = startRow + region.rows * edge_;
  long long const endColumn =
      static_cast<long long>(edge_) * (region.firstColumn + region.columns) - 1;
  rows.setStart(startRow, region.firstColumn * edge_);
  rows.setEnd(endRow - 1, static_cast<int>(std::min<long long>(
                              endColumn, std::numeric_limits<int>::max())));
  int lastRow, lastColumn;
  rows.getEnd(lastRow, lastColumn);
  if (!rows.beginReadingRows()) fail();

  int const rowBytes = region.columns * tileRowBytes_;
  if (rows.numColumns() > region.columns * edge_) fail();
  // As long as a whole row, which is what iterators tell.
  DataBuffer row(std::max(rowBytes, rows.rowBytes()));
  // What lies outside the image is zero.
  std::memset(row.dataPtr(), 0, rowBytes);
  for (int y = startRow; y < endRow; ++y) {
    if (y <= lastRow)
      rows.getRow(&row);
    else if (y == lastRow + 1)
      std::memset(row.dataPtr(), 0, rowBytes);
    for (int i = 0; i < region.columns; ++i)
      std::memcpy(tiles + static_cast<long long>(i) * tileBytes_ +
                      static_cast<long long>(y % edge_) * tileRowBytes_,
                  row.dataPtr() + static_cast<long long>(i) * tileRowBytes_,
                  tileRowBytes_);
    if (y < lastRow) rows.incrementRowPointer();
    if (y % edge_ == edge_ - 1) use(y / edge_);
  }
  rows.doneReadingRows();
  rows.setRegionToExtents();
}

}  // namespace Orvi
