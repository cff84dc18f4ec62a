#pragma once

#include <cstdint>
#include <mutex>
#include <vector>

#include "formats/JPEG2000/Jp2BlockStore.h"

/// What was decoded of a window before its rows were asked for. Others push it out of the
/// store meanwhile, as hosts that read many maps in turns do. Any thread can call it.
class Jp2Ahead {
 public:
  using Block = Jp2BlockStore::Block;

  Jp2Ahead() = default;
  Jp2Ahead(Jp2Ahead const&) = delete;
  Jp2Ahead& operator=(Jp2Ahead const&) = delete;
  ~Jp2Ahead() { clear(); }

  /// How many bytes a window can add at once. All together hold no more than there is
  /// room for, and those that come late still get some.
  static std::int64_t share();

  void add(Block block);
  /// One that has that area and all of these bands, or null.
  Block find(Jp2Rect const& area, std::vector<int> const& bands) const;
  /// Those that begin at the row or above it are no longer ahead.
  void reach(std::int64_t row);
  void clear();

 private:
  std::mutex mutable lock_;
  std::vector<Block> blocks_;  // under it
};
