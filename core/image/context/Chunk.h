#pragma once

#include <atomic>
#include <cstddef>

#include "core/base/DataBuffer.h"
#include "core/base/HeapOperators.h"
#include "core/image/tiles/RowColumn.h"

namespace Orvi {

class TiledImage;

/// A context's copy of a tile, or a window on a client's own pixels.
/// Rows are counted in bytes: a client's rows may begin anywhere.
class Chunk : public HeapOperators {
 public:
  /// Holds nothing before `setTo`.
  explicit Chunk(TiledImage* image);
  /// `rowBytes` of each row belong to the image, the rest of the stride is the client's.
  Chunk(unsigned char* pixels, int stride, int rowBytes, int rows);

  /// Reads a tile. Changes must be written back before.
  void setTo(RowColumn const& tile);
  /// Stores the changes, if there are any. When that throws they are still marked.
  void writeModified();
  /// The same while the owner goes on writing single pixels, and clients have the tile.
  void writeModifiedShared();

  /// Links `chunk` behind this one.
  void append(Chunk* chunk);
  /// Links this one before `chunk`.
  void prepend(Chunk* chunk);
  void remove();

  bool contains(int byteColumn, int row) const {
    return static_cast<unsigned>(byteColumn - firstByte) <
               static_cast<unsigned>(rowBytes) &&
           static_cast<unsigned>(row - firstRow) < static_cast<unsigned>(rows);
  }
  unsigned char* rowAt(int row) const {
    return data + static_cast<std::ptrdiff_t>(row - firstRow) * stride;
  }
  unsigned char* at(int byteColumn, int row) const {
    return rowAt(row) + (byteColumn - firstByte);
  }

  /// Whether nobody else wrote the tile since it was read, or this context did too: its
  /// own changes win.
  bool isCurrent() const {
    return !outdated || !outdated->load(std::memory_order_acquire) ||
           modified.load(std::memory_order_relaxed);
  }

  Chunk* next = nullptr;
  Chunk* previous = nullptr;
  unsigned char* data = nullptr;
  int firstByte = 0;
  int firstRow = 0;
  int rowBytes = 0;
  int rows = 0;
  int stride = 0;
  /// Null over a client's pixels.
  TiledImage* const image = nullptr;
  RowColumn tile;
  /// Set by the owner after each write, and cleared before the pixels are copied to the
  /// tile, which other threads do too. So a write during the copy is stored the next
  /// time.
  std::atomic<bool> modified = false;
  /// The notice that somebody wrote the tile; null over a client's pixels.
  std::atomic<bool>* outdated = nullptr;

 private:
  DataBuffer buffer_;
};

}  // namespace Orvi
