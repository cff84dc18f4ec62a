/*
 * Keeps decoded blocks for the whole process, so that views of one code stream share them. A list
 * sorted by last use holds the blocks, and a map by tile points into it; `find` moves an entry to
 * the end, and `shrinkTo` takes entries from the front. Failed tiles, recent windows and claimed
 * strips are kept beside them under the same mutex. Tiles name their code stream by address, so
 * `drop` must run before that address can be used again.
 */
#include "formats/JPEG2000/Jp2BlockStore.h"

#include <pthread.h>

#include <algorithm>
#include <cstddef>
#include <new>

#include "formats/JPEG2000/Jp2Cores.h"

namespace {

/// Several viewers, or threads of a server, take turns.
constexpr std::size_t mostWindows = 16;
/// The pixels that a common one reaches across. All that a part touches are decoded.
constexpr std::int64_t codeBlock = 128;

}  // namespace

// The samples are left unset here: whoever makes a block has to fill all planes before it is
// shared.
Jp2Block::Jp2Block(Jp2Rect const& decodedArea, std::vector<int> const& decodedBands)
    : area(decodedArea),
      bands(decodedBands),
      planes(new std::uint8_t[area.width() * area.height() * bands.size()]) {}

bool Jp2Block::covers(Jp2Rect const& otherArea,
                      std::vector<int> const& otherBands) const {
  return otherArea.within(area) == otherArea && std::ranges::includes(bands, otherBands);
}

std::uint8_t const* Jp2Block::row(std::int64_t y, int band) const {
  // The plane is the place in the list, not the number of the band: with bands 0 and 3, band 3 is
  // in plane 1. The band must be in the list, as nothing checks it here.
  auto const plane = std::ranges::lower_bound(bands, band) - bands.begin();
  return &planes[plane * planeBytes() + (y - area.top) * area.width()];
}

Jp2BlockStore& Jp2BlockStore::get() {
  // Never destroyed: images can be closed while the process ends.
  alignas(Jp2BlockStore) static std::byte place[sizeof(Jp2BlockStore)];
  static auto& store = *new (place) Jp2BlockStore;
  return store;
}

Jp2BlockStore::Jp2BlockStore() {
  // A forked process has none of the threads that were at work here.
  ::pthread_atfork([] { get().lock_.lock(); }, [] { get().lock_.unlock(); },
                   [] {
                     // The lock was taken before the fork, so no other thread was halfway through
                     // a change. Claims of threads that are gone would otherwise block their
                     // strips for good.
                     Jp2Cores::startAgain();
                     get().claims_.clear();
                     get().lock_.unlock();
                   });
}

Jp2BlockStore::Block Jp2BlockStore::find(Tile const& tile, Jp2Rect const& area,
                                         std::vector<int> const& bands) {
  std::lock_guard const lock(lock_);
  for (auto [found, end] = byTile_.equal_range(tile); found != end; ++found)
    if (found->second->block->covers(area, bands)) {
      // Splicing moves the node itself, so the iterator in `byTile_` stays valid.
      entries_.splice(entries_.end(), entries_, found->second);
      return found->second->block;
    }
  return nullptr;
}

std::int64_t Jp2BlockStore::pixelsDecoded(Tile const& tile, Jp2Rect const& area) {
  std::lock_guard const lock(lock_);
  std::int64_t pixels = 0;
  for (auto [found, end] = byTile_.equal_range(tile); found != end; ++found)
    pixels += found->second->block->area.grown(codeBlock).within(area).size();
  return pixels;
}

void Jp2BlockStore::add(Tile const& tile, Block block) {
  std::lock_guard const lock(lock_);
  for (auto [found, end] = byTile_.equal_range(tile); found != end;) {
    // Blocks that are covered just in part stay. `found` is no longer valid after `remove`, which
    // hands back the next position.
    Jp2Block const& other = *found->second->block;
    found = block->covers(other.area, other.bands) ? remove(found) : std::next(found);
  }
  // This must come before the move below, which leaves `block` null.
  bytes_ += block->bytes();
  entries_.push_back({tile, std::move(block)});
  byTile_.emplace(tile, std::prev(entries_.end()));
}

void Jp2BlockStore::setFailed(Tile const& tile, bool hasFailed) {
  std::lock_guard const lock(lock_);
  if (hasFailed)
    failed_.insert(tile);
  else
    failed_.erase(tile);
}

bool Jp2BlockStore::hasFailed(Tile const& tile) {
  std::lock_guard const lock(lock_);
  return failed_.contains(tile);
}

Jp2BlockStore::ByTile::iterator Jp2BlockStore::remove(ByTile::iterator found) {
  // The size is read through the list entry, so it is subtracted before that goes.
  bytes_ -= found->second->block->bytes();
  entries_.erase(found->second);
  return byTile_.erase(found);
}

void Jp2BlockStore::shrinkTo(std::int64_t bytes) {
  std::lock_guard const lock(lock_);
  while (bytes_ > bytes && !entries_.empty()) {
    // Several blocks can share a tile, so this steps on to the one at the front of the list.
    auto oldest = byTile_.lower_bound(entries_.front().tile);
    while (oldest->second != entries_.begin()) ++oldest;
    remove(oldest);
  }
}

void Jp2BlockStore::drop(Jp2CodeStream const& codeStream) {
  std::lock_guard const lock(lock_);
  // Tiles sort by code stream first, so its blocks are neighbours, and reduction 0 with number 0
  // comes before them.
  auto entry = byTile_.lower_bound({&codeStream, 0, 0});
  while (entry != byTile_.end() && entry->first.codeStream == &codeStream)
    entry = remove(entry);
  std::erase_if(failed_,
                [&](Tile const& tile) { return tile.codeStream == &codeStream; });
  std::erase_if(windows_,
                [&](Window const& window) { return window.codeStream == &codeStream; });
}

bool Jp2BlockStore::setWindow(Window const& window) {
  std::lock_guard const lock(lock_);
  // A window that is set again moves to the end and isn't compared with itself.
  std::erase(windows_, window);
  Jp2Rect const around = window.area.grown(1);
  bool const touches = std::ranges::any_of(windows_, [&](Window const& other) {
    return other.codeStream == window.codeStream && other.reduction == window.reduction &&
           !other.area.within(around).isEmpty();
  });
  if (windows_.size() == mostWindows) windows_.pop_front();
  windows_.push_back(window);
  return touches;
}

std::unique_ptr<Jp2BlockStore::Claim> Jp2BlockStore::claim(Tile const& tile,
                                                           Jp2Rect const& strip) {
  std::lock_guard const lock(lock_);
  // Looking and adding under one lock keeps two threads from getting strips that overlap.
  for (Claim const* const other : claims_)
    if (other->tile_ == tile && !other->strip_.within(strip).isEmpty()) return nullptr;
  auto claim = std::make_unique<Claim>(tile, strip);
  claims_.push_back(claim.get());
  return claim;
}

Jp2BlockStore::Claim::~Claim() {
  // The mutex isn't recursive, so a claim must not end while its thread holds the lock.
  Jp2BlockStore& store = get();
  std::lock_guard const lock(store.lock_);
  std::erase(store.claims_, this);
}
