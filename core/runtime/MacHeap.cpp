/*
 * Hands out blocks of whole pages from malloc and counts them against a limit fixed at
 * construction. Each block is listed with its page count, which deallocate needs to give the pages
 * back and the destructor to free what is left. One lock guards the list and the count.
 */
#include "core/runtime/MacHeap.h"

#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <memory>

namespace Orvi {
namespace {

std::int64_t physicalKilobytes() {
  // More than 4 GiB is never counted: tiles beyond that are as well off in the page file,
  // which the system keeps in memory anyway.
  constexpr std::int64_t most = 4194300;
  std::int64_t const pages = sysconf(_SC_PHYS_PAGES);
  std::int64_t const pageBytes = sysconf(_SC_PAGESIZE);
  return pages > 0 && pageBytes > 0 ? std::min(pages * (pageBytes / 1024), most) : most;
}

// Grants at most three quarters of the counted memory, or three tenths when no number is asked
// for. With 4194300 KB counted and pages of 256 KB, 0 pages becomes 1258290 / 256 = 4915.
std::int32_t pagesGranted(std::int64_t pageKilobytes, std::int64_t pages) {
  if (pageKilobytes == 0) return 0;
  std::int64_t const memory = physicalKilobytes();
  std::int64_t kilobytes = pageKilobytes * pages;
  if (kilobytes == 0) kilobytes = memory * 3 / 10;
  return static_cast<std::int32_t>(std::min(kilobytes, memory * 3 / 4) / pageKilobytes);
}

}  // namespace

MacHeap::MacHeap(unsigned int pageKilobytes, unsigned int pages)
    : pageKilobytes_(pageKilobytes), pages_(pagesGranted(pageKilobytes, pages)) {}

MacHeap::~MacHeap() {
  for (auto const& [block, pages] : blocks_) std::free(block);
}

void* MacHeap::allocate(int pages) { return allocate(pages, -1); }

void* MacHeap::allocate(int pages, int) {
  std::lock_guard const lock(lock_);
  return pages <= pages_ - pagesInUse_ ? takeBlock(pages) : nullptr;
}

// Passes over the limit, so pagesInUse_ can exceed pages_ and pagesFree can go below zero.
void* MacHeap::force_allocate(int pages) {
  std::lock_guard const lock(lock_);
  return takeBlock(pages);
}

void* MacHeap::takeBlock(int pages) {
  if (pages <= 0) return nullptr;
  // Owned until it is listed: emplace may throw, and the block would leak.
  std::unique_ptr<void, decltype(&std::free)> block(
      std::malloc(std::size_t(pages) * pageKilobytes_ * 1024), std::free);
  if (!block) return nullptr;
  blocks_.emplace(block.get(), pages);
  pagesInUse_ += pages;
  return block.release();
}

void* MacHeap::reallocate(void*& block) { return block; }

void MacHeap::setInactive(void*) {}

void MacHeap::deallocate(void*& block) {
  if (!block) return;
  std::lock_guard const lock(lock_);
  auto const found = blocks_.find(block);
  // A pointer that isn't listed is left as it is, neither freed nor cleared.
  if (found == blocks_.end()) return;
  std::free(block);
  pagesInUse_ -= found->second;
  blocks_.erase(found);
  block = nullptr;
}

int MacHeap::pagesFree() {
  std::lock_guard const lock(lock_);
  return pages_ - pagesInUse_;
}

int MacHeap::heapPages() { return pages_; }

int MacHeap::pageBytes() { return static_cast<int>(pageKilobytes_ * 1024); }

}  // namespace Orvi
