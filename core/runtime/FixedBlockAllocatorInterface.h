#pragma once

#include "core/runtime/MemoryAllocatorInterface.h"

namespace Orvi {

/// Hands out blocks of one size, whatever size is asked for.
class FixedBlockAllocatorInterface : public MemoryAllocatorInterface {
 public:
  using MemoryAllocatorInterface::allocate;

  virtual unsigned int getBlockBytes() = 0;
  virtual void* allocate() = 0;
};

}  // namespace Orvi
