/*
 * Lets many readers or one writer in through a std::shared_mutex; a thread mustn't claim it again
 * while holding it.
 */
#pragma once

#include <shared_mutex>

#include "core/runtime/ReadManyWriteOneLock.h"

namespace Orvi {

class MacReadWriteLock : public ReadManyWriteOneLock {
 public:
  bool claimRead(int timeOut) override;
  void releaseRead() override;
  bool claimWrite(int timeOut) override;
  void releaseWrite() override;

 private:
  std::shared_mutex lock_;
};

}  // namespace Orvi
