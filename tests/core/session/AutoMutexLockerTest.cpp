/*
 * Checks that a locker creates a missing mutex just once and that locking works with and without a
 * session.
 */
#include "core/session/AutoMutexLocker.h"

#include <gtest/gtest.h>

#include <future>
#include <vector>

#include "tests/support/SessionTest.h"

namespace {

class AutoMutexLockerTest : public testsupport::SessionTest {};

TEST_F(AutoMutexLockerTest, MakesOneMutexForAllThreads) {
  for (int round = 0; round < 100; ++round) {
    std::unique_ptr<Orvi::MutexLock> holder;
    int count = 0;
    std::vector<std::future<void>> threads;
    for (int i = 0; i < 4; ++i)
      threads.push_back(std::async(std::launch::async, [&] {
        // All four threads may find the holder empty. The plain int count is protected by this
        // lock alone, so two different mutexes could lose an increment.
        Orvi::AutoMutexLocker const lock(holder);
        ++count;
      }));
    // Destroying a future from std::async waits for its thread, so count is final afterwards.
    threads.clear();
    EXPECT_EQ(count, 4);
  }
}

TEST_F(AutoMutexLockerTest, WorksWithoutASession) {
  { Orvi::AutoMutexLocker const lock; }
  deleteORVISession();
  std::unique_ptr<Orvi::MutexLock> holder;
  Orvi::AutoMutexLocker const own(holder);
  Orvi::AutoMutexLocker const global;
  // The cast picks the overload for a pointer; a null mutex means there is nothing to lock.
  Orvi::AutoMutexLocker const none(static_cast<Orvi::MutexLock*>(nullptr));
}

}  // namespace
