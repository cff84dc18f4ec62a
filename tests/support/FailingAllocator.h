#pragma once

#include <atomic>
#include <cstdlib>

#include "core/runtime/MemoryAllocatorInterface.h"

namespace testsupport {

/// Answers null at the n-th allocation (from 1) and counts the blocks not given back.
class FailingAllocator : public Orvi::MemoryAllocatorInterface {
 public:
  explicit FailingAllocator(int failAt) : untilFailure_(failAt) {}

  void* allocate(unsigned int bytes) override {
    if (--untilFailure_ == 0) return nullptr;
    ++live_;
    return std::malloc(bytes ? bytes : 1);
  }
  void deallocate(void*& block) override {
    if (!block) return;
    --live_;
    std::free(block);
    block = nullptr;
  }
  unsigned int getAllocationGranularity() override { return 1; }

  bool hasFailed() const { return untilFailure_ <= 0; }
  int live() const { return live_; }

 private:
  std::atomic<int> untilFailure_;
  std::atomic<int> live_ = 0;
};

}  // namespace testsupport
