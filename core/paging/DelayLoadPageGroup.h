#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <vector>

#include "core/base/Size.h"
#include "core/model/DataModel.h"

namespace Orvi {

class DirectTileReadInterface;
class FileReadDescriptor;
class PagingSystemInterface;
class ReadImageFileFrameInterface;
class SubRegionRowIteratorInterface;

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
  /// Whether each tile is made of tiles of the file, so that neighbours gain nothing by
  /// being read at once.
  bool hasStoredTiles() const { return storedTiles_; }
  void getDefaultPagerGroupId(long long& group) const { group = defaultGroup_; }

 private:
  struct DelayLoadPageBlock {
    long long defaultBlock = -1;
    bool inUse = false;
    bool loaded = false;  // the default paging system has the pixels, or gets them now
  };

  bool isAdjacentSlot(int first, int second) const;
  /// Decodes `count` neighbours of a tile row, one after the other. What can't be read is
  /// zero.
  void loadTiles(int tileRow, int firstColumn, int count, unsigned char* tiles);
  /// Makes each of tiles of the file that are no larger.
  void joinStoredTiles(int tileRow, int firstColumn, int count,
                       unsigned char* tiles) const;
  /// Loads all that the file's larger tiles hold of these and their neighbours: to decode
  /// them again for each tile row would take many times as long.
  void loadWithOthers(int tileRow, int firstColumn, int count);
  /// Stores neighbours that nobody has locked for us, unless they are loaded.
  void keepTiles(int tileRow, int firstColumn, int count, unsigned char* tiles);

  struct Region {
    int firstRow, firstColumn, rows, columns;  // of tiles
  };
  std::unique_ptr<SubRegionRowIteratorInterface> newRows();
  /// Reads a tile row after the other into `tiles`. `use` is told which one is there.
  template <typename Use>
  void readRows(SubRegionRowIteratorInterface& rows, Region const& region,
                unsigned char* tiles, Use use);

  std::unique_ptr<FileReadDescriptor> file_;
  ReadImageFileFrameInterface* frame_;  // the descriptor's
  int storedEdge_ = 0;  // of the file's tiles, when they hold several of ours or fit in
  /// The frame, where they fit in. Several threads can read them at once.
  DirectTileReadInterface* storedTiles_ = nullptr;
  PagingSystemInterface* defaultPager_;
  long long defaultGroup_ = -1;
  long long groupHold_ = -1;  // a block that keeps the group until there are tiles
  Size size_;
  int tileRows_, tileColumns_;
  int edge_;
  int tileBytes_, tileRowBytes_;
  bool writeable_;
  // The page files had no room. A client who gave none isn't asked for each tile.
  std::atomic<bool> isFull_ = false;

  std::mutex fileLock_;  // one thread at a time reads rows
  bool loadsWhole_;      // what its larger tiles hold; under fileLock_
  std::mutex lock_;
  std::vector<DelayLoadPageBlock> blocks_;  // under lock_
  int blocksInUse_ = 0;                     // under lock_
};

}  // namespace Orvi
