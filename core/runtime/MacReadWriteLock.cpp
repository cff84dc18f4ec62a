#include "core/runtime/MacReadWriteLock.h"

namespace Orvi {

bool MacReadWriteLock::claimRead(int) {
  lock_.lock_shared();
  return true;
}

void MacReadWriteLock::releaseRead() { lock_.unlock_shared(); }

bool MacReadWriteLock::claimWrite(int) {
  // Taking a free lock is no wait. The thread sanitizer takes it for one, and warns of
  // deadlocks where a new lock is claimed before anybody else knows it.
  if (!lock_.try_lock()) lock_.lock();
  return true;
}

void MacReadWriteLock::releaseWrite() { lock_.unlock(); }

}  // namespace Orvi
