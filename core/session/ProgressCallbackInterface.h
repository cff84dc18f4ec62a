#pragma once

namespace Orvi {

/// There is one for the process, and it is asked while images are opened, too: an answer
/// to stop that was meant for a save leaves an image that is opened at that moment half
/// clear.
class ProgressCallbackInterface {
 public:
  virtual ~ProgressCallbackInterface() = default;
  /// Answers whether to go on.
  virtual bool onProcessRow(int rowsDone, int rowsInAll) = 0;
};

}  // namespace Orvi
