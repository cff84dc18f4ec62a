#pragma once

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <limits>
#include <memory>
#include <mutex>
#include <span>
#include <thread>
#include <unordered_map>

namespace Orvi {

/// For interfaces that count bytes and pages in ints.
inline int atMostInt(long long value) {
  return static_cast<int>(std::min<long long>(value, std::numeric_limits<int>::max()));
}

class Job;
class RunTimeInterface;
class TileHeap;

/// The memory in which jobs work on tiles.
///
/// A job gets what it asks for, or what is free of it. Where nothing is, its first
/// request waits until a job of another thread leaves: a second at most, only as long as
/// those who may leave hold what a tile needs, and never for a job that somebody has
/// waited for in vain, since that can be a row provider that nobody pulls. In the end it
/// gets two tiles beyond the limit.
class TileMemory {
 public:
  explicit TileMemory(RunTimeInterface* runTime);
  ~TileMemory();

  /// Kilobytes; answers the pages of 16 kilobytes that there are now.
  int setLimit(int kilobytes);
  /// The kilobytes really available.
  int limit() const;

  void registerJob(Job* job);
  void unregisterJob(Job* job);
  void getMemory(Job* job);
  std::span<unsigned char> getSpareMemory(Job* job, long long numBytes);
  void releaseMemory(Job* job);

 private:
  struct JobRecord {
    std::thread::id thread;  // the one that asked last
    bool waiting = false;
    bool stays = false;  // somebody has waited for it in vain
    bool hadMemory = false;
    int tiles = 0;  // none in spare memory
    int pages = 0;
    void* data = nullptr;
    std::shared_ptr<TileHeap> heap;
  };
  using TimePoint = std::chrono::steady_clock::time_point;

  /// Of a job that asks, or null.
  JobRecord* record(Job* job);
  int tilesFree(Job const& job) const;
  bool grant(Job const& job, JobRecord& record, int tiles, bool force);
  void takeBack(JobRecord& record);
  bool canWait(JobRecord const& asking, int tileBytes) const;
  /// Answers whether memory was freed.
  bool wait(JobRecord& asking, std::unique_lock<std::mutex>& lock, TimePoint deadline);

  RunTimeInterface* const runTime_;
  mutable std::mutex lock_;
  std::condition_variable memoryFreed_;
  int timesFreed_ = 0;  // under lock_, as are the next ones
  int lastJobId_ = -1;
  std::unordered_map<Job const*, JobRecord> jobs_;
  std::shared_ptr<TileHeap> heap_;  // a block keeps the heap it is from
};

}  // namespace Orvi
