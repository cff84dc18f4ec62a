/*
 * Hands out the tiles of one image as blocks and reads them from the image's file through file_.
 * Only the record of blocks in use is under lock_; reads go to the file without it.
 */
#include "core/paging/DirectReadPageGroup.h"

#include "core/paging/TileFile.h"

namespace Orvi {

DirectReadPageGroup::DirectReadPageGroup(FileReadDescriptor const& file,
                                         DataModel::TileSize tileSize, Size const& size,
                                         DataModelAttributes::BitsPerPixel bitsPerPixel)
    : file_(std::make_shared<TileFile>(file, tileSize, size, bitsPerPixel)),
      inUse_(static_cast<std::size_t>(file_->tileRows()) * file_->tileColumns()) {}

DirectReadPageGroup::~DirectReadPageGroup() = default;

int DirectReadPageGroup::newBlock(int tileRow, int tileColumn) {
  // With 5 columns, row 2 and column 3 give block 13, and readBlock gets them back as 13 / 5 and
  // 13 % 5.
  int const index = tileRow * file_->tileColumns() + tileColumn;
  std::lock_guard const lock(lock_);
  inUse_[index] = 1;
  ++blocksInUse_;
  return index;
}

void DirectReadPageGroup::readBlock(int block, unsigned char* tile) {
  file_->readTiles(block / file_->tileColumns(), block % file_->tileColumns(), 1, tile);
}

void DirectReadPageGroup::readBlocks(int count, long long const* blocks,
                                     unsigned char* tiles) {
  for (int i = 0; i < count; ++i, tiles += file_->tileBytes())
    readBlock(static_cast<int>(blocks[i]), tiles);
}

bool DirectReadPageGroup::deleteBlock(int block) {
  std::lock_guard const lock(lock_);
  // A block that is no longer in use isn't counted down a second time.
  if (inUse_[block]) {
    inUse_[block] = 0;
    --blocksInUse_;
  }
  return blocksInUse_ == 0;
}

}  // namespace Orvi
