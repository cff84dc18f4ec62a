#pragma once

#include <pthread.h>

#include "core/runtime/ReadManyWriteOneLock.h"

namespace Orvi {

class MacReadWriteLock : public ReadManyWriteOneLock {
 public:
  MacReadWriteLock();
  MacReadWriteLock(MacReadWriteLock const&) = delete;
  MacReadWriteLock& operator=(MacReadWriteLock const&) = delete;

  ~MacReadWriteLock() override;
  bool claimRead(int timeOut) override;
  void releaseRead() override;
  bool claimWrite(int timeOut) override;
  void releaseWrite() override;

 private:
  pthread_rwlock_t lock_;
};

}  // namespace Orvi
