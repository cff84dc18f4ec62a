/*
 * A callback that ignores both its arguments and always answers true.
 */
#pragma once

#include "core/session/ProgressCallbackInterface.h"

namespace Orvi {

class NoOpProgressCallback : public ProgressCallbackInterface {
 public:
  bool onProcessRow(int, int) override { return true; }
};

}  // namespace Orvi
