#include "formats/JPEG2000/Jp2BlockStore.h"

#include <algorithm>

Jp2Block::Jp2Block(Jp2Rect const& decodedArea, std::vector<int> const& decodedBands)
    : area(decodedArea),
      bands(decodedBands),
      planes(new std::uint8_t[area.width() * area.height() * bands.size()]) {}

bool Jp2Block::covers(Jp2Rect const& otherArea,
                      std::vector<int> const& otherBands) const {
  return otherArea.within(area) == otherArea && std::ranges::includes(bands, otherBands);
}

std::uint8_t const* Jp2Block::row(std::int64_t y, int band) const {
  auto const plane = std::ranges::lower_bound(bands, band) - bands.begin();
  return &planes[plane * planeBytes() + (y - area.top) * area.width()];
}

Jp2BlockStore& Jp2BlockStore::get() {
  // Images can be closed while the process ends.
  static auto& store = *new Jp2BlockStore;
  return store;
}

Jp2BlockStore::Block Jp2BlockStore::find(Tile const& tile, Jp2Rect const& area,
                                         std::vector<int> const& bands) {
  std::lock_guard const lock(lock_);
  for (auto [found, end] = byTile_.equal_range(tile); found != end; ++found)
    if (found->second->block->covers(area, bands)) {
      entries_.splice(entries_.end(), entries_, found->second);
      return found->second->block;
    }
  return nullptr;
}

void Jp2BlockStore::add(Tile const& tile, Block block) {
  std::lock_guard const lock(lock_);
  for (auto [found, end] = byTile_.equal_range(tile); found != end;) {
    Jp2Block const& other = *found->second->block;
    found = block->covers(other.area, other.bands) ? remove(found) : std::next(found);
  }
  bytes_ += block->bytes();
  entries_.push_back({tile, std::move(block)});
  byTile_.emplace(tile, std::prev(entries_.end()));
}

Jp2BlockStore::ByTile::iterator Jp2BlockStore::remove(ByTile::iterator found) {
  bytes_ -= found->second->block->bytes();
  entries_.erase(found->second);
  return byTile_.erase(found);
}

void Jp2BlockStore::shrinkTo(std::int64_t bytes) {
  std::lock_guard const lock(lock_);
  while (bytes_ > bytes && !entries_.empty()) {
    auto oldest = byTile_.lower_bound(entries_.front().tile);
    while (oldest->second != entries_.begin()) ++oldest;
    remove(oldest);
  }
}

void Jp2BlockStore::drop(Jp2CodeStream const& codeStream) {
  std::lock_guard const lock(lock_);
  auto entry = byTile_.lower_bound({&codeStream, 0, 0});
  while (entry != byTile_.end() && entry->first.codeStream == &codeStream)
    entry = remove(entry);
}

std::unique_ptr<Jp2BlockStore::Claim> Jp2BlockStore::claim(
    Tile const& tile, Jp2Rect const& strip, Jp2Rect const& needed,
    std::vector<int> const& bands) {
  std::lock_guard const lock(lock_);
  for (Claim const* const other : claims_)
    if (other->tile_ == tile && !other->strip_.within(strip).isEmpty()) return nullptr;
  Jp2Rect const around{needed.left - 1, needed.top - 1, needed.right + 1,
                       needed.bottom + 1};
  auto const isBeside = [&](ByTile::value_type const& known) {
    Jp2Block const& part = *known.second->block;
    Jp2Rect const common = part.area.within(around);
    return !common.isEmpty() && part.covers(common, bands);
  };
  auto const [first, last] = byTile_.equal_range(tile);
  if (2 * needed.width() * needed.height() < strip.width() * strip.height() &&
      std::none_of(first, last, isBeside))
    return nullptr;
  auto claim = std::make_unique<Claim>(tile, strip);
  claims_.push_back(claim.get());
  return claim;
}

Jp2BlockStore::Claim::~Claim() {
  Jp2BlockStore& store = get();
  std::lock_guard const lock(store.lock_);
  std::erase(store.claims_, this);
}
