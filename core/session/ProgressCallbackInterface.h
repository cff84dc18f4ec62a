#pragma once

namespace Orvi {

class ProgressCallbackInterface {
 public:
  virtual ~ProgressCallbackInterface() = default;
  /// Answers whether to go on.
  virtual bool onProcessRow(int rowsDone, int rowsInAll) = 0;
};

}  // namespace Orvi
