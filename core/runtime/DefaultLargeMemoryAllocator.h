/*
 * Allocates just as its base does, but reports a granularity of 4096 instead of 1.
 */
#pragma once

#include "core/runtime/DefaultMemoryAllocator.h"

namespace Orvi {

class DefaultLargeMemoryAllocator : public DefaultMemoryAllocator {
 public:
  unsigned int getAllocationGranularity() override { return 4096; }
};

}  // namespace Orvi
