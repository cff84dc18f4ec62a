/*
 * Writes to a temporary file and renames it over the target. `create` settles the real path and
 * opens the temporary file, the caller writes through `descriptor`, and `takePlace` checks the
 * storage before it renames. Until then the old file stays as it was, and the destructor removes a
 * temporary file that never took its place.
 */
#include "formats/common/io/ReplacementFile.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <memory>

namespace CodecSupport {

ReplacementFile::~ReplacementFile() {
  if (descriptor_ >= 0) ::close(descriptor_);
  if (!temporary_.empty()) ::unlink(temporary_.c_str());
}

bool ReplacementFile::create(std::string const& path, unsigned int permissions) {
  if (path.empty() || descriptor_ >= 0) return false;
  // Resolves links, since a rename onto a link would replace the link itself. It gives null for a
  // file that doesn't exist yet, and then `path` is used as it is.
  std::unique_ptr<char, decltype(&std::free)> const resolved(
      ::realpath(path.c_str(), nullptr), &std::free);
  path_ = resolved ? resolved.get() : path;

  struct stat existing;
  bool const exists = ::stat(path_.c_str(), &existing) == 0;
  if (exists && (!S_ISREG(existing.st_mode) || ::access(path_.c_str(), W_OK) != 0))
    return false;
  // Not mkstemp: a new file gets the permissions that the user gives new files.
  std::string const beside =
      path_.substr(0, path_.rfind('/') + 1) + ".new-" + std::to_string(::getpid()) + '-';
  for (int i = 0; descriptor_ < 0; ++i) {
    // It lies in the target's folder because `rename` can't cross file systems. A path without a
    // slash gives a name in the current folder.
    temporary_ = beside + std::to_string(i);
    descriptor_ =
        ::open(temporary_.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, permissions);
    // A name that is taken leads to the next number; other errors would come again each time.
    if (descriptor_ < 0 && errno != EEXIST && errno != EINTR) {
      temporary_.clear();
      return false;
    }
  }
  // `open` cut the permissions by the process's mask, so those of the old file are set explicitly.
  if (exists) ::fchmod(descriptor_, existing.st_mode & 07777);
  return true;
}

bool ReplacementFile::isStored() const {
  // Some file systems report a full disk only when a descriptor is closed.
  int const copy = ::fcntl(descriptor_, F_DUPFD_CLOEXEC, 0);
  // Closing the copy brings out such an error while `descriptor_` stays open for more writing.
  return copy >= 0 && (::close(copy) == 0 || errno == EINTR);
}

bool ReplacementFile::takePlace() {
  if (!isStored()) return false;
  // The file already has its name, so a later call only checks that the new bytes were stored.
  if (temporary_.empty()) return true;
  if (::rename(temporary_.c_str(), path_.c_str()) != 0) return false;
  temporary_.clear();
  return true;
}

}  // namespace CodecSupport
