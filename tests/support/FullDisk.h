#pragma once

#include <sys/resource.h>

#include <csignal>

namespace testsupport {

/// While it lives no file of the process grows beyond `room` bytes.
class FullDisk {
 public:
  explicit FullDisk(rlim_t room = 1 << 20) {
    std::signal(SIGXFSZ, SIG_IGN);
    getrlimit(RLIMIT_FSIZE, &before_);
    rlimit const full{room, before_.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
  }
  FullDisk(FullDisk const&) = delete;
  FullDisk& operator=(FullDisk const&) = delete;
  ~FullDisk() { setrlimit(RLIMIT_FSIZE, &before_); }

 private:
  rlimit before_;
};

/// What `call` answers with that much room.
template <typename Call>
auto withRoomFor(rlim_t room, Call call) {
  FullDisk const full(room);
  return call();
}

}  // namespace testsupport
