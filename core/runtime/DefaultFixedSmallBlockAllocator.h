#pragma once

#include <cstdint>

#include "core/runtime/FixedBlockAllocatorInterface.h"
#include "core/runtime/MacMutexLock.h"

namespace Orvi {

/// Carves blocks of less than 256 bytes out of larger pages.
class DefaultFixedSmallBlockAllocator : public FixedBlockAllocatorInterface {
 public:
  explicit DefaultFixedSmallBlockAllocator(unsigned int blockBytes);
  DefaultFixedSmallBlockAllocator(DefaultFixedSmallBlockAllocator const&) = delete;
  DefaultFixedSmallBlockAllocator& operator=(DefaultFixedSmallBlockAllocator const&) =
      delete;

  ~DefaultFixedSmallBlockAllocator() override;
  void* allocate(unsigned int numBytes) override;
  /// Leaves the caller's pointer as it is.
  void deallocate(void*& block) override;
  unsigned int getAllocationGranularity() override;
  unsigned int getBlockBytes() override;
  void* allocate() override;

 private:
  struct Page;

  std::uint32_t blockBytes_;
  Page* first_ = nullptr;    // under lock_
  Page* current_ = nullptr;  // under lock_
  MacMutexLock lock_;
};

}  // namespace Orvi
