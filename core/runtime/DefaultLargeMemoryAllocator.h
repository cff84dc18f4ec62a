#pragma once

#include "core/runtime/MemoryAllocatorInterface.h"

namespace Orvi {

class DefaultLargeMemoryAllocator : public MemoryAllocatorInterface {
 public:
  void* allocate(unsigned int numBytes) override;
  void deallocate(void*& block) override;
  unsigned int getAllocationGranularity() override;
};

}  // namespace Orvi
