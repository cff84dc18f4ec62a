/*
 * Divides a heap of 16-kilobyte pages among registered jobs, with all bookkeeping under one lock.
 * getMemory tries for the full request, then for a part, then waits for others, and at last goes
 * beyond the limit. Memory goes back through takeBack, which wakes those who wait. Each record
 * holds on to the heap that its block is from, so setLimit can put in a new heap while old blocks
 * are still in use. A job has to be registered first: otherwise requests leave it as it is.
 */
#include "core/paging/TileMemory.h"

#include <algorithm>
#include <chrono>
#include <new>
#include <vector>

#include "core/paging/Job.h"
#include "core/runtime/RunTimeInterface.h"
#include "core/runtime/TileHeap.h"

namespace Orvi {

namespace {

constexpr int pageKilobytes = 16;
constexpr std::chrono::seconds longestWait{1};

/// How much of a batch a job asks for where only some tiles are free.
int partOf(int wanted, int free) {
  // Never more than `free`. Of 12 wanted tiles, 7 free give 6, 5 free give 5, 4 or 3 free give 3,
  // and 2 free give 2.
  if (free >= (wanted + 1) / 2) return (wanted + 1) / 2;
  if (free > wanted / 3) return wanted / 3 + 1;
  if (free >= (wanted + 3) / 4) return (wanted + 3) / 4;
  if (free >= (wanted + 7) / 8) return (wanted + 7) / 8;
  return std::min(free, (wanted + 9) / 10);
}

}  // namespace

TileMemory::TileMemory(RunTimeInterface* runTime) : runTime_(runTime) {}

TileMemory::~TileMemory() = default;

int TileMemory::setLimit(int kilobytes) {
  // Rounds down to whole pages, so 100 kilobytes ask for 6 pages. A negative limit counts as zero.
  std::shared_ptr<TileHeap> heap(
      runTime_->createHeap(pageKilobytes, std::max(kilobytes, 0) / pageKilobytes));
  std::lock_guard const lock(lock_);
  heap_ = std::move(heap);
  return heap_->heapPages();
}

int TileMemory::limit() const {
  std::lock_guard const lock(lock_);
  return heap_ ? heap_->heapPages() * pageKilobytes : 0;
}

void TileMemory::registerJob(Job* job) {
  std::lock_guard const lock(lock_);
  jobs_[job].thread = std::this_thread::get_id();
  job->setJobId(++lastJobId_);
}

void TileMemory::unregisterJob(Job* job) {
  std::lock_guard const lock(lock_);
  auto const leaving = jobs_.find(job);
  if (leaving == jobs_.end()) return;
  takeBack(leaving->second);
  jobs_.erase(leaving);
  job->setJobId(-1);
}

TileMemory::JobRecord* TileMemory::record(Job* job) {
  auto const found = jobs_.find(job);
  if (found == jobs_.end()) return nullptr;
  // A job can be used by another thread than the one that registered it, and canWait judges by
  // threads.
  found->second.thread = std::this_thread::get_id();
  // Lets the callers use heap_ without a check, even when no limit was ever set.
  if (!heap_) heap_.reset(runTime_->createHeap(pageKilobytes, 0));
  return &found->second;
}

int TileMemory::tilesFree(Job const& job) const {
  return atMostInt(static_cast<long long>(heap_->pagesFree()) * heap_->pageBytes() /
                   job.tileBytes());
}

bool TileMemory::grant(Job const& job, JobRecord& record, int tiles, bool force) {
  long long const pageBytes = heap_->pageBytes();
  // Rounds up: 3 tiles of 10000 bytes need 2 pages of 16384.
  int const pages = atMostInt(
      (static_cast<long long>(tiles) * job.tileBytes() + pageBytes - 1) / pageBytes);
  void* const data = force ? heap_->force_allocate(pages) : heap_->allocate(pages);
  if (!data) return false;
  record.heap = heap_;
  record.data = data;
  record.tiles = tiles;
  record.pages = pages;
  return true;
}

void TileMemory::takeBack(JobRecord& record) {
  if (!record.data) return;
  record.heap->deallocate(record.data);
  record.heap.reset();
  record.tiles = 0;
  record.pages = 0;
  ++timesFreed_;
  memoryFreed_.notify_all();
}

bool TileMemory::canWait(JobRecord const& asking, int tileBytes) const {
  if (jobs_.size() < 3) return false;
  std::vector<std::thread::id> blocked;  // they wait in one job, and hold others
  for (auto const& [job, other] : jobs_) {
    // Nobody gets the memory that this thread holds while it waits.
    if (other.thread == asking.thread && other.data) return false;
    if (other.waiting) blocked.push_back(other.thread);
  }
  // Counts what is free now and what others may still give back. Threads that wait themselves
  // release nothing meanwhile, and blocks of an earlier heap wouldn't help this one.
  long long pages = heap_->pagesFree();
  for (auto const& [job, other] : jobs_)
    if (!other.stays && other.heap == heap_ &&
        std::ranges::find(blocked, other.thread) == blocked.end())
      pages += other.pages;
  return pages * heap_->pageBytes() >= tileBytes;
}

bool TileMemory::wait(JobRecord& asking, std::unique_lock<std::mutex>& lock,
                      TimePoint deadline) {
  asking.waiting = true;
  // Lets go of the lock while it waits, so jobs can come and go. `asking` stays valid, since an
  // unordered_map doesn't move its elements. The counter tells freed memory from a wake-up without
  // cause.
  bool const isFreed = memoryFreed_.wait_until(
      lock, deadline, [&, before = timesFreed_] { return timesFreed_ != before; });
  asking.waiting = false;
  // From now on canWait doesn't count on these jobs, so the next one to ask isn't held up by them
  // again.
  if (!isFreed)
    for (auto& [job, other] : jobs_) other.stays |= other.data != nullptr;
  return isFreed;
}

void TileMemory::getMemory(Job* job) {
  std::unique_lock lock(lock_);
  JobRecord* const asking = record(job);
  if (!asking) return;
  if (asking->tiles == 0) takeBack(*asking);
  int const wanted = std::max(1, job->jobDimensions().height);
  bool const isFirst = !asking->hadMemory;
  // Set once for all rounds: a job that is woken several times and finds the memory gone again
  // still waits no more than a second in total.
  TimePoint const deadline = std::chrono::steady_clock::now() + longestWait;
  while (!asking->data) {
    int const free = std::max(0, tilesFree(*job));
    // Only a first request insists on the full number, bargains or waits. Later ones take what is
    // free at once, or else a single tile beyond the limit.
    if (grant(*job, *asking, isFirst ? wanted : std::min(free, wanted), false) ||
        (isFirst && grant(*job, *asking, partOf(wanted, free), false)) ||
        (isFirst && canWait(*asking, job->tileBytes()) && wait(*asking, lock, deadline)))
      continue;
    if (!grant(*job, *asking, isFirst ? std::min(wanted, 2) : 1, true))
      throw std::bad_alloc();
  }
  asking->hadMemory = true;
  job->setMemory(asking->tiles, asking->data);
}

std::span<unsigned char> TileMemory::getSpareMemory(Job* job, long long numBytes) {
  std::lock_guard const lock(lock_);
  JobRecord* const asking = record(job);
  if (!asking) return {};
  long long const pageBytes = heap_->pageBytes();
  if (asking->pages * pageBytes < numBytes) {
    takeBack(*asking);
    // Half of the heap stays with those who need whole tiles: nobody knows how long rows
    // are left unread.
    int const pages = std::min(atMostInt((numBytes + pageBytes - 1) / pageBytes),
                               heap_->pagesFree() - heap_->heapPages() / 2);
    // Of 100 pages with 70 free, at most 20 are given, however many were asked for. With 50 or
    // fewer free there are none, and the span is empty.
    asking->data = pages > 0 ? heap_->allocate(pages) : nullptr;
    if (!asking->data) return {};
    asking->heap = heap_;
    asking->pages = pages;
  }
  // Covers whole pages, so it can be longer than `numBytes`, or shorter when pages were scarce.
  // The caller has to go by its size.
  return {static_cast<unsigned char*>(asking->data),
          static_cast<std::size_t>(asking->pages * pageBytes)};
}

void TileMemory::releaseMemory(Job* job) {
  std::lock_guard const lock(lock_);
  JobRecord* const leaving = record(job);
  // Otherwise the job keeps its block for its next request. It gives it up only when there are
  // more than two jobs and room for four of its tiles or fewer.
  if (leaving && jobs_.size() > 2 && tilesFree(*job) <= 4) takeBack(*leaving);
}

}  // namespace Orvi
