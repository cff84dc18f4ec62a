/*
 * Connects a job to its manager: requests go to the manager, and setMemory records the memory that
 * getMemory then hands out.
 */
#include "core/paging/Job.h"

#include "core/paging/TemporaryPagingAndJobManager.h"

namespace Orvi {

Job::~Job() {
  // The derived part is gone by now, so unregistering must not call tileBytes or jobDimensions.
  if (manager_) manager_->unregisterJob(this);
}

TileMemoryBlock* Job::getMemory() {
  manager_->getMemory(this);
  return &block_;
}

std::span<unsigned char> Job::getSpareMemory(std::int64_t numBytes) {
  auto* const manager = dynamic_cast<TemporaryPagingAndJobManager*>(manager_);
  return manager ? manager->getSpareMemory(this, numBytes) : std::span<unsigned char>();
}

void Job::releaseMemory(TileMemoryBlock*) { manager_->releaseMemory(this); }

void Job::setMemory(int tiles, void* data) {
  tiles_ = tiles;
  data_ = data;
  block_ = {tiles, tileBytes(), static_cast<unsigned char*>(data)};
}

void Job::memory(int& tiles, void*& data) const {
  tiles = tiles_;
  data = data_;
}

}  // namespace Orvi
