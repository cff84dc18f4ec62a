#include "formats/common/JumpGuard.h"

#include <cstdio>
#include <utility>

#include "formats/common/CodecSupport.h"

namespace CodecSupport {

void JumpGuard::leave(char const* libraryText) {
  // Copied: the text may lie in a frame that the jump ends.
  std::snprintf(message_, sizeof message_, "Corrupt image file%s%s",
                libraryText ? ": " : "", libraryText ? libraryText : "");
  siglongjmp(point_, 1);
}

void JumpGuard::throwFailure() {
  if (thrown_) std::rethrow_exception(std::exchange(thrown_, nullptr));
  failCorrupt(message_);
}

}  // namespace CodecSupport
