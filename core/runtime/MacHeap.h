#pragma once

#include <cstdint>
#include <mutex>
#include <unordered_map>

#include "core/runtime/TileHeap.h"

namespace Orvi {

/// Blocks of whole pages.
class MacHeap : public TileHeap {
 public:
  /// 0 pages: as many as the machine can spare.
  MacHeap(unsigned int pageKilobytes, unsigned int pages);
  MacHeap(MacHeap const&) = delete;
  MacHeap& operator=(MacHeap const&) = delete;

  ~MacHeap() override;
  void* allocate(int pages) override;
  void* allocate(int pages, int unused) override;
  void* force_allocate(int pages) override;
  void* reallocate(void*& block) override;
  void setInactive(void* block) override;
  void deallocate(void*& block) override;
  int pagesFree() override;
  int heapPages() override;
  int pageBytes() override;

 private:
  /// Under the lock.
  void* takeBlock(int pages);

  std::mutex lock_;
  std::uint32_t pageKilobytes_;
  std::int32_t pages_;
  std::int32_t pagesInUse_ = 0;                     // under lock_, as the next
  std::unordered_map<void*, std::int32_t> blocks_;  // and their pages
};

}  // namespace Orvi
