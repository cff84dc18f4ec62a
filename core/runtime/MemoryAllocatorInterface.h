#pragma once

namespace Orvi {

class MemoryAllocatorInterface {
 public:
  virtual ~MemoryAllocatorInterface() = default;
  /// Null when there is no memory.
  virtual void* allocate(unsigned int numBytes) = 0;
  virtual void deallocate(void*& block) = 0;
  virtual unsigned int getAllocationGranularity() = 0;
};

}  // namespace Orvi
