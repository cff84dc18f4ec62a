/*
 * Hands out small blocks of one size from pages, under one lock. pages_ is ordered by address to
 * find the page of a returned block, and roomy_ lists exactly the pages that can still serve one.
 * allocate() takes from the last roomy page and deallocate() puts a page back on that list when it
 * was full.
 */
#include "core/runtime/DefaultFixedSmallBlockAllocator.h"

#include <algorithm>
#include <cstddef>
#include <memory>
#include <new>

namespace Orvi {

struct DefaultFixedSmallBlockAllocator::Page {
  static constexpr std::size_t blockArea = 16352;

  bool contains(void const* block) const {
    return block >= blocks && block < blocks + blockArea;
  }

  bool hasRoom(std::uint32_t strideBytes) const {
    // With a stride of 24, 681 blocks fill 16344 bytes; another would end at 16368, beyond the
    // area, so the last 8 bytes stay unused.
    return freeBlocks || neverUsed + strideBytes <= blockArea;
  }

  void* freeBlocks = nullptr;  // each points at the next
  std::uint32_t used = 0;
  std::uint32_t neverUsed = 0;  // offset of the first block that never was
  alignas(std::max_align_t) unsigned char blocks[blockArea];
};

// The stride is rounded up to a multiple of 8, so 20 becomes 24. It is at least a pointer wide
// because a free block stores the link to the next one in its own bytes.
DefaultFixedSmallBlockAllocator::DefaultFixedSmallBlockAllocator(unsigned int blockBytes)
    : blockBytes_(blockBytes),
      strideBytes_(std::max<std::uint32_t>((blockBytes + 7) / 8 * 8, sizeof(void*))) {}

// Blocks still in use become invalid with their pages.
DefaultFixedSmallBlockAllocator::~DefaultFixedSmallBlockAllocator() {
  for (Page* page : pages_) delete page;
}

void* DefaultFixedSmallBlockAllocator::allocate(unsigned int) { return allocate(); }

void* DefaultFixedSmallBlockAllocator::allocate() try {
  std::lock_guard const lock(lock_);
  if (roomy_.empty()) {
    auto page = std::make_unique_for_overwrite<Page>();
    // Room for every page, so that giving back a block never needs memory.
    roomy_.reserve(pages_.size() + 1);
    // If insert throws, the unique_ptr still frees the page. Once it has succeeded, push_back has
    // its room reserved, so the released page cannot be lost.
    pages_.insert(page.get());
    roomy_.push_back(page.release());
  }
  Page& page = *roomy_.back();
  void* block = page.freeBlocks;
  if (block) {
    page.freeBlocks = *static_cast<void**>(block);
  } else {
    block = page.blocks + page.neverUsed;
    page.neverUsed += strideBytes_;
  }
  ++page.used;
  // The page in use is the last one, so pop_back removes just this page once it is full.
  if (!page.hasRoom(strideBytes_)) roomy_.pop_back();
  return block;
} catch (std::bad_alloc const&) {
  return nullptr;
}

void DefaultFixedSmallBlockAllocator::deallocate(void*& block) {
  std::lock_guard const lock(lock_);
  // Finds the first page that starts above the block; only the one before it can contain the
  // block. Null comes before all pages and is ignored.
  auto next = pages_.upper_bound(static_cast<Page*>(block));
  if (next == pages_.begin() || !(*--next)->contains(block)) return;
  Page* const page = *next;
  // Must be tested before the block is linked in: afterwards the page always has room, and a full
  // page would never return to the list.
  if (!page->hasRoom(strideBytes_)) roomy_.push_back(page);
  if (--page->used == 0) {
    // An empty page is deleted at once, so it has to leave both containers first.
    std::erase(roomy_, page);
    pages_.erase(next);
    delete page;
    return;
  }
  *static_cast<void**>(block) = page->freeBlocks;
  page->freeBlocks = block;
}

unsigned int DefaultFixedSmallBlockAllocator::getAllocationGranularity() {
  return blockBytes_;
}

unsigned int DefaultFixedSmallBlockAllocator::getBlockBytes() { return blockBytes_; }

}  // namespace Orvi
