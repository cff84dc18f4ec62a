#pragma once

#include <cstdint>
#include <map>
#include <mutex>
#include <vector>

namespace Orvi {

class FileSpecifier;
class RunTimeInterface;

/// One volume: a page file, and which sections of it are in use.
class StorageSystem {
 public:
  /// Creates the file. Throws when it can't be, or when its disk has less than
  /// `numBytes`.
  StorageSystem(RunTimeInterface* runTime, FileSpecifier const& file, long long numBytes);
  /// Removes the file.
  ~StorageSystem();
  StorageSystem(StorageSystem const&) = delete;
  StorageSystem& operator=(StorageSystem const&) = delete;

  /// The first free section that is large enough. False when there is none.
  bool allocate(long long numBytes, unsigned int& key);
  void deallocate(unsigned int key);
  long long offset(unsigned int key) const;
  /// Answers the size that now holds: sections in use stay.
  long long resetSize(long long numBytes);
  int fileId() const { return fileId_; }

 private:
  struct Section {
    long long offset, size;
  };

  RunTimeInterface* runTime_;
  int fileId_;
  mutable std::mutex lock_;
  long long size_;                       // under lock_, as all below
  std::map<long long, long long> free_;  // size by offset
  std::vector<Section> used_;            // by key
  std::vector<unsigned int> freeKeys_;
};

}  // namespace Orvi
