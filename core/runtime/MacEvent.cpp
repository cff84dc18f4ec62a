#include "core/runtime/MacEvent.h"

namespace Orvi {

bool MacEvent::wait() {
  std::unique_lock lock(mutex_);
  changed_.wait(lock, [this] { return signalled_; });
  return true;
}

bool MacEvent::wait(int) { return wait(); }

void MacEvent::set(bool signalled) {
  std::lock_guard const lock(mutex_);
  signalled_ = signalled;
  // Under the lock: a waiter may delete the event as soon as it gets on.
  if (signalled) changed_.notify_all();
}

}  // namespace Orvi
