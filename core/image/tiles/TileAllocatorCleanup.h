#pragma once

#include <atomic>

#include "core/session/GlobalCleanupInterface.h"

namespace Orvi {

class FixedBlockAllocatorInterface;

/// Gives the heap of the tile records back when the session ends.
class TileAllocatorCleanup : public GlobalCleanupInterface {
 public:
  /// `heap` is cleared then, so that the next session makes its own.
  explicit TileAllocatorCleanup(std::atomic<FixedBlockAllocatorInterface*>& heap)
      : heap_(heap) {}
  ~TileAllocatorCleanup() override;
  void deallocate() override;

 private:
  std::atomic<FixedBlockAllocatorInterface*>& heap_;
};

}  // namespace Orvi
