/*
 * Makes allocators that hand out blocks of one size, given that size and a number of blocks; one
 * overload also takes a maximum.
 */
#pragma once

#include "core/runtime/FixedBlockAllocatorInterface.h"

namespace Orvi {

class FixedBlockHeapCreatorInterface {
 public:
  virtual ~FixedBlockHeapCreatorInterface() = default;
  virtual FixedBlockAllocatorInterface* createFixedBlockheap(unsigned int blockBytes,
                                                             unsigned int blocks) = 0;
  virtual FixedBlockAllocatorInterface* createFixedBlockheap(
      unsigned int blockBytes, unsigned int blocks, unsigned int maximumBlocks) = 0;
};

}  // namespace Orvi
