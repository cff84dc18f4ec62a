/*
 * Moves a tile between the image and a private buffer, and links chunks into a doubly linked list.
 * `setTo` fills the buffer and records its place in the image; both write methods clear `modified`
 * before they copy and set it again if storing throws. The link methods know no list head, so the
 * caller has to update it.
 */
#include "core/image/context/Chunk.h"

#include <cstdint>

#include "core/image/TiledImage.h"

namespace Orvi {

namespace {

/// Marks the changes again unless they were stored.
class ModifiedMark {
 public:
  /// False when there was nothing to store.
  explicit ModifiedMark(std::atomic<bool>& modified)
      : modified_(modified),
        pending_(modified.exchange(false, std::memory_order_acquire)) {}
  // Runs during unwinding too, so a throw while storing leaves the tile marked for another try.
  ~ModifiedMark() {
    if (pending_) modified_.store(true, std::memory_order_release);
  }
  explicit operator bool() const { return pending_; }
  void stored() { pending_ = false; }

 private:
  std::atomic<bool>& modified_;
  bool pending_;
};

}  // namespace

Chunk::Chunk(TiledImage* owner)
    : rowBytes(owner->bytesPerTileRow()),
      rows(owner->tileSize().height),
      stride(rowBytes),
      image(owner),
      buffer_(owner->bytesPerTile()) {
  // Set in the body because `data` is declared before `buffer_`: an initializer would run before
  // the buffer exists.
  data = buffer_.dataPtr();
}

Chunk::Chunk(unsigned char* pixels, int newStride, int newRowBytes, int newRows)
    : data(pixels), rowBytes(newRowBytes), rows(newRows), stride(newStride) {}

void Chunk::setTo(RowColumn const& newTile) {
  tile = newTile;
  // With 256 bytes to a row and 64 rows, the tile at row 1, column 2 starts at byte 512 and row
  // 64.
  firstByte = tile.column * rowBytes;
  firstRow = tile.row * rows;
  image->readTiles(tile, 1, false, image->wholeTile(), data);
}

void Chunk::writeModified() {
  ModifiedMark mark(modified);
  if (!mark) return;
  image->writeTiles(tile.row, tile.column, 1, data);
  mark.stored();
}

void Chunk::writeModifiedShared() {
  ModifiedMark mark(modified);
  if (!mark) return;
  // The image is given a snapshot, so pixels written meanwhile can't change what is being stored.
  DataBuffer copy(buffer_.numBytes());
  auto* const from = reinterpret_cast<std::uint64_t*>(data);
  auto* const to = reinterpret_cast<std::uint64_t*>(copy.dataPtr());
  // Rows of a tile are 8 bytes long or a multiple.
  for (int i = 0; i < buffer_.numBytes() / 8; ++i)
    to[i] = __atomic_load_n(from + i, __ATOMIC_RELAXED);
  image->writeBackTile(tile, copy.dataPtr());
  mark.stored();
}

void Chunk::append(Chunk* chunk) {
  chunk->next = next;
  chunk->previous = this;
  if (next) next->previous = chunk;
  next = chunk;
}

void Chunk::prepend(Chunk* chunk) {
  // The link to the chunk before is read first, since the last line overwrites it.
  previous = chunk->previous;
  next = chunk;
  if (previous) previous->next = this;
  chunk->previous = this;
}

void Chunk::remove() {
  if (previous) previous->next = next;
  if (next) next->previous = previous;
  previous = next = nullptr;
}

}  // namespace Orvi
