#include "core/paging/StorageSystem.h"

#include <algorithm>
#include <iterator>

#include "core/base/FileSpecifier.h"
#include "core/base/ORVIException.h"
#include "core/runtime/RunTimeInterface.h"

namespace Orvi {

StorageSystem::StorageSystem(RunTimeInterface* runTime, FileSpecifier const& file,
                             long long numBytes)
    : runTime_(runTime), size_(numBytes) {
  StringBuffer const path = file.string();
  if (runTime->maximumFileBytesOnVolume(&path) < numBytes)
    throw new TemporaryFilePagingSystemException(
        AsciiStringBuffer("Unable to create file."),
        TemporaryFilePagingSystemException::NoRoom);
  fileId_ = runTime->createTemporaryFile(&file);
  if (numBytes > 0) free_.emplace(0, numBytes);
}

StorageSystem::~StorageSystem() { runTime_->closeFile(fileId_); }

bool StorageSystem::allocate(long long numBytes, unsigned int& key) {
  auto const section = std::find_if(free_.begin(), free_.end(), [&](auto const& free) {
    return free.second >= numBytes;
  });
  if (section == free_.end()) return false;
  if (freeKeys_.empty()) {
    freeKeys_.push_back(static_cast<unsigned int>(used_.size()));
    used_.emplace_back();
  }
  auto const [offset, size] = *section;
  if (size > numBytes)
    free_.emplace_hint(std::next(section), offset + numBytes, size - numBytes);
  free_.erase(section);
  key = freeKeys_.back();
  freeKeys_.pop_back();
  used_[key] = {offset, numBytes};
  return true;
}

void StorageSystem::deallocate(unsigned int key) {
  auto [offset, size] = used_[key];
  freeKeys_.push_back(key);
  auto next = free_.lower_bound(offset);
  if (next != free_.end() && next->first == offset + size) {
    size += next->second;
    next = free_.erase(next);
  }
  if (next != free_.begin()) {
    auto const previous = std::prev(next);
    if (previous->first + previous->second == offset) {
      previous->second += size;
      return;
    }
  }
  free_.emplace_hint(next, offset, size);
}

long long StorageSystem::resetSize(long long numBytes) {
  if (numBytes > size_) {
    // The new end is as good as a section that was in use.
    unsigned int const key = static_cast<unsigned int>(used_.size());
    used_.push_back({size_, numBytes - size_});
    size_ = numBytes;
    deallocate(key);
  } else if (!free_.empty()) {
    auto const last = std::prev(free_.end());
    auto const [offset, size] = *last;
    if (offset + size == size_) {
      size_ = std::max(offset, numBytes);
      free_.erase(last);
      if (size_ > offset) free_.emplace(offset, size_ - offset);
    }
  }
  return size_;
}

}  // namespace Orvi
