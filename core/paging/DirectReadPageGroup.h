#pragma once

#include <memory>
#include <mutex>
#include <vector>

#include "core/base/Size.h"
#include "core/model/DataModel.h"

namespace Orvi {

class FileReadDescriptor;
class TileFile;

/// The tiles of one image in the DirectReadPagingSystem. A block is a tile's index, row
/// by row.
class DirectReadPageGroup {
 public:
  DirectReadPageGroup(FileReadDescriptor const& file, DataModel::TileSize tileSize,
                      Size const& size, DataModelAttributes::BitsPerPixel bitsPerPixel);
  ~DirectReadPageGroup();

  int newBlock(int tileRow, int tileColumn);
  void readBlock(int block, unsigned char* tile);
  void readBlocks(int count, long long const* blocks, unsigned char* tiles);
  /// Answers whether it was the last block in use.
  bool deleteBlock(int block);

 private:
  std::shared_ptr<TileFile> const file_;
  std::mutex lock_;
  std::vector<unsigned char> inUse_;  // under lock_
  int blocksInUse_ = 0;               // under lock_
};

}  // namespace Orvi
