#pragma once

namespace Orvi {

/// Keeps blocks of equal size in groups, one group an image, one block a tile. Several
/// threads can use it at once, each its own blocks. What can't be read or stored is an
/// exception.
class PagingSystemInterface {
 public:
  virtual ~PagingSystemInterface() = default;
  /// Whether the group's blocks can be stored.
  virtual bool isWriteable(long long const& group) const = 0;
  virtual long long invalidGroupId() const = 0;
  virtual bool isInvalidGroupId(long long const& group) const = 0;
  /// The group lives until its last block is deleted.
  virtual long long newGroup(int rows, int blocksPerRow, int blockBytes) = 0;
  virtual long long newBlock(long long const& group, int row, int column) = 0;
  virtual void deleteBlock(long long const& group, long long const& block) = 0;
  virtual void getBlock(long long const& group, long long const& block,
                        unsigned char* data) = 0;
  /// The blocks one after the other. Neighbours in a row are read at once.
  virtual void getBlocks(long long const& group, int count, long long const* blocks,
                         unsigned char* data) = 0;
  virtual void storeBlock(long long const& group, long long const& block,
                          unsigned char* data) = 0;
  virtual void storeBlocks(long long const& group, long long const* blocks, int count,
                           unsigned char* data) = 0;
};

}  // namespace Orvi
