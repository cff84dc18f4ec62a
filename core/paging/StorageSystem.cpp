/*
 * Divides a page file into sections. Free ones are in a map by offset; a used one keeps its map
 * node under a key, and unused keys form a list through nextFree.
 */
#include "core/paging/StorageSystem.h"

#include <algorithm>
#include <iterator>
#include <utility>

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
  // An empty volume starts without a free section; resetSize can add one.
  if (numBytes > 0) free_.emplace(0, numBytes);
  // Last: where this throws, nobody closes the file.
  fileId_ = runTime->createTemporaryFile(&file);
}

StorageSystem::~StorageSystem() { runTime_->closeFile(fileId_); }

bool StorageSystem::allocate(long long numBytes, unsigned int& key) {
  auto const section = std::find_if(free_.begin(), free_.end(), [&](auto const& free) {
    return free.second >= numBytes;
  });
  if (section == free_.end()) return false;
  if (firstFreeKey_ < 0) {
    used_.emplace_back();
    firstFreeKey_ = static_cast<int>(used_.size()) - 1;
  }
  auto const [offset, size] = *section;
  // The rest is entered before anything is taken, so a failure here loses no space. Taking 30 of a
  // free section of 100 at 0 leaves 70 at 30.
  if (size > numBytes)
    free_.emplace_hint(std::next(section), offset + numBytes, size - numBytes);
  key = firstFreeKey_;
  firstFreeKey_ = used_[key].nextFree;
  used_[key].section = free_.extract(section);
  used_[key].section.mapped() = numBytes;
  return true;
}

void StorageSystem::deallocate(unsigned int key) {
  giveBack(std::move(used_[key].section));
  used_[key].nextFree = firstFreeKey_;
  firstFreeKey_ = static_cast<int>(key);
}

void StorageSystem::giveBack(Sections::node_type section) {
  auto next = free_.lower_bound(section.key());
  // With 0 to 10 and 30 to 40 free, giving back 10 to 30 first joins the later section, then the
  // earlier one, and leaves a single section from 0 to 40.
  if (next != free_.end() && next->first == section.key() + section.mapped()) {
    section.mapped() += next->second;
    next = free_.erase(next);
  }
  if (next != free_.begin()) {
    auto const previous = std::prev(next);
    if (previous->first + previous->second == section.key()) {
      previous->second += section.mapped();
      return;
    }
  }
  free_.insert(next, std::move(section));
}

long long StorageSystem::resetSize(long long numBytes) {
  if (numBytes > size_) {
    Sections more{{size_, numBytes - size_}};
    size_ = numBytes;
    giveBack(more.extract(more.begin()));
  } else if (!free_.empty()) {
    auto const last = std::prev(free_.end());
    auto const [offset, size] = *last;
    // Only a free end can be cut off. With 60 to 100 free, a limit of 80 leaves 60 to 80 free, and
    // a limit of 30 stops at 60.
    if (offset + size == size_) {
      size_ = std::max(offset, numBytes);
      free_.erase(last);
      if (size_ > offset) free_.emplace(offset, size_ - offset);
    }
  }
  return size_;
}

}  // namespace Orvi
