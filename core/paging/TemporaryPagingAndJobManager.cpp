#include "core/paging/TemporaryPagingAndJobManager.h"

#include <algorithm>
#include <chrono>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <limits>
#include <new>
#include <thread>
#include <utility>
#include <vector>

#include "core/base/FileSpecifier.h"
#include "core/base/ORVIException.h"
#include "core/paging/AddPagingVolumeInterface.h"
#include "core/paging/Job.h"
#include "core/paging/StorageSystem.h"
#include "core/runtime/RunTimeInterface.h"
#include "core/session/ORVISession.h"

namespace Orvi {

namespace {

constexpr int pageKilobytes = 16;
constexpr long long largestTransfer = 1LL << 30;  // the run-time counts with 32 bits
constexpr std::chrono::seconds longestWait{1};

constexpr int rowOf(long long block) { return static_cast<int>(block & 0xFFFFFFFF); }
constexpr int columnOf(long long block) { return static_cast<int>(block >> 32); }

[[noreturn]] void fail(char const* text,
                       TemporaryFilePagingSystemException::ExceptionType type) {
  throw new TemporaryFilePagingSystemException(AsciiStringBuffer(text), type);
}

/// While this thread can't ask the client for a volume: where to tell what it needs.
thread_local long long* bytesToAskFor = nullptr;
/// While the client is asked: whoever needs room meanwhile does without.
thread_local bool asking = false;

/// A value for a scope.
template <typename Value>
class Scoped {
 public:
  Scoped(Value& variable, Value value)
      : variable_(variable), before_(std::exchange(variable, value)) {}
  ~Scoped() { variable_ = before_; }
  Scoped(Scoped const&) = delete;
  Scoped& operator=(Scoped const&) = delete;

 private:
  Value& variable_;
  Value const before_;
};

int atMostInt(long long value) {
  return static_cast<int>(std::min<long long>(value, std::numeric_limits<int>::max()));
}

}  // namespace

struct TemporaryPagingAndJobManager::JobRecord {
  Job* job;
  std::thread::id thread;  // the one that asked last
  bool waiting = false;
  bool idle = false;  // others waited in vain since it last asked
  bool hadMemory = false;
  int tiles = 0;  // none in spare memory
  long long numBytes = 0;
  void* data = nullptr;
  std::shared_ptr<TileHeap> heap;  // none for memory from elsewhere
};

TemporaryPagingAndJobManager::TemporaryPagingAndJobManager(RunTimeInterface* runTime)
    : runTime_(runTime), jobs_(std::numeric_limits<int>::max()) {}

TemporaryPagingAndJobManager::~TemporaryPagingAndJobManager() = default;

bool TemporaryPagingAndJobManager::isWriteable(long long const& group) const {
  return group != invalidGroupId();
}

long long TemporaryPagingAndJobManager::invalidGroupId() const { return -1; }

bool TemporaryPagingAndJobManager::isInvalidGroupId(long long const& group) const {
  return group < 0;
}

long long TemporaryPagingAndJobManager::newGroup(int rows, int blocksPerRow,
                                                 int blockBytes) {
  Group fresh{blocksPerRow, blockBytes, 0, std::vector<Row>(rows)};
  std::lock_guard const lock(lock_);
  auto const free = std::find_if(groups_.begin(), groups_.end(),
                                 [](Group const& group) { return group.rows.empty(); });
  if (free == groups_.end()) {
    groups_.push_back(std::move(fresh));
    return static_cast<long long>(groups_.size()) - 1;
  }
  *free = std::move(fresh);
  return free - groups_.begin();
}

long long TemporaryPagingAndJobManager::newBlock(long long const& group, int row,
                                                 int column) {
  std::lock_guard const lock(lock_);
  ++groups_[group].rows[row].liveBlocks;
  ++groups_[group].liveBlocks;
  return static_cast<long long>(column) << 32 | static_cast<unsigned int>(row);
}

void TemporaryPagingAndJobManager::deleteBlock(long long const& group,
                                               long long const& block) {
  std::lock_guard const lock(lock_);
  if (group < 0 || group >= static_cast<long long>(groups_.size())) return;
  Group& owner = groups_[group];
  if (owner.rows.empty()) return;
  Row& row = owner.rows[rowOf(block)];
  if (--row.liveBlocks == 0 && row.volume >= 0) {
    volumes_[row.volume]->deallocate(row.key);
    row.volume = -1;
  }
  if (--owner.liveBlocks == 0) owner.rows = {};
}

TemporaryPagingAndJobManager::Run TemporaryPagingAndJobManager::runAt(
    long long const* blocks, int count) {
  constexpr long long nextColumn = 1LL << 32;
  int length = 1;
  while (length < count && blocks[length] == blocks[length - 1] + nextColumn) ++length;
  return {rowOf(*blocks), columnOf(*blocks), length};
}

TemporaryPagingAndJobManager::Place TemporaryPagingAndJobManager::find(
    long long group, Run const& run) const {
  std::lock_guard const lock(lock_);
  Group const& owner = groups_[group];
  Row const& row = owner.rows[run.row];
  if (row.volume < 0) return {-1, 0, owner.blockBytes};
  StorageSystem const& volume = *volumes_[row.volume];
  return {volume.fileId(),
          volume.offset(row.key) + static_cast<long long>(run.column) * owner.blockBytes,
          owner.blockBytes};
}

bool TemporaryPagingAndJobManager::makeSection(Group const& group, Row& row) {
  long long const numBytes =
      static_cast<long long>(group.blocksPerRow) * group.blockBytes;
  for (std::size_t i = 0; i < volumes_.size(); ++i)
    if (volumes_[i]->allocate(numBytes, row.key)) {
      row.volume = static_cast<int>(i);
      return true;
    }
  return false;
}

TemporaryPagingAndJobManager::Place TemporaryPagingAndJobManager::findOrMake(
    long long group, Run const& run) {
  for (;;) {
    long long needed;
    {
      std::lock_guard const lock(lock_);
      Group& owner = groups_[group];
      Row& row = owner.rows[run.row];
      if (row.volume >= 0 || makeSection(owner, row)) break;
      needed = static_cast<long long>(owner.blocksPerRow) * owner.blockBytes;
    }
    if (bytesToAskFor) *bytesToAskFor = needed;
    if (bytesToAskFor || !askForVolume(needed))
      fail("Unable to create file.", TemporaryFilePagingSystemException::NoRoom);
  }
  return find(group, run);
}

bool TemporaryPagingAndJobManager::askForVolume(long long bytesNeeded) {
  AddPagingVolumeInterface* source;
  {
    std::lock_guard const lock(lock_);
    source = volumeSource_;
  }
  if (!source || asking) return false;
  FileSpecifier file;
  long long numBytes = 0;
  {
    // The client can take its time, and can use the session and its images.
    Scoped<bool> const now(asking, true);
    if (!source->addVolume(atMostInt(bytesNeeded), file, numBytes)) return false;
  }
  if (numBytes == 0) numBytes = usualBytes(file);
  int volume;
  return numBytes >= bytesNeeded && addVolume(file, numBytes, volume);
}

void TemporaryPagingAndJobManager::storeLocked(std::function<void()> const& store) {
  // An outer call may hold locks, too: only the outermost asks.
  if (bytesToAskFor) return store();
  for (;;) {
    long long needed = 0;
    std::function<void()> wait;
    try {
      Scoped<long long*> const later(bytesToAskFor, &needed);
      return store();
    } catch (TemporaryFilePagingSystemException* thrown) {
      std::unique_ptr<TemporaryFilePagingSystemException> full(thrown);
      if (needed > 0 &&
          full->getExceptionType() == TemporaryFilePagingSystemException::NoRoom &&
          askForVolume(needed))
        continue;
      static_cast<void>(full.release());
      throw;
    } catch (Postponed& postponed) {
      wait = std::move(postponed.wait);
    }
    wait();
  }
}

void storeLocked(std::function<void()> const& store) {
  static_cast<TemporaryPagingAndJobManager*>(
      ORVISession::Session()->defaultPagingSystem())
      ->storeLocked(store);
}

bool canAskForVolume() {
  return !asking && ORVISession::Session()->addPagingVolumeInterface();
}

void waitUnlocked(std::function<void()> wait) {
  if (bytesToAskFor) throw Postponed{std::move(wait)};
  wait();
}

void TemporaryPagingAndJobManager::read(Place const& place, long long numBytes,
                                        unsigned char* data) {
  for (long long done = 0; done < numBytes;) {
    auto const piece =
        static_cast<unsigned int>(std::min(largestTransfer, numBytes - done));
    FileIOTicket* const ticket =
        runTime_->readFile(data + done, piece, place.offset + done, place.fileId);
    bool const failed = ticket->error() != FileIOTicket::NoError;
    if (!failed) ticket->redeem(-1);
    runTime_->releaseIOTicket(ticket);
    if (failed) {
      std::memset(data, 0, numBytes);
      fail("Unable to read file.", TemporaryFilePagingSystemException::TransferFailed);
    }
    done += piece;
  }
}

void TemporaryPagingAndJobManager::write(Place const& place, long long numBytes,
                                         unsigned char const* data) {
  for (long long done = 0; done < numBytes;) {
    auto const piece =
        static_cast<unsigned int>(std::min(largestTransfer, numBytes - done));
    FileIOTicket* const ticket =
        runTime_->writeFile(data + done, piece, place.offset + done, place.fileId);
    bool const failed = ticket->error() != FileIOTicket::NoError;
    if (!failed) ticket->redeem(-1);
    runTime_->releaseIOTicket(ticket);
    if (failed)
      fail("Unable to write file.", TemporaryFilePagingSystemException::TransferFailed);
    done += piece;
  }
}

void TemporaryPagingAndJobManager::getBlock(long long const& group,
                                            long long const& block, unsigned char* data) {
  getBlocks(group, 1, &block, data);
}

void TemporaryPagingAndJobManager::getBlocks(long long const& group, int count,
                                             long long const* blocks,
                                             unsigned char* data) {
  while (count > 0) {
    Run const run = runAt(blocks, count);
    Place const place = find(group, run);
    if (place.fileId < 0) return;
    long long const numBytes = run.count * place.blockBytes;
    read(place, numBytes, data);
    blocks += run.count;
    count -= run.count;
    data += numBytes;
  }
}

void TemporaryPagingAndJobManager::storeBlock(long long const& group,
                                              long long const& block,
                                              unsigned char* data) {
  storeBlocks(group, &block, 1, data);
}

void TemporaryPagingAndJobManager::storeBlocks(long long const& group,
                                               long long const* blocks, int count,
                                               unsigned char* data) {
  while (count > 0) {
    Run const run = runAt(blocks, count);
    Place const place = findOrMake(group, run);
    long long const numBytes = run.count * place.blockBytes;
    write(place, numBytes, data);
    blocks += run.count;
    count -= run.count;
    data += numBytes;
  }
}

void TemporaryPagingAndJobManager::getBlockPart(long long const& group,
                                                long long const& block, int firstByte,
                                                int bytes, unsigned char* buffer) {
  Place place = find(group, runAt(&block, 1));
  if (place.fileId < 0) return;
  place.offset += firstByte;
  read(place, bytes, buffer);
}

void TemporaryPagingAndJobManager::storeBlockPart(long long const& group,
                                                  long long const& block, int firstByte,
                                                  int bytes,
                                                  unsigned char const* buffer) {
  Place place = findOrMake(group, runAt(&block, 1));
  place.offset += firstByte;
  write(place, bytes, buffer);
}

long long TemporaryPagingAndJobManager::usualBytes(FileSpecifier const& file) const {
  StringBuffer const path = file.string();
  long long const available = runTime_->maximumFileBytesOnVolume(&path);
  return available - available / 4;
}

bool TemporaryPagingAndJobManager::addVolume(FileSpecifier const& file,
                                             long long numBytes, int& volume) {
  if (numBytes == 0) numBytes = usualBytes(file);
  auto fresh = std::make_unique<StorageSystem>(runTime_, file, numBytes);
  std::lock_guard const lock(lock_);
  volumes_.push_back(std::move(fresh));
  volume = static_cast<int>(volumes_.size()) - 1;
  return true;
}

long long TemporaryPagingAndJobManager::setVolumeLimit(int volume, long long numBytes) {
  std::lock_guard const lock(lock_);
  return volumes_[volume]->resetSize(numBytes);
}

AddPagingVolumeInterface* TemporaryPagingAndJobManager::setAddPagingVolumeInterface(
    AddPagingVolumeInterface* source) {
  std::lock_guard const lock(lock_);
  return std::exchange(volumeSource_, source);
}

int TemporaryPagingAndJobManager::setMemoryLimit(int kilobytes) {
  std::shared_ptr<TileHeap> heap(
      runTime_->createHeap(pageKilobytes, std::max(kilobytes, 0) / pageKilobytes));
  std::lock_guard const lock(jobsLock_);
  heap_ = std::move(heap);
  return heap_->heapPages();
}

int TemporaryPagingAndJobManager::memoryLimit() const {
  std::lock_guard const lock(jobsLock_);
  return heap_ ? heap_->heapPages() * pageKilobytes : 0;
}

void TemporaryPagingAndJobManager::registerJob(Job* job) {
  auto fresh = std::make_unique<JobRecord>();
  fresh->job = job;
  fresh->thread = std::this_thread::get_id();
  std::lock_guard const lock(jobsLock_);
  job->setJobId(static_cast<int>(jobs_.add(fresh.get())));
  fresh.release();
}

TemporaryPagingAndJobManager::JobRecord* TemporaryPagingAndJobManager::record(
    Job const* job) const {
  if (job->jobId() < 0) return nullptr;
  auto* const found = static_cast<JobRecord*>(jobs_.get(job->jobId()));
  return found && found->job == job ? found : nullptr;
}

void TemporaryPagingAndJobManager::unregisterJob(Job* job) {
  std::lock_guard const lock(jobsLock_);
  std::unique_ptr<JobRecord> const leaving(record(job));
  if (!leaving) return;
  jobs_.remove(leaving.get());
  job->setJobId(-1);
  takeBack(*leaving);
}

void TemporaryPagingAndJobManager::takeBack(JobRecord& record) {
  if (record.heap)
    record.heap->deallocate(record.data);
  else
    std::free(record.data);
  record.heap.reset();
  record.data = nullptr;
  record.tiles = 0;
  record.numBytes = 0;
  ++timesFreed_;
  memoryFreed_.notify_all();
}

bool TemporaryPagingAndJobManager::grant(JobRecord& record, int tiles, bool force) {
  long long const pageBytes = heap_->pageBytes();
  int const pages = atMostInt(
      (static_cast<long long>(tiles) * record.job->tileBytes() + pageBytes - 1) /
      pageBytes);
  void* const data = force ? heap_->force_allocate(pages) : heap_->allocate(pages);
  if (!data) return false;
  record.heap = heap_;
  record.data = data;
  record.tiles = tiles;
  record.numBytes = pages * pageBytes;
  return true;
}

bool TemporaryPagingAndJobManager::othersWork() const {
  std::thread::id const self = std::this_thread::get_id();
  std::vector<std::thread::id> working, waiting;
  for (int i = 0; auto const* const other = static_cast<JobRecord*>(jobs_[i]); ++i) {
    // Nobody gets the memory that this thread holds while it waits.
    if (other->thread == self && other->data) return false;
    if (other->thread != self && !other->idle)
      (other->waiting ? waiting : working).push_back(other->thread);
  }
  // A thread that waits in one job has others that look busy.
  return std::any_of(working.begin(), working.end(), [&](std::thread::id thread) {
    return std::find(waiting.begin(), waiting.end(), thread) == waiting.end();
  });
}

void TemporaryPagingAndJobManager::getMemory(Job* job) {
  std::unique_lock lock(jobsLock_);
  JobRecord* const asking = record(job);
  if (!asking) return;
  asking->thread = std::this_thread::get_id();
  asking->idle = false;
  if (!heap_) heap_.reset(runTime_->createHeap(pageKilobytes, 0));
  if (asking->data && asking->tiles == 0) takeBack(*asking);

  int const wanted = std::max(1, job->jobDimensions().height);
  auto const fitting = [&] {
    return static_cast<long long>(heap_->pagesFree()) * heap_->pageBytes() /
           job->tileBytes();
  };
  auto const wait = [&, deadline = std::chrono::steady_clock::now() + longestWait] {
    // Whoever waits in vain for a second must be waited for itself.
    if (jobs_.numInList() < 3 || !othersWork()) return false;
    asking->waiting = true;
    bool const freed = memoryFreed_.wait_until(
        lock, deadline, [&, before = timesFreed_] { return timesFreed_ != before; });
    asking->waiting = false;
    if (freed) return true;
    for (int i = 0; auto* const other = static_cast<JobRecord*>(jobs_[i]); ++i)
      other->idle = other != asking;
    return false;
  };

  while (!asking->data) {
    long long const room = fitting();
    if (asking->hadMemory) {
      if (room < 1 ||
          !grant(*asking, atMostInt(std::min<long long>(room, wanted)), false))
        grant(*asking, 1, true);
    } else if (!grant(*asking, wanted, false)) {
      int less = 0;
      if (room >= (wanted + 1) / 2)
        less = (wanted + 1) / 2;
      else if (room > wanted / 3)
        less = wanted / 3 + 1;
      else if (room >= (wanted + 3) / 4)
        less = (wanted + 3) / 4;
      else if (room >= (wanted + 7) / 8)
        less = (wanted + 7) / 8;
      else
        less = atMostInt(std::min<long long>(room, (wanted + 9) / 10));
      if (less < 1 || !grant(*asking, less, false)) {
        if (wait()) continue;
        grant(*asking, std::min(wanted, 2), true);
      }
    }
    if (!asking->data) {
      // Too many jobs for the heap, which counts its blocks.
      asking->data = std::malloc(job->tileBytes());
      if (!asking->data) throw std::bad_alloc();
      asking->tiles = 1;
      asking->numBytes = job->tileBytes();
    }
  }
  asking->hadMemory = true;
  job->setMemory(asking->tiles, asking->data);
}

std::span<unsigned char> TemporaryPagingAndJobManager::getSpareMemory(
    Job* job, long long numBytes) {
  std::lock_guard const lock(jobsLock_);
  JobRecord* const asking = record(job);
  if (!asking) return {};
  asking->thread = std::this_thread::get_id();
  asking->idle = false;
  if (!heap_) heap_.reset(runTime_->createHeap(pageKilobytes, 0));
  if (asking->numBytes < numBytes) {
    if (asking->data) takeBack(*asking);
    long long const pageBytes = heap_->pageBytes();
    // Half of the heap stays with those who need whole tiles: nobody knows how long rows
    // are left unread.
    int const pages = std::min(atMostInt((numBytes + pageBytes - 1) / pageBytes),
                               heap_->pagesFree() - heap_->heapPages() / 2);
    asking->data = pages > 0 ? heap_->allocate(pages) : nullptr;
    if (!asking->data) return {};
    asking->heap = heap_;
    asking->numBytes = pages * pageBytes;
  }
  return {static_cast<unsigned char*>(asking->data),
          static_cast<std::size_t>(asking->numBytes)};
}

void TemporaryPagingAndJobManager::releaseMemory(Job* job) {
  std::lock_guard const lock(jobsLock_);
  JobRecord* const leaving = record(job);
  if (!leaving || !leaving->data || jobs_.numInList() < 3) return;
  if (static_cast<long long>(heap_->pagesFree()) * heap_->pageBytes() / job->tileBytes() >
      4)
    return;
  takeBack(*leaving);
}

JobManager* makeJobManager() {
  return new TemporaryPagingAndJobManager(ORVISession::Session()->runTime());
}

void destroyJobManager(JobManager*) {}

TemporaryFilePagingSystemInterface* makeTemporaryFilePagingSystem(
    FileSpecifier const& file) {
  auto* const system =
      dynamic_cast<TemporaryPagingAndJobManager*>(ORVISession::Session()->jobManager());
  int volume;
  if (system) system->addVolume(file, 0, volume);
  return system;
}

void destroyTemporaryFilePagingSystem(TemporaryFilePagingSystemInterface* system) {
  delete system;
}

}  // namespace Orvi
