#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "core/runtime/MutexLock.h"

namespace Orvi {

/// Object pointers in numbered slots; the slot is the object's id while it is listed.
/// Whoever shares a list brackets its calls with `lockList` and `unlockList`.
class IdList {
 public:
  explicit IdList(int maximumCount);
  IdList(IdList const&) = delete;
  IdList& operator=(IdList const&) = delete;
  ~IdList();

  unsigned int add(void* object);
  void remove(void* object);
  unsigned int remove(unsigned int id);
  void* get(unsigned int id) const;
  /// The n-th listed object, null when there are fewer.
  void* operator[](int n) const;
  int numInList() const;
  int maxInList() const;

  void initializeLocking();
  void lockList();
  void unlockList();

 private:
  std::uint32_t nextHint_ = 0;
  std::vector<void*> slots_;
  std::uint32_t freeSlots_ = 0;
  std::int32_t maximumCount_;
  std::unique_ptr<MutexLock> mutex_;
};

}  // namespace Orvi
