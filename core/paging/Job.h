#pragma once

#include <cstdint>
#include <span>

#include "core/base/Size.h"
#include "core/paging/TileMemoryBlock.h"

namespace Orvi {

class JobManager;

/// Work on the tiles of an image, batch by batch. It gets its memory from the job
/// manager.
class Job {
 public:
  Job() = default;
  Job(Job const&) = delete;
  Job& operator=(Job const&) = delete;

  /// Unregisters the job.
  virtual ~Job();
  /// The bytes of one tile.
  virtual int tileBytes() const = 0;
  /// The number of batches, then the tiles of one.
  virtual Size jobDimensions() const = 0;
  /// 0 when the batches are taken in increasing order.
  virtual int jobTileProgression() const = 0;
  virtual void onRow(int& row, int& rows) const = 0;

  /// Memory for one to all tiles of a batch. The same block again while the job has it.
  TileMemoryBlock* getMemory();
  /// In its place, and without waiting: as much of `numBytes` as is free, or more that
  /// the job has already. It is released in the same way.
  std::span<unsigned char> getSpareMemory(std::int64_t numBytes);
  void releaseMemory(TileMemoryBlock* block);
  void setMemory(int tiles, void* data);
  void memory(int& tiles, void*& data) const;

  JobManager* jobManager() const { return manager_; }
  void setJobManager(JobManager* manager) { manager_ = manager; }
  int jobId() const { return id_; }
  void setJobId(int id) { id_ = id; }

 private:
  JobManager* manager_ = nullptr;
  TileMemoryBlock block_;
  void* data_ = nullptr;
  std::int32_t tiles_ = 0;
  std::int32_t id_ = -1;
};

}  // namespace Orvi
