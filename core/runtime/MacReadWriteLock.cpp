#include "core/runtime/MacReadWriteLock.h"

namespace Orvi {

bool MacReadWriteLock::claimRead(int) {
  lock_.lock_shared();
  return true;
}

void MacReadWriteLock::releaseRead() { lock_.unlock_shared(); }

bool MacReadWriteLock::claimWrite(int) {
  lock_.lock();
  return true;
}

void MacReadWriteLock::releaseWrite() { lock_.unlock(); }

}  // namespace Orvi
