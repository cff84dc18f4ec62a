#pragma once

#include "core/base/Size.h"
#include "core/model/DataModel.h"
#include "core/paging/PagingSystemInterface.h"

namespace Orvi {

class FileReadDescriptor;

/// Tiles read straight from an image file that stores them. A group is known by its
/// address.
class DirectReadPagingSystem : public PagingSystemInterface {
 public:
  ~DirectReadPagingSystem() override;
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
  /// Does nothing: whoever writes a tile moves it to the default paging system first.
  void storeBlock(long long const&, long long const&, unsigned char*) override;
  void storeBlocks(long long const&, long long const*, int, unsigned char*) override;

  /// A new group, with a copy of the descriptor.
  long long getGroupId(FileReadDescriptor* file, DataModel::TileSize tileSize,
                       Size const& size, DataModelAttributes::BitsPerPixel bitsPerPixel);
};

}  // namespace Orvi
