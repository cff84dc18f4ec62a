/*
 * Keeps an IdList locked for a scope, so that leaving it by return or exception unlocks the list
 * again.
 */
#pragma once

#include "core/base/IdList.h"

namespace Orvi {

class AutoIdListLocker {
 public:
  explicit AutoIdListLocker(IdList& list) : list_(list) { list_.lockList(); }
  AutoIdListLocker(AutoIdListLocker const&) = delete;
  AutoIdListLocker& operator=(AutoIdListLocker const&) = delete;
  ~AutoIdListLocker() { list_.unlockList(); }

 private:
  IdList& list_;
};

}  // namespace Orvi
