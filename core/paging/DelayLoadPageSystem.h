#pragma once

#include "core/base/Size.h"
#include "core/model/DataModel.h"
#include "core/paging/PagingSystemInterface.h"

namespace Orvi {

class FileReadDescriptor;

/// Tiles that are decoded from the image file when they are first read. A writeable group
/// keeps them from then on in the default paging system. A group is known by its address.
class DelayLoadPageSystem : public PagingSystemInterface {
 public:
  explicit DelayLoadPageSystem(PagingSystemInterface* defaultPager);

  ~DelayLoadPageSystem() override;
  bool isWriteable(long long const& group) const override;
  long long invalidGroupId() const override;
  bool isInvalidGroupId(long long const& group) const override;
  long long newGroup(int, int, int) override;
  long long newBlock(long long const& group, int row, int column) override;
  void deleteBlock(long long const& group, long long const& block) override;
  void getBlock(long long const& group, long long const& block,
                unsigned char* data) override;
  void getBlocks(long long const& group, int count, long long const* blocks,
                 unsigned char* data) override;
  void storeBlock(long long const& group, long long const& block,
                  unsigned char* data) override;
  void storeBlocks(long long const& group, long long const* blocks, int count,
                   unsigned char* data) override;

  /// A new group, with a copy of the descriptor.
  long long getGroupId(FileReadDescriptor* file, DataModel::TileSize tileSize,
                       Size const& size, DataModelAttributes::BitsPerPixel bitsPerPixel,
                       bool writeable);
  void getDefaultPagerGroupId(long long const& group, long long& defaultGroup) const;
  /// The default paging system's block, which is now the caller's. `tile` holds one tile.
  void moveBlockToDefaultPager(long long const& group, long long const& block,
                               unsigned char* tile, long long& defaultBlock);
  // See DelayLoadPageGroup.
  bool hasStoredTiles(long long const& group) const;
  bool load(long long const& group, int count, long long const* blocks) const;
  /// Whether tiles are kept when they were read, as far as anybody knows.
  bool hasRoom(long long const& group) const;
  /// Once a tile's pixels are in the default paging system, their place there.
  bool findLoaded(PagingSystemInterface*& pager, long long& group,
                  long long& block) const;

 private:
  PagingSystemInterface* defaultPager_;
};

}  // namespace Orvi
