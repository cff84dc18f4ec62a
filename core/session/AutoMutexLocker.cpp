#include "core/session/AutoMutexLocker.h"

#include "core/runtime/MacMutexLock.h"
#include "core/session/ORVISession.h"

namespace Orvi {
namespace {

/// Never destroyed: images can still be in use while the process ends.
union Forever {
  constexpr Forever() : holder() {}
  ~Forever() {}

  std::unique_ptr<MutexLock> holder;
};
constinit Forever globalMutex;

/// The holder is read under the lock too: another thread may be filling it.
MutexLock* mutexOf(std::unique_ptr<MutexLock>& holder) {
  AutoMutexLocker const lock(gpSession ? gpSession->lazyCreationLock() : nullptr);
  if (!holder)
    holder.reset(gpSession ? gpSession->runTime()->newMutexLock() : new MacMutexLock);
  return holder.get();
}

}  // namespace

constinit std::unique_ptr<MutexLock>& sgoMutexLock = globalMutex.holder;

AutoMutexLocker::AutoMutexLocker() : AutoMutexLocker(sgoMutexLock) {}

AutoMutexLocker::AutoMutexLocker(std::unique_ptr<MutexLock>& holder)
    : AutoMutexLocker(mutexOf(holder)) {}

AutoMutexLocker::AutoMutexLocker(MutexLock* mutex) : mutex_(mutex) {
  if (mutex_) mutex_->claim();
}

AutoMutexLocker::~AutoMutexLocker() {
  if (mutex_) mutex_->release();
}

}  // namespace Orvi
