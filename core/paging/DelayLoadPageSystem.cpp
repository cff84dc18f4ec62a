/*
 * Offers delayed loading as a paging system: a group id is the address of a DelayLoadPageGroup, a
 * block id the index of a tile in it. Calls on a group go straight to that object, which falls
 * back on the default pager. getGroupId() creates it, and deleting or moving its last block
 * destroys it, after which the id must not be used.
 */
#include "core/paging/DelayLoadPageSystem.h"

#include "core/paging/DelayLoadPageGroup.h"

namespace Orvi {

namespace {

// Nothing checks the id, so it must come from getGroupId() and its group must still exist.
DelayLoadPageGroup* at(long long id) { return reinterpret_cast<DelayLoadPageGroup*>(id); }

}  // namespace

DelayLoadPageSystem::DelayLoadPageSystem(PagingSystemInterface* defaultPager)
    : defaultPager_(defaultPager) {}

DelayLoadPageSystem::~DelayLoadPageSystem() = default;

bool DelayLoadPageSystem::isWriteable(long long const& group) const {
  return at(group)->isWriteable();
}

long long DelayLoadPageSystem::invalidGroupId() const {
  return defaultPager_->invalidGroupId();
}

// Compares without going to the group, so it may be asked of an id that at() couldn't take.
bool DelayLoadPageSystem::isInvalidGroupId(long long const& group) const {
  return defaultPager_->isInvalidGroupId(group);
}

// Rows, columns and bytes aren't enough here, as a group needs a file to read from; getGroupId()
// takes one.
long long DelayLoadPageSystem::newGroup(int, int, int) { return invalidGroupId(); }

long long DelayLoadPageSystem::newBlock(long long const& group, int row, int column) {
  return at(group)->newBlock(row, column);
}

void DelayLoadPageSystem::deleteBlock(long long const& group, long long const& block) {
  // The group can't delete itself while it holds its own lock, so it reports the last block and is
  // destroyed after the lock is released.
  if (at(group)->deleteBlock(static_cast<int>(block))) delete at(group);
}

void DelayLoadPageSystem::getBlock(long long const& group, long long const& block,
                                   unsigned char* data) {
  at(group)->readBlock(static_cast<int>(block), data);
}

void DelayLoadPageSystem::getBlocks(long long const& group, int count,
                                    long long const* blocks, unsigned char* data) {
  at(group)->readBlocks(count, blocks, data);
}

void DelayLoadPageSystem::storeBlock(long long const& group, long long const& block,
                                     unsigned char* data) {
  at(group)->storeBlock(static_cast<int>(block), data);
}

void DelayLoadPageSystem::storeBlocks(long long const& group, long long const* blocks,
                                      int count, unsigned char* data) {
  at(group)->storeBlocks(blocks, count, data);
}

// The new group has no blocks yet. As it goes with its last block, a caller has to take at least
// one with newBlock() for it to be freed.
long long DelayLoadPageSystem::getGroupId(FileReadDescriptor* file,
                                          DataModel::TileSize tileSize, Size const& size,
                                          DataModelAttributes::BitsPerPixel bitsPerPixel,
                                          bool writeable) {
  return reinterpret_cast<long long>(new DelayLoadPageGroup(
      *file, tileSize, size, bitsPerPixel, writeable, defaultPager_));
}

void DelayLoadPageSystem::getDefaultPagerGroupId(long long const& group,
                                                 long long& defaultGroup) const {
  at(group)->getDefaultPagerGroupId(defaultGroup);
}

void DelayLoadPageSystem::moveBlockToDefaultPager(long long const& group,
                                                  long long const& block,
                                                  unsigned char* tile,
                                                  long long& defaultBlock) {
  // The moved block outlives the group, because it now belongs to the default pager's group.
  if (at(group)->moveBlockToDefaultPager(static_cast<int>(block), tile, defaultBlock))
    delete at(group);
}

bool DelayLoadPageSystem::hasRoom(long long const& group) const {
  return at(group)->hasRoom();
}

bool DelayLoadPageSystem::hasStoredTiles(long long const& group) const {
  return at(group)->hasStoredTiles();
}

bool DelayLoadPageSystem::load(long long const& group, int count,
                               long long const* blocks) const {
  return at(group)->load(count, blocks);
}

// On true, pager, group and block together name the tile in the default pager, and the caller can
// read it there without this class. All three have to be used together, since the block id means
// nothing here any more. On false none of them is changed.
bool DelayLoadPageSystem::findLoaded(PagingSystemInterface*& pager, long long& group,
                                     long long& block) const {
  if (!at(group)->findLoaded(group, block)) return false;
  pager = defaultPager_;
  return true;
}

}  // namespace Orvi
