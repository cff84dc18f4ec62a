#pragma once

#include <cstdint>
#include <mutex>
#include <set>
#include <vector>

#include "core/runtime/FixedBlockAllocatorInterface.h"

namespace Orvi {

/// Carves blocks of less than 256 bytes out of larger pages.
class DefaultFixedSmallBlockAllocator : public FixedBlockAllocatorInterface {
 public:
  explicit DefaultFixedSmallBlockAllocator(unsigned int blockBytes);
  DefaultFixedSmallBlockAllocator(DefaultFixedSmallBlockAllocator const&) = delete;
  DefaultFixedSmallBlockAllocator& operator=(DefaultFixedSmallBlockAllocator const&) =
      delete;

  ~DefaultFixedSmallBlockAllocator() override;
  void* allocate(unsigned int numBytes) override;
  /// Leaves the caller's pointer as it is, and ignores blocks of others.
  void deallocate(void*& block) override;
  unsigned int getAllocationGranularity() override;
  unsigned int getBlockBytes() override;
  void* allocate() override;

 private:
  struct Page;

  std::uint32_t blockBytes_;
  std::uint32_t strideBytes_;  // from block to block
  std::mutex lock_;
  std::set<Page*> pages_;     // under lock_
  std::vector<Page*> roomy_;  // those with free blocks; under lock_
};

}  // namespace Orvi
