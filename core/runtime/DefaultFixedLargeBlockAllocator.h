/*
 * Declares an allocator of equal blocks that come straight from the C heap; it keeps no record of
 * them, so each must be given back by its holder.
 */
#pragma once

#include <cstdint>

#include "core/runtime/FixedBlockAllocatorInterface.h"

namespace Orvi {

class DefaultFixedLargeBlockAllocator : public FixedBlockAllocatorInterface {
 public:
  explicit DefaultFixedLargeBlockAllocator(unsigned int blockBytes);

  void* allocate(unsigned int numBytes) override;
  void deallocate(void*& block) override;
  unsigned int getAllocationGranularity() override;
  unsigned int getBlockBytes() override;
  void* allocate() override;

 private:
  std::uint32_t blockBytes_;
};

}  // namespace Orvi
