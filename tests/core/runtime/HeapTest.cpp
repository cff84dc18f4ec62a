/*
 * Checks the page accounting of the heap and the block allocators built by the default creator.
 * Allocations are written to over their full size, so blocks that are too small or overlap have a
 * chance to show.
 */
#include <gtest/gtest.h>

#include <cstring>
#include <memory>
#include <set>
#include <vector>

#include "core/runtime/DefaultFixedBlockHeapCreator.h"
#include "core/runtime/FixedBlockAllocatorInterface.h"
#include "core/runtime/MacHeap.h"

namespace {

TEST(MacHeap, GrantsWhatItHas) {
  Orvi::MacHeap heap(16, 10);
  EXPECT_EQ(heap.heapPages(), 10);
  EXPECT_EQ(heap.pageBytes(), 16384);
  void* eight = heap.allocate(8);
  ASSERT_TRUE(eight);
  // Eight of ten pages are taken, so three more are refused. Forcing them succeeds and brings the
  // free count to 2 - 3 = -1.
  EXPECT_FALSE(heap.allocate(3));
  void* forced = heap.force_allocate(3);
  ASSERT_TRUE(forced);
  std::memset(forced, 1, 3 * 16384);
  EXPECT_EQ(heap.pagesFree(), -1);

  int stranger = 0;
  void* other = &stranger;
  // A block from elsewhere is ignored and its pointer kept, while an own block is freed and its
  // pointer set to null: -1 + 8 = 7.
  heap.deallocate(other);
  EXPECT_EQ(other, &stranger);
  heap.deallocate(eight);
  EXPECT_FALSE(eight);
  EXPECT_EQ(heap.pagesFree(), 7);
}

TEST(MacHeap, HasOnlyTheMemoryAsLimit) {
  Orvi::MacHeap heap(1, 1000);
  int blocks = 0;
  while (heap.allocate(1)) ++blocks;
  EXPECT_EQ(blocks, 1000);
}

TEST(MacHeap, LeavesMemoryToOthers) {
  // What hosts ask for when they want all there is.
  Orvi::MacHeap all(16, 134217727), some(16, 0);
  EXPECT_GT(all.heapPages(), 16384);  // this machine has more than 512 MB
  // In whole numbers this is 262143 * 3 / 4 = 196607 pages of 16 KB, just under 3 GB.
  EXPECT_LE(all.heapPages(), 4194300 / 16 * 3 / 4);
  EXPECT_LT(some.heapPages(), all.heapPages());
  EXPECT_GT(some.heapPages(), 0);
}

TEST(DefaultFixedBlockHeapCreator, GivesBlocksOfAnySize) {
  for (unsigned int const bytes : {100, 300}) {
    std::unique_ptr<Orvi::FixedBlockAllocatorInterface> const allocator(
        Orvi::DefaultFixedBlockHeapCreator().createFixedBlockheap(bytes, 10));
    EXPECT_EQ(allocator->getBlockBytes(), bytes);
    std::vector<void*> blocks(1000);
    for (int round = 0; round < 3; ++round) {
      for (void*& block : blocks) {
        if (block) continue;
        block = allocator->allocate();
        std::memset(block, round, bytes);
      }
      EXPECT_EQ(std::set<void*>(blocks.begin(), blocks.end()).size(), blocks.size());
      // Round 0 frees all blocks, round 1 every second and round 2 every third. Later rounds
      // refill only the gaps, so reused blocks must not coincide with those still held.
      for (std::size_t i = round; i < blocks.size(); i += round + 1) {
        allocator->deallocate(blocks[i]);
        blocks[i] = nullptr;
      }
    }
    for (void*& block : blocks)
      if (block) allocator->deallocate(block);
  }
}

}  // namespace
