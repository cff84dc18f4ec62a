#pragma once

namespace Orvi {

/// Frees something process-wide when the session ends, and clears the pointer to it, so
/// that another session can follow.
class GlobalCleanupInterface {
 public:
  virtual ~GlobalCleanupInterface() = default;
  virtual void deallocate() = 0;
};

}  // namespace Orvi
