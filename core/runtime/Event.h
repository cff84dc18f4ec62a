#pragma once

namespace Orvi {

/// Stays signalled until it is set to false.
class Event {
 public:
  virtual ~Event() = default;
  virtual bool wait() = 0;
  /// The time-out is ignored.
  virtual bool wait(int timeOut) = 0;
  virtual void set(bool signalled) = 0;
};

}  // namespace Orvi
