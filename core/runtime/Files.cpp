#include "core/runtime/Files.h"

#include <fcntl.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <string>

namespace Orvi {

namespace {

bool mayRead(char const* path) {
  // As files are opened: some services take on the rights of their users.
  if (::faccessat(AT_FDCWD, path, R_OK, AT_EACCESS) == 0) return true;
  // Sandboxes that are older than this system call forbid it. The other one asks for the
  // user who started the process.
  return errno == EPERM && ::access(path, R_OK) == 0;
}

}  // namespace

FileIdentity identityOf(FileSpecifier const& file) {
  std::string const path = file.path();
  struct stat status;
  if (path.empty() || ::stat(path.c_str(), &status) != 0) return {};
#ifdef __APPLE__
  timespec const written = status.st_mtimespec;
#else
  timespec const written = status.st_mtim;
#endif
  return {static_cast<std::uint64_t>(status.st_dev),
          static_cast<std::uint64_t>(status.st_ino),
          std::int64_t{written.tv_sec} * 1'000'000'000 + written.tv_nsec};
}

bool isReadableFile(FileSpecifier const& file) {
  std::string const path = file.path();
  struct stat status;
  return !path.empty() && mayRead(path.c_str()) && ::stat(path.c_str(), &status) == 0 &&
         S_ISREG(status.st_mode);
}

bool mayKeepFilesOpen() {
  // The next file gets the lowest number that is free.
  int const next = ::open("/dev/null", O_RDONLY | O_CLOEXEC);
  if (next < 0) return false;
  ::close(next);
  rlimit most;
  if (::getrlimit(RLIMIT_NOFILE, &most) != 0) return true;
  // Each thread that opens or saves an image has several open for a moment.
  return next + std::clamp<rlim_t>(most.rlim_cur / 2, 32, 256) < most.rlim_cur;
}

}  // namespace Orvi
