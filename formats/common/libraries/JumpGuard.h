#pragma once

#include <setjmp.h>

#include <exception>

namespace CodecSupport {

/// The border to a C library whose error callback must not return. No exception crosses
/// the library's frames: callbacks jump back to `run`, which throws.
class JumpGuard {
 public:
  JumpGuard() = default;
  JumpGuard(JumpGuard const&) = delete;
  JumpGuard& operator=(JumpGuard const&) = delete;
  ~JumpGuard();

  /// What `calls` answers. It calls the library and holds nothing that has a destructor,
  /// which a jump would pass over. Runs don't nest. After a failure the library's
  /// structures are only good for being destroyed.
  template <typename Calls>
  auto run(Calls calls) {
    if (sigsetjmp(point_, 0) != 0) throwFailure();
    return calls();
  }

  /// Like `run`, but a failure waits for `throwFailure`, and nothing is called after one.
  template <typename Calls>
  bool attempt(Calls calls) {
    if (hasFailed()) return false;
    if (sigsetjmp(point_, 0) != 0) return false;
    calls();
    return true;
  }
  bool hasFailed() const { return message_[0] != 0; }
  /// What a shielded call threw is thrown once; from then on it is damage.
  [[noreturn]] void throwFailure();
  /// Only that; the library's own errors stay unthrown.
  void throwWhatWasShielded();

  /// For the error callback: `run` throws "Corrupt image file", followed by the library's
  /// text when there is one.
  [[noreturn]] void leave(char const* libraryText = nullptr);

  /// For callbacks that call what may throw, like a client's stream: `run` throws it.
  template <typename Call>
  auto shield(Call call) {
    try {
      return call();
    } catch (...) {
      thrown_ = std::current_exception();
    }
    leave();
  }

 private:
  sigjmp_buf point_;
  std::exception_ptr thrown_;
  char message_[256] = {};
};

}  // namespace CodecSupport
