#include "core/paging/DirectReadPageGroup.h"

#include <cstring>

#include "core/base/ORVIException.h"
#include "core/codec/DirectTileReadInterface.h"
#include "core/file/FileDescriptorException.h"
#include "core/file/FileReadDescriptor.h"
#include "core/file/FileReadDescriptorImp.h"
#include "core/image/Internal.h"

namespace Orvi {

namespace {

[[noreturn]] void fail() {
  throw new TemporaryFilePagingSystemException(
      AsciiStringBuffer("Unable to read file."),
      TemporaryFilePagingSystemException::TransferFailed);
}

}  // namespace

DirectReadPageGroup::DirectReadPageGroup(FileReadDescriptor const& file,
                                         DataModel::TileSize tileSize, Size const& size,
                                         DataModelAttributes::BitsPerPixel bitsPerPixel)
    : file_(std::make_unique<FileReadDescriptor>(file)) {
  // The copy has opened the file anew, which can have other tiles by now.
  auto& copy = *static_cast<FileReadDescriptorImp*>(Internal::getRep(file_.get()));
  DataModel::TileSize stored;
  if (!copy.isSupportedAccessMethod(FileReadDescriptor::DirectTiles) ||
      !copy.getTileSize(tileSize, stored) || stored != tileSize)
    throw new FileDescriptorException(AsciiStringBuffer("FileReadDescriptorImp::open"),
                                      FileDescriptorException::FrameNotOpened);
  tiles_ = dynamic_cast<DirectTileReadInterface*>(copy.fileFrameInterface());
  int edge = 0;
  DataModel::tileSize(tileSize, edge, edge);
  int const tileRows = (size.height + edge - 1) / edge;
  tileColumns_ = (size.width + edge - 1) / edge;
  tileBytes_ = DataModel::bytesPerRow(edge, bitsPerPixel) * edge;
  inUse_.resize(static_cast<std::size_t>(tileRows) * tileColumns_);
}

DirectReadPageGroup::~DirectReadPageGroup() = default;

int DirectReadPageGroup::newBlock(int tileRow, int tileColumn) {
  int const index = tileRow * tileColumns_ + tileColumn;
  std::lock_guard const lock(lock_);
  inUse_[index] = 1;
  ++blocksInUse_;
  return index;
}

void DirectReadPageGroup::readBlock(int block, unsigned char* tile) {
  // What the codec doesn't fill is zero.
  std::memset(tile, 0, tileBytes_);
  if (!tiles_->getTileData(block / tileColumns_, block % tileColumns_, tile)) {
    std::memset(tile, 0, tileBytes_);
    fail();
  }
}

void DirectReadPageGroup::readBlocks(int count, long long const* blocks,
                                     unsigned char* tiles) {
  for (int i = 0; i < count; ++i, tiles += tileBytes_)
    readBlock(static_cast<int>(blocks[i]), tiles);
}

bool DirectReadPageGroup::deleteBlock(int block) {
  std::lock_guard const lock(lock_);
  if (inUse_[block]) {
    inUse_[block] = 0;
    --blocksInUse_;
  }
  return blocksInUse_ == 0;
}

}  // namespace Orvi
