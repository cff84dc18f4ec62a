#pragma once

#include <cstdint>

#include "core/runtime/FixedBlockAllocatorInterface.h"
#include "core/runtime/MacMutexLock.h"

namespace Orvi {

class DefaultFixedLargeBlockAllocator : public FixedBlockAllocatorInterface {
 public:
  DefaultFixedLargeBlockAllocator(unsigned int blockBytes, unsigned int maximumBlocks);

  void* allocate(unsigned int numBytes) override;
  void deallocate(void*& block) override;
  unsigned int getAllocationGranularity() override;
  unsigned int getBlockBytes() override;
  void* allocate() override;

 private:
  std::uint32_t blockBytes_;
  std::uint64_t bytesOutstanding_ = 0;  // under lock_
  std::uint32_t maximumBlocks_;
  MacMutexLock lock_;
};

}  // namespace Orvi
