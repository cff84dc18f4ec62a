/*
 * Keeps decoded blocks until their rows are reached, and counts the bytes of all instances in one
 * atomic total. Adding raises it; reach, which clear and the destructor go through, lowers it
 * again.
 */
#include "formats/JPEG2000/Jp2Ahead.h"

#include <algorithm>
#include <atomic>
#include <limits>
#include <utility>

namespace {

constexpr std::int64_t mostBytes = 96 << 20;
std::atomic<std::int64_t> allBytes = 0;

}  // namespace

std::int64_t Jp2Ahead::share() {
  // With 36 MB left, one window may add 12; once it has, the next may add 8.
  return std::max<std::int64_t>(mostBytes - allBytes, 0) / 3;
}

void Jp2Ahead::add(Block block) {
  std::lock_guard const lock(lock_);
  blocks_.push_back(std::move(block));
  allBytes += blocks_.back()->bytes();
}

Jp2Ahead::Block Jp2Ahead::find(Jp2Rect const& area, std::vector<int> const& bands) const {
  std::lock_guard const lock(lock_);
  for (Block const& block : blocks_)
    if (block->covers(area, bands)) return block;
  return nullptr;
}

void Jp2Ahead::reach(std::int64_t row) {
  std::lock_guard const lock(lock_);
  std::erase_if(blocks_, [row](Block const& block) {
    bool const isReached = block->area.top <= row;
    if (isReached) allBytes -= block->bytes();
    return isReached;
  });
}

void Jp2Ahead::clear() { reach(std::numeric_limits<std::int64_t>::max()); }
