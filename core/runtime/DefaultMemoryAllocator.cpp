/*
 * Passes requests of any size straight to malloc and free, and nulls the caller's pointer after a
 * release.
 */
#include "core/runtime/DefaultMemoryAllocator.h"

#include <cstdlib>

namespace Orvi {

void* DefaultMemoryAllocator::allocate(unsigned int numBytes) {
  return std::malloc(numBytes);
}

void DefaultMemoryAllocator::deallocate(void*& block) {
  std::free(block);
  block = nullptr;
}

unsigned int DefaultMemoryAllocator::getAllocationGranularity() { return 1; }

}  // namespace Orvi
