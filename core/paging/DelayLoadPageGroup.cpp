#include "core/paging/DelayLoadPageGroup.h"

#include <algorithm>
#include <cstring>
#include <limits>

#include "core/base/DataBuffer.h"
#include "core/base/ORVIException.h"
#include "core/codec/ReadImageFileFrameInterface.h"
#include "core/codec/SubRegionRowIteratorInterface.h"
#include "core/file/FileReadDescriptor.h"
#include "core/file/FileReadDescriptorImp.h"
#include "core/image/Internal.h"
#include "core/paging/TemporaryPagingAndJobManager.h"

namespace Orvi {

namespace {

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
      writeable_(writeable) {
  if (!frame_) fail();
  DataModel::tileSize(tileSize, edge_, edge_);
  tileRows_ = (size.height + edge_ - 1) / edge_;
  tileColumns_ = (size.width + edge_ - 1) / edge_;
  tileRowBytes_ = DataModel::bytesPerRow(edge_, bitsPerPixel);
  tileBytes_ = tileRowBytes_ * edge_;
  blocks_.resize(static_cast<std::size_t>(tileRows_) * tileColumns_);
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
    {
      std::lock_guard const file(fileLock_);
      loadTiles(index / tileColumns_, index % tileColumns_, length, destination);
    }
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
  std::vector<long long> stored;
  {
    std::lock_guard const lock(lock_);
    for (int i = 0; i < count; ++i) stored.push_back(blocks_[ids[i]].defaultBlock);
  }
  defaultPager_->storeBlocks(defaultGroup_, stored.data(), count, tiles);
  std::lock_guard const lock(lock_);
  for (int i = 0; i < count; ++i) blocks_[ids[i]].loaded = true;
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
    decodeTiles(tileRow, firstColumn, count, tiles);
  } catch (...) {
    std::memset(tiles, 0, static_cast<std::size_t>(count) * tileBytes_);
    throw;
  }
}

void DelayLoadPageGroup::decodeTiles(int tileRow, int firstColumn, int count,
                                     unsigned char* tiles) {
  std::unique_ptr<RowIteratorInterface> const iterator(frame_->getRowIterator());
  auto* const rows = dynamic_cast<SubRegionRowIteratorInterface*>(iterator.get());
  if (!rows) fail();
  int const startRow = tileRow * edge_;
  long long const endColumn = static_cast<long long>(edge_) * (firstColumn + count) - 1;
  rows->setStart(startRow, firstColumn * edge_);
  rows->setEnd(startRow + edge_ - 1, static_cast<int>(std::min<long long>(
                                         endColumn, std::numeric_limits<int>::max())));
  int lastRow, lastColumn;
  rows->getEnd(lastRow, lastColumn);
  if (!rows->beginReadingRows()) fail();

  int const rowBytes = count * tileRowBytes_;
  if (rows->numColumns() > count * edge_) fail();
  // As long as a whole row, which is what iterators tell.
  DataBuffer row(std::max(rowBytes, rows->rowBytes()));
  // What lies outside the image is zero.
  std::memset(row.dataPtr(), 0, rowBytes);
  for (int y = startRow; y < startRow + edge_; ++y) {
    if (y <= lastRow)
      rows->getRow(&row);
    else if (y == lastRow + 1)
      std::memset(row.dataPtr(), 0, rowBytes);
    for (int i = 0; i < count; ++i)
      std::memcpy(tiles + static_cast<long long>(i) * tileBytes_ +
                      static_cast<long long>(y - startRow) * tileRowBytes_,
                  row.dataPtr() + static_cast<long long>(i) * tileRowBytes_,
                  tileRowBytes_);
    if (y < lastRow) rows->incrementRowPointer();
  }
  rows->doneReadingRows();
  rows->setRegionToExtents();
}

}  // namespace Orvi
