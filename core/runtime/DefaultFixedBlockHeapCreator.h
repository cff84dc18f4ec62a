/*
 * Declares the factory for fixed-size block allocators; both overloads lead to the same choice by
 * block size, and neither block counts nor a maximum influence the result.
 */
#pragma once

#include "core/runtime/FixedBlockHeapCreatorInterface.h"

namespace Orvi {

class DefaultFixedBlockHeapCreator : public FixedBlockHeapCreatorInterface {
 public:
  FixedBlockAllocatorInterface* createFixedBlockheap(unsigned int blockBytes,
                                                     unsigned int blocks) override;
  FixedBlockAllocatorInterface* createFixedBlockheap(unsigned int blockBytes,
                                                     unsigned int blocks,
                                                     unsigned int maximumBlocks) override;
};

}  // namespace Orvi
