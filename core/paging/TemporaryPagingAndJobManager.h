#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

#include "core/paging/JobManager.h"
#include "core/paging/TemporaryFilePagingSystemInterface.h"
#include "core/paging/TileMemory.h"

namespace Orvi {

class RunTimeInterface;
class StorageSystem;

/// The session's default paging system and its job manager.
///
/// A row of blocks that holds data has one section of a page file, its blocks side by
/// side.
class TemporaryPagingAndJobManager : public TemporaryFilePagingSystemInterface,
                                     public JobManager {
 public:
  explicit TemporaryPagingAndJobManager(RunTimeInterface* runTime);
  ~TemporaryPagingAndJobManager() override;

  bool isWriteable(long long const& group) const override;
  long long invalidGroupId() const override;
  bool isInvalidGroupId(long long const& group) const override;
  long long newGroup(int rows, int blocksPerRow, int blockBytes) override;
  long long newBlock(long long const& group, int row, int column) override;
  void deleteBlock(long long const& group, long long const& block) override;
  void getBlock(long long const& group, long long const& block,
                unsigned char* data) override;
  void getBlocks(long long const& group, int count, long long const* blocks,
                 unsigned char* data) override;
  void storeBlock(long long const& group, long long const& block,
                  unsigned char* data) override;
  void storeBlocks(long long const& group, long long const* blocks, int count,
                   unsigned char* data) override;
  bool addVolume(FileSpecifier const& file, long long numBytes, int& volume) override;
  long long setVolumeLimit(int volume, long long numBytes) override;
  AddPagingVolumeInterface* setAddPagingVolumeInterface(
      AddPagingVolumeInterface* source) override;
  int setMemoryLimit(int kilobytes) override;
  int memoryLimit() const override;
  void registerJob(Job* job) override;
  void unregisterJob(Job* job) override;
  void getMemory(Job* job) override;
  void releaseMemory(Job* job) override;

  /// See Job.
  std::span<unsigned char> getSpareMemory(Job* job, long long numBytes);

  /// Calls `work`, which reads or stores tiles under locks that it takes itself. An
  /// exception ends it, and lets go of them all, when the page files are full or a client
  /// has to be waited for (`waitUnlocked`). Then the client is asked for another volume,
  /// or waited for, and `work` is called again from its start. So it is when the client
  /// has no other volume: who reads stores tiles only to have them at hand, and now
  /// leaves that out; who writes fails. `work` must bear to be done twice: what it has
  /// changed before it reads or stores a tile stays changed.
  void withRetries(std::function<void()> const& work);

  /// Some bytes of a block.
  void getBlockPart(long long const& group, long long const& block, int firstByte,
                    int bytes, unsigned char* buffer);
  void storeBlockPart(long long const& group, long long const& block, int firstByte,
                      int bytes, unsigned char const* buffer);

 private:
  /// A row of blocks.
  struct Row {
    int liveBlocks = 0;
    int volume = -1;  // none until a block is stored
    unsigned int key = 0;
  };
  struct Group {
    int blocksPerRow = 0;
    int blockBytes = 0;
    long long liveBlocks = 0;
    std::vector<Row> rows;  // none in a free group
  };
  /// Neighbouring blocks of a row.
  struct Run {
    int row, column, count;
  };
  /// Where they are, or none.
  struct Place {
    int fileId = -1;
    long long offset = 0;
    long long blockBytes = 0;
  };

  static Run runAt(long long const* blocks, int count);
  Place find(long long group, Run const& run) const;
  Place findOrMake(long long group, Run const& run);
  bool makeSection(Group const& group, Row& row);
  /// Asks the client for another volume. False when there is none.
  bool askForVolume(long long bytesNeeded);
  /// The size of a volume that nobody gave one.
  long long usualBytes(FileSpecifier const& file) const;
  void read(Place const& place, long long numBytes, unsigned char* data);
  void write(Place const& place, long long numBytes, unsigned char const* data);

  RunTimeInterface* runTime_;
  TileMemory memory_;

  mutable std::mutex lock_;
  AddPagingVolumeInterface* volumeSource_ = nullptr;  // under lock_, as are the next two
  std::vector<std::unique_ptr<StorageSystem>> volumes_;  // none goes before the session
  std::vector<Group> groups_;
};

/// The same for the session's page files.
void withRetries(std::function<void()> const& work);

/// Whether a client can be asked for another volume.
bool canAskForVolume();
/// Whether that happens when a `withRetries` that is under way throws.
bool isVolumeAskedForLater();
/// Calls `store`. When the page files are full it throws, and no client is asked.
void storeWithoutAsking(std::function<void()> const& store);

/// Ends an attempt of `withRetries`, which calls `wait` before the next one.
struct Postponed {
  std::function<void()> wait;
};
/// Calls `wait`, which waits for a client, where no lock is held: here, or in the
/// `withRetries` that is under way, by throwing Postponed.
void waitUnlocked(std::function<void()> wait);

/// Adds the file as the first volume of the session's job manager, and answers that.
extern "C" TemporaryFilePagingSystemInterface* makeTemporaryFilePagingSystem(
    FileSpecifier const& file);
extern "C" void destroyTemporaryFilePagingSystem(
    TemporaryFilePagingSystemInterface* system);

}  // namespace Orvi
