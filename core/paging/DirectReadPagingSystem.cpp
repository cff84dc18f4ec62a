/*
 * Gives read-only access to tiles that stay in their image file. getGroupId makes a group and
 * answers its address as the id; the other calls turn the id back into the group and leave the
 * work to it. The group deletes itself through deleteBlock with its last block.
 */
#include "core/paging/DirectReadPagingSystem.h"

#include "core/paging/DirectReadPageGroup.h"

namespace Orvi {

namespace {

// Nothing checks the id, so it must come from getGroupId and its group must still exist.
DirectReadPageGroup* at(long long id) {
  return reinterpret_cast<DirectReadPageGroup*>(id);
}

}  // namespace

DirectReadPagingSystem::~DirectReadPagingSystem() = default;

bool DirectReadPagingSystem::isWriteable(long long const&) const { return false; }

long long DirectReadPagingSystem::invalidGroupId() const { return -1; }

bool DirectReadPagingSystem::isInvalidGroupId(long long const& group) const {
  return group == -1;
}

long long DirectReadPagingSystem::newGroup(int, int, int) { return invalidGroupId(); }

long long DirectReadPagingSystem::newBlock(long long const& group, int row, int column) {
  return at(group)->newBlock(row, column);
}

void DirectReadPagingSystem::deleteBlock(long long const& group, long long const& block) {
  // The group has let go of its own lock when its deleteBlock returns, so it can be deleted here.
  // From then on the id is invalid.
  if (at(group)->deleteBlock(static_cast<int>(block))) delete at(group);
}

void DirectReadPagingSystem::getBlock(long long const& group, long long const& block,
                                      unsigned char* data) {
  at(group)->readBlock(static_cast<int>(block), data);
}

void DirectReadPagingSystem::getBlocks(long long const& group, int count,
                                       long long const* blocks, unsigned char* data) {
  at(group)->readBlocks(count, blocks, data);
}

void DirectReadPagingSystem::storeBlock(long long const&, long long const&,
                                        unsigned char*) {}

void DirectReadPagingSystem::storeBlocks(long long const&, long long const*, int,
                                         unsigned char*) {}

long long DirectReadPagingSystem::getGroupId(
    FileReadDescriptor* file, DataModel::TileSize tileSize, Size const& size,
    DataModelAttributes::BitsPerPixel bitsPerPixel) {
  return reinterpret_cast<long long>(
      new DirectReadPageGroup(*file, tileSize, size, bitsPerPixel));
}

}  // namespace Orvi
