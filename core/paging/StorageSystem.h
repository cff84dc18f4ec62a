#pragma once

#include <map>
#include <vector>

namespace Orvi {

class FileSpecifier;
class RunTimeInterface;

/// One volume: a page file, and which sections of it are in use. Its owner has the lock.
class StorageSystem {
 public:
  /// Creates the file. Throws when it can't be, or when its disk has less than
  /// `numBytes`.
  StorageSystem(RunTimeInterface* runTime, FileSpecifier const& file, long long numBytes);
  /// Removes the file.
  ~StorageSystem();
  StorageSystem(StorageSystem const&) = delete;
  StorageSystem& operator=(StorageSystem const&) = delete;

  /// Takes the first free section that is large enough. False when there is none.
  bool allocate(long long numBytes, unsigned int& key);
  void deallocate(unsigned int key);
  long long offset(unsigned int key) const { return used_[key].section.key(); }
  /// Answers the size that now holds: sections in use stay.
  long long resetSize(long long numBytes);
  int fileId() const { return fileId_; }

 private:
  using Sections = std::map<long long, long long>;  // sizes by offset
  /// Its section goes back as it is: that takes no memory, so it can't fail.
  struct Key {
    Sections::node_type section;
    int nextFree = -1;
  };

  void giveBack(Sections::node_type section);

  RunTimeInterface* runTime_;
  int fileId_;
  long long size_;
  Sections free_;  // no two touch
  std::vector<Key> used_;
  int firstFreeKey_ = -1;
};

}  // namespace Orvi
