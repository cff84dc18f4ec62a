#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <memory>

#include "core/image/tiles/RowColumn.h"
#include "core/runtime/ReadManyWriteOneLock.h"

namespace Orvi {

class DataBuffer;
class PagingSystemInterface;

/// Where a tile's pixels are. The grids of an image and of its copies hold the same tile
/// until one of them writes it. What a tile says of its pixels changes only under its
/// write lock.
class Tile {
 public:
  Tile(int row, int column);
  explicit Tile(RowColumn const& at);
  ~Tile();
  Tile(Tile const&) = delete;
  Tile& operator=(Tile const&) = delete;

  static void* operator new(std::size_t);
  static void operator delete(void* block) noexcept;

  RowColumn at() const { return {row_, column_}; }
  /// A blank tile has no pixels stored; all have the image's clear colour.
  bool isBlank() const { return blank_; }
  /// A shared tile keeps its state.
  void setBlank(bool blank);

  int numReferences() const { return references_.load(std::memory_order_acquire); }
  void addReference() { references_.fetch_add(1, std::memory_order_relaxed); }
  /// Answers how many are left. Who gets 0 deletes the tile and its block.
  int decrementReference();

  void setPageInfo(PagingSystemInterface* pager, long long group, long long block);
  void getPageInfo(PagingSystemInterface*& pager, long long& group,
                   long long& block) const;
  /// False for a blank tile, which leaves the buffer alone.
  bool getData(DataBuffer& pixels) const;

 private:
  friend class TileGrid;

  std::int64_t group_ = 0;
  std::int64_t block_ = 0;
  PagingSystemInterface* pager_ = nullptr;
  // Made when it is first claimed. Whoever waits for it holds it too: the tile can go
  // meanwhile.
  std::shared_ptr<ReadManyWriteOneLock> lock_;  // set once, under the grid's mutex
  std::uint16_t row_;
  std::uint16_t column_;
  std::atomic<std::int32_t> references_ = 1;
  bool blank_ = true;
};

}  // namespace Orvi
