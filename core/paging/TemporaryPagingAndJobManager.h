#pragma once

#include <condition_variable>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

#include "core/paging/JobManager.h"
#include "core/paging/TemporaryFilePagingSystemInterface.h"
#include "core/runtime/TileHeap.h"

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

  /// Some bytes of a block.
  void getBlockPart(long long const& group, long long const& block, int firstByte,
                    int bytes, unsigned char* buffer);
  void storeBlockPart(long long const& group, long long const& block, int firstByte,
                      int bytes, unsigned char const* buffer);

 private:
  struct Group;
  struct JobRecord;

  RunTimeInterface* runTime_;

  mutable std::mutex lock_;
  AddPagingVolumeInterface* volumeSource_ = nullptr;  // under lock_, as are the next two
  std::vector<std::unique_ptr<StorageSystem>> volumes_;  // none goes before the session
  std::vector<Group> groups_;

  mutable std::mutex jobsLock_;
  std::condition_variable jobLeft_;
  std::vector<std::unique_ptr<JobRecord>> jobs_;  // under jobsLock_, as is the heap
  std::shared_ptr<TileHeap> heap_;                // blocks keep the heap they are from
};

/// Adds the file as the first volume of the session's job manager, and answers that.
TemporaryFilePagingSystemInterface* makeTemporaryFilePagingSystem(
    FileSpecifier const& file);
void destroyTemporaryFilePagingSystem(TemporaryFilePagingSystemInterface* system);

}  // namespace Orvi
