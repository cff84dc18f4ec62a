#include "core/image/context/ChunkPool.h"

#include <algorithm>
#include <utility>

#include "core/image/TiledImage.h"
#include "core/paging/TemporaryPagingAndJobManager.h"
#include "core/session/AutoMutexLocker.h"
#include "core/session/ORVISession.h"

namespace Orvi {

ChunkPool::ChunkPool() = default;

ChunkPool::~ChunkPool() = default;

void ChunkPool::construct(TiledImage* image, RowColumn const& tiles, int slots) {
  image_ = image;
  tileRowBytes_ = image->bytesPerTileRow();
  tileHeight_ = image->tileSize().height;
  lock_.reset(gpSession->runTime()->newMutexLock());
  rowHeads_.resize(tiles.row);
  // More than all tiles are never needed, whatever a client asks for.
  long long const all = static_cast<long long>(tiles.row) * tiles.column;
  slots_.resize(std::clamp<long long>(slots, 1, std::max(all, 1LL)));
  reactor_ = std::make_unique<TileModifiedReactor>(image);
}

void ChunkPool::construct(unsigned char* pixels, int stride, Size const& extent) {
  tileRowBytes_ = extent.width;
  tileHeight_ = extent.height;
  slots_.push_back(std::make_unique<Chunk>(pixels, stride, extent.width, extent.height));
  rowHeads_.push_back(slots_[0].get());
}

Chunk* ChunkPool::findInRow(RowColumn const& tile) const {
  // Tiles are mostly visited one after the other, and lie in the list in that order.
  if (last_ && last_->tile.row == tile.row)
    for (Chunk* neighbour : {last_->previous, last_->next})
      if (neighbour && neighbour->tile.column == tile.column) return neighbour;
  Chunk* chunk = rowHeads_[tile.row];
  while (chunk && chunk->tile.column != tile.column) chunk = chunk->next;
  return chunk;
}

Chunk* ChunkPool::find(RowColumn const& tile) {
  Chunk* const chunk = findInRow(tile);
  if (chunk && !chunk->isCurrent()) refresh(*chunk);
  return chunk;
}

Chunk* ChunkPool::load(RowColumn const& tile) {
  withRetries([&] { exchange(tile); });
  return rowHeads_[tile.row];
}

/// The new tile takes the place of the oldest, and comes first in its row.
void ChunkPool::exchange(RowColumn const& tile) {
  AutoMutexLocker const locker(lock_.get());
  std::unique_ptr<Chunk>& slot = slots_[nextSlot_];
  if (slot) {
    store(*slot);
    // The next tile goes into the same memory.
    std::unique_ptr<Chunk> chunk = std::move(slot);
    forget(*chunk);
    read(*chunk, tile);
    slot = std::move(chunk);
  } else {
    auto chunk = std::make_unique<Chunk>(image_);
    read(*chunk, tile);
    slot = std::move(chunk);
  }
  nextSlot_ = (nextSlot_ + 1) % static_cast<int>(slots_.size());
  Chunk*& head = rowHeads_[tile.row];
  if (head) slot->prepend(head);
  head = slot.get();
}

Chunk& ChunkPool::seek(int byteColumn, int row) {
  RowColumn const tile(row / tileHeight_, byteColumn / tileRowBytes_);
  Chunk* chunk = find(tile);
  if (!chunk) chunk = load(tile);
  last_ = chunk;
  return *chunk;
}

/// Reads the tile again, since somebody else wrote it.
void ChunkPool::refresh(Chunk& chunk) {
  AutoMutexLocker const locker(lock_.get());
  // The changes can be back: another thread tried to store them, and failed.
  if (chunk.modified.load(std::memory_order_relaxed)) return;
  try {
    read(chunk, chunk.tile);
  } catch (...) {
    int const slot = forget(chunk);
    slots_[slot].reset();
    throw;
  }
}

void ChunkPool::read(Chunk& chunk, RowColumn const& tile) {
  // Before the tile is read: who writes it from now on will be noticed.
  chunk.outdated = &reactor_->flag(tile.row, tile.column);
  chunk.outdated->exchange(false, std::memory_order_acq_rel);
  chunk.setTo(tile);
}

void ChunkPool::store(Chunk& chunk) {
  // This very thread can be the one who keeps the tile from being written.
  if (heldTile_ == chunk.tile)
    chunk.writeModifiedShared();
  else
    chunk.writeModified();
}

/// Unlinks the chunk. Its slot, or -1.
int ChunkPool::forget(Chunk& chunk) {
  Chunk*& head = rowHeads_[chunk.tile.row];
  if (head == &chunk) head = chunk.next;
  chunk.remove();
  if (last_ == &chunk) last_ = nullptr;
  auto const slot = std::find_if(slots_.begin(), slots_.end(),
                                 [&](auto& held) { return held.get() == &chunk; });
  return slot == slots_.end() ? -1 : static_cast<int>(slot - slots_.begin());
}

int ChunkPool::unload(Chunk* chunk) {
  if (!image_) return -1;
  int slot = -1;
  withRetries([&] {
    AutoMutexLocker const locker(lock_.get());
    store(*chunk);
    slot = forget(*chunk);
    if (slot >= 0) slots_[slot].reset();
  });
  return slot;
}

void ChunkPool::flushCache() {
  if (!image_) return;
  withRetries([this] {
    AutoMutexLocker const locker(lock_.get());
    for (auto& slot : slots_) {
      if (!slot) continue;
      store(*slot);
      forget(*slot);
      slot.reset();
    }
    nextSlot_ = 0;
  });
}

void ChunkPool::writeBack() {
  if (!image_) return;
  AutoMutexLocker const locker(lock_.get());
  for (auto& slot : slots_)
    if (slot) slot->writeModifiedShared();
}

std::vector<std::unique_ptr<Chunk>> ChunkPool::takeModified() {
  std::vector<std::unique_ptr<Chunk>> taken;
  AutoMutexLocker const locker(lock_.get());
  for (auto& slot : slots_) {
    if (!slot || !slot->modified) continue;
    forget(*slot);
    slot->outdated = nullptr;
    taken.push_back(std::move(slot));
  }
  return taken;
}

void ChunkPool::detach() {
  reactor_.reset();
  last_ = nullptr;
  slots_.clear();
  rowHeads_.clear();
  image_ = nullptr;
}

void ChunkPool::holdTile(RowColumn const& tile) {
  image_->handOut(tile);
  AutoMutexLocker const locker(lock_.get());
  heldTile_ = tile;
}

void ChunkPool::releaseTile() {
  std::optional<RowColumn> released;
  {
    AutoMutexLocker const locker(lock_.get());
    released = std::exchange(heldTile_, std::nullopt);
  }
  if (released) image_->takeBack(*released);
}

}  // namespace Orvi
