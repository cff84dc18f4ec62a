/*
 * Wraps a std::mutex: the thread that claimed it must be the one that releases.
 */
#pragma once

#include <mutex>

#include "core/runtime/MutexLock.h"

namespace Orvi {

class MacMutexLock : public MutexLock {
 public:
  void claim() override { mutex_.lock(); }
  void release() override { mutex_.unlock(); }

 private:
  std::mutex mutex_;
};

}  // namespace Orvi
