/*
 * Keeps the record of where a tile's pixels are stored and counts the references to it. The
 * records come from one heap of equal blocks, which is made on first use and given back through a
 * cleanup registered with the session. Pixels are read through the pager, group and block of
 * setPageInfo, which has to come before getData unless the tile is blank.
 */
#include "core/image/tiles/Tile.h"

#include <new>

#include "core/base/DataBuffer.h"
#include "core/image/tiles/TileAllocatorCleanup.h"
#include "core/paging/PagingSystemInterface.h"
#include "core/runtime/FixedBlockAllocatorInterface.h"
#include "core/session/AutoMutexLocker.h"
#include "core/session/ORVISession.h"

namespace Orvi {

namespace {

std::atomic<FixedBlockAllocatorInterface*> tileHeap = nullptr;

FixedBlockAllocatorInterface& heapOfTiles() {
  FixedBlockAllocatorInterface* heap = tileHeap.load(std::memory_order_acquire);
  if (heap) return *heap;
  ORVISession& session = *ORVISession::Session();
  AutoMutexLocker const locker(session.lazyCreationLock());
  // Another thread can have made the heap between the first look and the lock.
  heap = tileHeap.load(std::memory_order_acquire);
  if (!heap) {
    session.createFixedBlockHeap(sizeof(Tile), heap);
    std::unique_ptr<FixedBlockAllocatorInterface> owned(heap);
    if (!heap) throw std::bad_alloc();
    auto cleanup = std::make_unique<TileAllocatorCleanup>(tileHeap);
    session.registerGlobalPointer(cleanup.get());
    static_cast<void>(cleanup.release());
    // Published last: if anything above throws, tileHeap stays null and the next call tries again.
    tileHeap.store(owned.release(), std::memory_order_release);
  }
  return *heap;
}

}  // namespace

// Positions are kept in 16 bits, so at() gives back rows and columns from 0 to 65535 unchanged.
Tile::Tile(int row, int column)
    : row_(static_cast<std::uint16_t>(row)),
      column_(static_cast<std::uint16_t>(column)) {}

Tile::Tile(RowColumn const& at) : Tile(at.row, at.column) {}

Tile::~Tile() = default;

void* Tile::operator new(std::size_t) {
  void* const block = heapOfTiles().allocate();
  if (!block) throw std::bad_alloc();
  return block;
}

void Tile::operator delete(void* block) noexcept {
  if (block) tileHeap.load(std::memory_order_acquire)->deallocate(block);
}

void Tile::setBlank(bool blank) {
  if (numReferences() < 2) blank_ = blank;
}

int Tile::decrementReference() {
  // A failed exchange loads the count anew and tries again. It never falls below 0: from 2 this
  // answers 1, from 1 it answers 0.
  int count = references_.load(std::memory_order_relaxed);
  while (count >= 1 && !references_.compare_exchange_weak(count, count - 1,
                                                          std::memory_order_acq_rel)) {
  }
  return count >= 1 ? count - 1 : count;
}

void Tile::setPageInfo(PagingSystemInterface* pager, long long group, long long block) {
  pager_ = pager;
  group_ = group;
  block_ = block;
}

void Tile::getPageInfo(PagingSystemInterface*& pager, long long& group,
                       long long& block) const {
  pager = pager_;
  group = group_;
  block = block_;
}

bool Tile::getData(DataBuffer& pixels) const {
  if (blank_) return false;
  pager_->getBlock(group_, block_, pixels.dataPtr());
  return true;
}

}  // namespace Orvi
