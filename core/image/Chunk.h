#pragma once

#include <atomic>

#include "core/base/DataBuffer.h"
#include "core/base/HeapOperators.h"
#include "core/image/RowColumn.h"

namespace Orvi {

class TiledImage;

/// A context's copy of a tile, or a window on a client's own pixels.
/// Rows are counted in bytes: a client's rows may begin anywhere.
class Chunk : public HeapOperators {
 public:
  /// Reads the tile.
  Chunk(TiledImage* image, RowColumn tile);
  /// `rowBytes` of each row belong to the image, the rest of the stride is the client's.
  Chunk(unsigned char* pixels, int stride, int rowBytes, int rows);
  /// Drops changes: whoever wants them calls `writeModified` first, which can fail.
  ~Chunk() = default;

  /// Becomes the copy of another tile. The changes must be written back already.
  void setTo(RowColumn tile);
  /// Stores the changes, if any. When that throws they are still marked as changes.
  void writeModified();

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
  unsigned char* at(int byteColumn, int row) const {
    return data + static_cast<long>(row - firstRow) * stride + (byteColumn - firstByte);
  }

  Chunk* next = nullptr;
  Chunk* previous = nullptr;
  unsigned char* data = nullptr;
  int firstByte = 0;
  int firstRow = 0;
  int rowBytes = 0;
  int rows = 0;
  int stride = 0;
  TiledImage* const image;
  RowColumn tile;
  /// Set after each write, by the owner. Cleared before the pixels are copied to the
  /// tile, which other threads do too: a write in between is then stored by the next one.
  std::atomic<bool> modified = false;
  /// The image's notice that somebody wrote the tile; null for a client's pixels.
  std::atomic<unsigned char>* outdated = nullptr;

 private:
  void read();

  DataBuffer buffer_;
};

}  // namespace Orvi
