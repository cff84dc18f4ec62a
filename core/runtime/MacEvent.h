/*
 * Holds a flag that stays up until it is lowered, so a signal before the wait isn't lost.
 */
#pragma once

#include <condition_variable>
#include <mutex>

#include "core/runtime/Event.h"

namespace Orvi {

class MacEvent : public Event {
 public:
  bool wait() override;
  bool wait(int timeOut) override;
  void set(bool signalled) override;

 private:
  std::condition_variable changed_;
  std::mutex mutex_;
  bool signalled_ = false;  // under mutex_
};

}  // namespace Orvi
