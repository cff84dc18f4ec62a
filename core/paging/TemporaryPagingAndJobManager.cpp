/*
 * Keeps tiles in temporary page files, and passes the memory calls of jobs on to memory_. A row of
 * a group gets one section of a volume when a block of it is first stored, and gives it back with
 * its last block. Reads and writes split their blocks into runs of neighbours, look up each run's
 * place under lock_ and transfer without it. When no volume has room, the client is asked for
 * another; inside withRetries that waits until the work has been left by an exception, and the
 * work then starts again.
 */
#include "core/paging/TemporaryPagingAndJobManager.h"

#include <algorithm>
#include <cstdint>
#include <cstring>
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

constexpr long long largestTransfer = 1LL << 30;  // the run-time counts with 32 bits

// A block's number is its column in the upper 32 bits and its row in the lower ones, so neighbours
// in a row differ by 1 << 32.
constexpr int rowOf(long long block) { return static_cast<int>(block & 0xFFFFFFFF); }
constexpr int columnOf(long long block) { return static_cast<int>(block >> 32); }

[[noreturn]] void fail(char const* text,
                       TemporaryFilePagingSystemException::ExceptionType type) {
  throw new TemporaryFilePagingSystemException(AsciiStringBuffer(text), type);
}

/// While this thread can't ask the client for a volume: where to tell what it needs.
thread_local long long* bytesToAskFor = nullptr;
/// While the client is asked, or has answered no: whoever needs room does without.
thread_local bool doesWithout = false;

/// A value for a scope.
template <typename Value>
class Scoped {
 public:
  // The old value returns at the end of the scope, after an exception too, so nested scopes undo
  // each other in order.
  Scoped(Value& variable, Value value)
      : variable_(variable), before_(std::exchange(variable, value)) {}
  ~Scoped() { variable_ = before_; }
  Scoped(Scoped const&) = delete;
  Scoped& operator=(Scoped const&) = delete;

 private:
  Value& variable_;
  Value const before_;
};

}  // namespace

TemporaryPagingAndJobManager::TemporaryPagingAndJobManager(RunTimeInterface* runTime)
    : runTime_(runTime), memory_(runTime) {}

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
  // A group without rows is a free slot: deleteBlock empties the rows with the last block, and the
  // number is used again here.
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
  // No space is taken yet. The row's count tells when its section can go back, the group's count
  // when its slot is free.
  ++groups_[group].rows[row].liveBlocks;
  ++groups_[group].liveBlocks;
  // The row is made unsigned so that widening it can't set bits of the column.
  return static_cast<long long>(column) << 32 | static_cast<unsigned int>(row);
}

void TemporaryPagingAndJobManager::deleteBlock(long long const& group,
                                               long long const& block) {
  std::lock_guard const lock(lock_);
  // An unknown group, or one whose last block is gone, is ignored.
  if (group < 0 || group >= static_cast<long long>(groups_.size())) return;
  Group& owner = groups_[group];
  if (owner.rows.empty()) return;
  Row& row = owner.rows[rowOf(block)];
  if (--row.liveBlocks == 0 && row.volume >= 0) {
    volumes_[row.volume]->deallocate(row.key);
    // Without this the row would still point to a section that may soon belong to another. A block
    // stored in the row later gets a new section.
    row.volume = -1;
  }
  if (--owner.liveBlocks == 0) owner.rows = {};
}

// The first blocks that follow each other in one row. Columns 4, 5, 6 and 8 of row 3 give a run of
// 3 from column 4; the caller comes back for column 8. Needs at least one block.
TemporaryPagingAndJobManager::Run TemporaryPagingAndJobManager::runAt(
    long long const* blocks, int count) {
  constexpr long long nextColumn = 1LL << 32;
  int length = 1;
  while (length < count && blocks[length] == blocks[length - 1] + nextColumn) ++length;
  return {rowOf(*blocks), columnOf(*blocks), length};
}

// A file id of -1 means that nothing in the row has been stored. Otherwise column 2 with blocks of
// 1000 bytes lies 2000 bytes into the row's section. The answer is a copy, for use without the
// lock.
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

// The caller holds the lock. A section holds the whole row, 10 blocks of 1000 bytes taking 10000,
// so that neighbours touch in the file and a run is one stretch. Volumes are tried in the order
// they were added.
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
  // After a volume was added the search starts over, because another thread may have taken the new
  // room first.
  for (;;) {
    long long needed;
    {
      std::lock_guard const lock(lock_);
      Group& owner = groups_[group];
      Row& row = owner.rows[run.row];
      if (row.volume >= 0 || makeSection(owner, row)) break;
      needed = static_cast<long long>(owner.blocksPerRow) * owner.blockBytes;
    }
    // The lock is released by now, as askForVolume takes it too. Inside withRetries the client
    // isn't asked here: the size goes to the outermost call, and the exception leads there.
    if (bytesToAskFor) *bytesToAskFor = needed;
    if (bytesToAskFor || !askForVolume(needed))
      fail("Unable to create file.", TemporaryFilePagingSystemException::NoRoom);
  }
  return find(group, run);
}

bool TemporaryPagingAndJobManager::askForVolume(long long bytesNeeded) try {
  AddPagingVolumeInterface* source;
  {
    std::lock_guard const lock(lock_);
    source = volumeSource_;
  }
  if (!source || doesWithout) return false;
  FileSpecifier file;
  long long numBytes = 0;
  {
    // The client can take its time, and can use the session and its images.
    Scoped<bool> const now(doesWithout, true);
    if (!source->addVolume(atMostInt(bytesNeeded), file, numBytes)) return false;
  }
  // Worked out here rather than in addVolume, since the comparison below would take a plain 0 for
  // too little.
  if (numBytes == 0) numBytes = usualBytes(file);
  int volume;
  return numBytes >= bytesNeeded && addVolume(file, numBytes, volume);
} catch (ORVIException* thrown) {
  delete thrown;  // the client fails, or no file can be made there: as good as none
  return false;
}

// Runs the work until it returns or fails for another reason than a wait or a lack of room that
// the client can mend. It starts from the beginning each time, so it must bear being broken off
// and repeated.
void TemporaryPagingAndJobManager::withRetries(std::function<void()> const& work) {
  // An outer call may hold locks, too: only the outermost asks.
  if (bytesToAskFor) return work();
  bool isRefused = false;
  for (;;) {
    long long needed = 0;
    std::function<void()> wait;
    try {
      Scoped<long long*> const later(bytesToAskFor, &needed);
      // After a refusal the work gets one more run, in which canAskForVolume answers false and it
      // can choose to manage with less. If it still lacks room, the exception goes to the caller.
      Scoped<bool> const without(doesWithout, doesWithout || isRefused);
      return work();
    } catch (TemporaryFilePagingSystemException* thrown) {
      // Both scoped values are already undone, so canAskForVolume goes by the state outside this
      // call. A `needed` of 0 means that the exception didn't come from a search for a row's
      // section.
      if (needed == 0 || isRefused || !canAskForVolume() ||
          thrown->getExceptionType() != TemporaryFilePagingSystemException::NoRoom)
        throw;
      delete thrown;
      isRefused = !askForVolume(needed);
      continue;
    } catch (Postponed& postponed) {
      wait = std::move(postponed.wait);
    }
    // Whatever the work held in its scopes has been released, and the work runs again after the
    // wait.
    wait();
  }
}

// Relies on the session's default paging system being a TemporaryPagingAndJobManager; the cast
// doesn't check it.
void withRetries(std::function<void()> const& work) {
  static_cast<TemporaryPagingAndJobManager*>(
      ORVISession::Session()->defaultPagingSystem())
      ->withRetries(work);
}

bool canAskForVolume() {
  return !doesWithout && ORVISession::Session()->addPagingVolumeInterface();
}

// Lack of room reaches the caller of `store` as a NoRoom exception, without a question to the
// client in between.
void storeWithoutAsking(std::function<void()> const& store) {
  Scoped<bool> const without(doesWithout, true);
  store();
}

bool isVolumeAskedForLater() { return bytesToAskFor && canAskForVolume(); }

// Outside withRetries this waits on the spot and returns. Inside it doesn't return: the exception
// carries the wait out to the outermost call.
void waitUnlocked(std::function<void()> wait) {
  if (bytesToAskFor) throw Postponed{std::move(wait)};
  wait();
}

void TemporaryPagingAndJobManager::read(Place const& place, long long numBytes,
                                        unsigned char* data) {
  // Two and a half times largestTransfer takes three pieces, the last one half as long. Each is
  // finished before the next begins.
  for (long long done = 0; done < numBytes;) {
    auto const piece =
        static_cast<unsigned int>(std::min(largestTransfer, numBytes - done));
    FileIOTicket* const ticket =
        runTime_->readFile(data + done, piece, place.offset + done, place.fileId);
    // Only a ticket without an error is redeemed, but each is released, before any exception.
    bool const failed = ticket->error() != FileIOTicket::NoError;
    if (!failed) ticket->redeem(-1);
    runTime_->releaseIOTicket(ticket);
    if (failed) {
      // Clears the pieces that were already read as well, so a failed read doesn't leave part of
      // the tiles behind.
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
    // Pieces written before the failure stay in the file.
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
    // Only ascending columns are joined: 5, 4, 3 are three runs of one block each.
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
    // The first store in a row takes space for all its columns. If a later run fails, the earlier
    // ones remain stored.
    Place const place = findOrMake(group, run);
    long long const numBytes = run.count * place.blockBytes;
    write(place, numBytes, data);
    blocks += run.count;
    count -= run.count;
    data += numBytes;
  }
}

// The part must lie within the block, because the bytes after it belong to the next column.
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
  // A row without a section gets a whole one even for a few bytes.
  Place place = findOrMake(group, runAt(&block, 1));
  place.offset += firstByte;
  write(place, bytes, buffer);
}

long long TemporaryPagingAndJobManager::usualBytes(FileSpecifier const& file) const {
  StringBuffer const path = file.string();
  long long const available = runTime_->maximumFileBytesOnVolume(&path);
  // Of 1000 free bytes this takes 750. Dividing first avoids an overflow that 3 * available could
  // have.
  return available - available / 4;
}

bool TemporaryPagingAndJobManager::addVolume(FileSpecifier const& file,
                                             long long numBytes, int& volume) {
  if (numBytes == 0) numBytes = usualBytes(file);
  // Made before the lock is taken, because it creates a file. If that throws, the list of volumes
  // is unchanged.
  auto fresh = std::make_unique<StorageSystem>(runTime_, file, numBytes);
  std::lock_guard const lock(lock_);
  volumes_.push_back(std::move(fresh));
  // Rows remember this index, so a volume must keep its position.
  volume = static_cast<int>(volumes_.size()) - 1;
  return true;
}

long long TemporaryPagingAndJobManager::setVolumeLimit(int volume, long long numBytes) {
  std::lock_guard const lock(lock_);
  // StorageSystem has no lock of its own, so its sections are changed under this one.
  return volumes_[volume]->resetSize(numBytes);
}

AddPagingVolumeInterface* TemporaryPagingAndJobManager::setAddPagingVolumeInterface(
    AddPagingVolumeInterface* source) {
  std::lock_guard const lock(lock_);
  return std::exchange(volumeSource_, source);
}

int TemporaryPagingAndJobManager::setMemoryLimit(int kilobytes) {
  return memory_.setLimit(kilobytes);
}

int TemporaryPagingAndJobManager::memoryLimit() const { return memory_.limit(); }

void TemporaryPagingAndJobManager::registerJob(Job* job) { memory_.registerJob(job); }

void TemporaryPagingAndJobManager::unregisterJob(Job* job) { memory_.unregisterJob(job); }

void TemporaryPagingAndJobManager::getMemory(Job* job) { memory_.getMemory(job); }

void TemporaryPagingAndJobManager::releaseMemory(Job* job) { memory_.releaseMemory(job); }

std::span<unsigned char> TemporaryPagingAndJobManager::getSpareMemory(
    Job* job, long long numBytes) {
  return memory_.getSpareMemory(job, numBytes);
}

JobManager* makeJobManager() {
  return new TemporaryPagingAndJobManager(ORVISession::Session()->runTime());
}

// The job manager is also the paging system, and destroyTemporaryFilePagingSystem deletes that one
// object.
void destroyJobManager(JobManager*) {}

TemporaryFilePagingSystemInterface* makeTemporaryFilePagingSystem(
    FileSpecifier const& file) {
  // The session's job manager must exist before this call. If it is of another class, the answer
  // is null and no volume is added.
  auto* const system =
      dynamic_cast<TemporaryPagingAndJobManager*>(ORVISession::Session()->jobManager());
  int volume;
  if (system) system->addVolume(file, 0, volume);
  return system;
}

void destroyTemporaryFilePagingSystem(TemporaryFilePagingSystemInterface* system) {
  // This ends the job manager as well, so jobs registered with it must be gone: their destructor
  // still calls it.
  delete system;
}

}  // namespace Orvi
