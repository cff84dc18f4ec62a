#pragma once

#include <pthread.h>

#include "core/runtime/MutexLock.h"

namespace Orvi {

class MacMutexLock : public MutexLock {
 public:
  MacMutexLock();
  MacMutexLock(MacMutexLock const&) = delete;
  MacMutexLock& operator=(MacMutexLock const&) = delete;

  ~MacMutexLock() override;
  void claim() override;
  void release() override;

  // As the standard locks want it.
  void lock() { claim(); }
  void unlock() { release(); }

 private:
  pthread_mutex_t mutex_;
};

}  // namespace Orvi
