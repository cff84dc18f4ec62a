/*
 * Chooses an allocator by block size alone and returns it as a new object.
 */
#include "core/runtime/DefaultFixedBlockHeapCreator.h"

#include "core/runtime/DefaultFixedLargeBlockAllocator.h"
#include "core/runtime/DefaultFixedSmallBlockAllocator.h"

namespace Orvi {

FixedBlockAllocatorInterface* DefaultFixedBlockHeapCreator::createFixedBlockheap(
    unsigned int blockBytes, unsigned int) {
  // Blocks of 255 bytes still share pages; from 256 on, each block is a separate malloc.
  if (blockBytes < 256) return new DefaultFixedSmallBlockAllocator(blockBytes);
  return new DefaultFixedLargeBlockAllocator(blockBytes);
}

FixedBlockAllocatorInterface* DefaultFixedBlockHeapCreator::createFixedBlockheap(
    unsigned int blockBytes, unsigned int blocks, unsigned int) {
  // The maximum is dropped here, and the two-argument form ignores the number of blocks.
  return createFixedBlockheap(blockBytes, blocks);
}

}  // namespace Orvi
