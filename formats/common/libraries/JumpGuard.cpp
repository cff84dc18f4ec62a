#include "formats/common/libraries/JumpGuard.h"

#include <cstdio>
#include <utility>

#include "formats/common/CodecSupport.h"

namespace CodecSupport {

JumpGuard::~JumpGuard() {
  quietly([this] { throwWhatWasShielded(); });
}

void JumpGuard::leave(char const* libraryText) {
  // Copied: the text may lie in a frame that the jump ends.
  std::snprintf(message_, sizeof message_, "Corrupt image file%s%s",
                libraryText ? ": " : "", libraryText ? libraryText : "");
  siglongjmp(point_, 1);
}

void JumpGuard::throwFailure() {
  throwWhatWasShielded();
  failCorrupt(message_);
}

void JumpGuard::throwWhatWasShielded() {
  if (thrown_) std::rethrow_exception(std::exchange(thrown_, nullptr));
}

}  // namespace CodecSupport
