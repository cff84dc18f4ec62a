/*
 * Checks how jobs of one JobManager share a limited amount of tile memory. Some jobs take pages
 * and hold them while others ask, and the tests look at the number of tiles granted, at whether
 * the asking thread waits and at whether a block stays where it is. A job gives its pages back
 * when it is destroyed, so the lifetimes of the local variables are part of each test.
 */
#include <gtest/gtest.h>

#include <chrono>
#include <future>
#include <memory>
#include <thread>
#include <vector>

#include "core/paging/Job.h"
#include "core/paging/JobManager.h"
#include "tests/support/SessionTest.h"

using namespace Orvi;
using namespace testsupport;

namespace {

constexpr int pageBytes = 16384;

/// Works on tiles of one page.
class PageJob : public Job {
 public:
  // Registers in the constructor body, when tilesPerBatch_ is set and the overrides of this class
  // answer the manager's calls.
  PageJob(JobManager* manager, int tilesPerBatch) : tilesPerBatch_(tilesPerBatch) {
    setJobManager(manager);
    manager->registerJob(this);
  }
  int tileBytes() const override { return pageBytes; }
  Size jobDimensions() const override { return {5, tilesPerBatch_}; }
  int jobTileProgression() const override { return 0; }
  void onRow(int&, int&) const override {}

 private:
  int tilesPerBatch_;
};

/// 100 pages of tile memory.
class JobMemory : public SessionTest {
 protected:
  // 1600 counts kilobytes: 1600 * 1024 / 16384 is 100 pages.
  JobMemory() : SessionTest(0, 1600), manager_(session_.jobManager()) {}

  std::unique_ptr<PageJob> job(int tilesPerBatch) {
    return std::make_unique<PageJob>(manager_, tilesPerBatch);
  }
  /// A job that leaves `pages` free.
  std::unique_ptr<PageJob> leave(int pages) {
    auto result = job(100 - pages);
    result->getMemory();
    return result;
  }

  JobManager* const manager_;
};

TEST_F(JobMemory, GrantsLessWhereABatchDoesNotFit) {
  // The numbers are those of a batch split into the fewest equal parts that fit, rounded up. With
  // 9 pages free, halves of 10 are too large, and thirds of 20 make 7.
  struct {
    int free, granted;
  } const cases[] = {{20, 20}, {19, 10}, {9, 7}, {5, 5}, {3, 3}, {1, 1}};
  for (auto const& [free, granted] : cases) {
    auto const other = leave(free);
    EXPECT_EQ(job(20)->getMemory()->tiles, granted) << free << " pages free";
  }
}

TEST_F(JobMemory, StaysWithTheJobWhileThereIsEnough) {
  auto const working = job(20);
  TileMemoryBlock* const block = working->getMemory();
  unsigned char* const data = block->data;
  EXPECT_EQ(block->tileBytes, pageBytes);
  working->releaseMemory(block);
  EXPECT_EQ(working->getMemory()->data, data);
}

// The thread that asks also holds all the pages, so waiting could not free any. Two tiles are
// granted beyond the limit instead, to each job that asks.
TEST_F(JobMemory, IsForcedWhenNobodyElseCanFreeAny) {
  auto const all = leave(0);
  EXPECT_EQ(job(20)->getMemory()->tiles, 2);

  // Three jobs of one thread, as when two images are combined into a third.
  auto const second = job(20);
  second->getMemory();
  EXPECT_EQ(job(20)->getMemory()->tiles, 2);
}

TEST_F(JobMemory, IsWaitedForUntilAJobOfAnotherThreadLeaves) {
  auto all = leave(0);
  auto const idle = job(1);
  std::promise<void> asking;
  std::future<int> granted = std::async(std::launch::async, [&] {
    auto const waiting = job(20);
    // Signals only once the job exists, so that little more than getMemory is left to run during
    // the 50 milliseconds below.
    asking.set_value();
    return waiting->getMemory()->tiles;
  });
  asking.get_future().wait();
  EXPECT_EQ(granted.wait_for(std::chrono::milliseconds(50)), std::future_status::timeout);
  all.reset();
  EXPECT_EQ(granted.get(), 20);
}

TEST_F(JobMemory, IsWaitedForOnceWhereJobsAreIdle) {
  auto const all = leave(0), idle = job(1);
  std::unique_ptr<PageJob> const small[] = {job(20), job(20), job(20)};
  std::vector<bool> waited;
  for (auto const& asking : small) {
    auto const before = std::chrono::steady_clock::now();
    // get() ends one request before the next begins, so the three waits are measured one at a
    // time. The jobs belong to the test, which lets them keep what they were granted while the
    // next one asks.
    std::async(std::launch::async, [&] { asking->getMemory(); }).get();
    waited.push_back(std::chrono::steady_clock::now() - before >
                     std::chrono::milliseconds(500));
  }
  // Those who work have too little to help.
  EXPECT_EQ(waited, (std::vector{true, false, false}));
}

// 80 pages are asked for, and half of the 100 is the most that spare memory may take.
TEST_F(JobMemory, IsHalfSpareAtMost) {
  EXPECT_EQ(job(1)->getSpareMemory(80 * pageBytes).size(), 50 * pageBytes);
}

TEST_F(JobMemory, OutlivesANewLimit) {
  auto const working = job(20);
  TileMemoryBlock* const block = working->getMemory();
  session_.setTileMemoryLimit(3200);
  EXPECT_EQ(session_.getTileMemoryLimit(), 3200);
  // Writes the whole block after the limit has changed, since a working job may still be filling
  // its tiles. Asking again without a release has to answer the same block.
  std::fill_n(block->data, 20 * pageBytes, std::uint8_t(1));
  EXPECT_EQ(working->getMemory(), block);
}

}  // namespace
