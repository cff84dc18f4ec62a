#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <vector>

#include "core/base/Size.h"
#include "core/model/DataModel.h"

namespace Orvi {

class FileReadDescriptor;
class PagingSystemInterface;
class TileFile;

/// The tiles of one image in the DelayLoadPageSystem. A block is a tile's index, row by
/// row.
class DelayLoadPageGroup {
 public:
  DelayLoadPageGroup(FileReadDescriptor const& file, DataModel::TileSize tileSize,
                     Size const& size, DataModelAttributes::BitsPerPixel bitsPerPixel,
                     bool writeable, PagingSystemInterface* defaultPager);
  ~DelayLoadPageGroup();

  int newBlock(int tileRow, int tileColumn);
  void readBlock(int block, unsigned char* tile);
  void readBlocks(int count, long long const* blocks, unsigned char* tiles);
  void storeBlock(int block, unsigned char* tile);
  void storeBlocks(long long const* blocks, int count, unsigned char* tiles);
  /// Both answer whether it was the last block in use.
  bool deleteBlock(int block);
  bool moveBlockToDefaultPager(int block, unsigned char* tile, long long& defaultBlock);

  /// Loads blocks together with others that are decoded with them. False when they are to
  /// be read here.
  bool load(int count, long long const* blocks);
  /// Once a block is loaded, its place in the default paging system.
  bool findLoaded(long long& group, long long& block);
  bool isWriteable() const { return writeable_; }
  bool hasRoom() const { return writeable_ && !isFull_; }
  /// See TileFile.
  bool hasStoredTiles() const;
  void getDefaultPagerGroupId(long long& group) const { group = defaultGroup_; }

 private:
  struct DelayLoadPageBlock {
    long long defaultBlock = -1;
    bool inUse = false;
    bool loaded = false;  // the default paging system has the pixels, or gets them now
  };

  bool isAdjacentSlot(int first, int second) const;
  /// Stores neighbours that nobody has locked for us, unless they are loaded.
  void keepTiles(int tileRow, int firstColumn, int count, unsigned char* tiles);

  std::shared_ptr<TileFile> const file_;
  int const tileColumns_;
  int const tileBytes_;
  PagingSystemInterface* defaultPager_;
  long long defaultGroup_ = -1;
  long long groupHold_ = -1;  // a block that keeps the group until there are tiles
  bool const writeable_;
  // The page files had no room. A client who gave none isn't asked for each tile.
  std::atomic<bool> isFull_ = false;

  std::mutex loadLock_;  // one thread at a time loads blocks with others
  bool loadsWhole_;      // the image; under loadLock_
  std::mutex lock_;
  std::vector<DelayLoadPageBlock> blocks_;  // under lock_
  int blocksInUse_ = 0;                     // under lock_
};

}  // namespace Orvi
