#pragma once

namespace Orvi {

/// Not recursive.
class MutexLock {
 public:
  virtual ~MutexLock() = default;
  virtual void claim() = 0;
  virtual void release() = 0;
};

}  // namespace Orvi
