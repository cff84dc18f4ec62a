#pragma once

#include <memory>

#include "core/runtime/MutexLock.h"

namespace Orvi {

/// The mutex that `AutoMutexLocker` takes when it is given none.
extern std::unique_ptr<MutexLock>& sgoMutexLock;

/// Holds a mutex for a scope.
class AutoMutexLocker {
 public:
  /// The process-wide mutex.
  AutoMutexLocker();
  /// Makes the mutex when the holder is still empty.
  explicit AutoMutexLocker(std::unique_ptr<MutexLock>& holder);
  /// Null holds nothing.
  explicit AutoMutexLocker(MutexLock* mutex);
  AutoMutexLocker(AutoMutexLocker const&) = delete;
  AutoMutexLocker& operator=(AutoMutexLocker const&) = delete;
  ~AutoMutexLocker();

 private:
  MutexLock* mutex_;
};

}  // namespace Orvi
