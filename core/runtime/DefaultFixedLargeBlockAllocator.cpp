/*
 * Serves each block of one fixed size directly from malloc, without state beyond that size.
 */
#include "core/runtime/DefaultFixedLargeBlockAllocator.h"

#include <cstdlib>

namespace Orvi {

DefaultFixedLargeBlockAllocator::DefaultFixedLargeBlockAllocator(unsigned int blockBytes)
    : blockBytes_(blockBytes) {}

// The requested size is ignored; callers must not ask for more than getBlockBytes().
void* DefaultFixedLargeBlockAllocator::allocate(unsigned int) { return allocate(); }

void DefaultFixedLargeBlockAllocator::deallocate(void*& block) {
  std::free(block);
  block = nullptr;
}

unsigned int DefaultFixedLargeBlockAllocator::getAllocationGranularity() {
  return blockBytes_;
}

unsigned int DefaultFixedLargeBlockAllocator::getBlockBytes() { return blockBytes_; }

// Gives null when memory runs out.
void* DefaultFixedLargeBlockAllocator::allocate() { return std::malloc(blockBytes_); }

}  // namespace Orvi
