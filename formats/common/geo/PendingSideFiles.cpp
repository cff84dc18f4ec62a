/*
 * Writes side files under other names first and gives them their own later. `write` creates a
 * ReplacementFile in a map keyed by path, fills it through its descriptor and checks that it is
 * stored. `takePlace` then walks that map, puts the files in place and empties it.
 */
#include "formats/common/geo/PendingSideFiles.h"

#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>

#include "core/base/ORVIException.h"

namespace CodecSupport {

namespace {

constexpr char const* noPlace = "File Create Error";

[[noreturn]] void failToWrite(char const* message) {
  throw new Orvi::FileIOException(Orvi::AsciiStringBuffer(message),
                                  Orvi::FileIOException::SideFileNotWritten);
}

/// Who can open the image is to find its place too.
unsigned int rightsOf(Orvi::FileSpecifier const& image) {
  struct stat status;
  // Keeps the rights to read and write alone: an image with 0755 gives 0644.
  return ::stat(image.path().c_str(), &status) == 0 ? status.st_mode & 0666 : 0666;
}

bool writeAll(int descriptor, std::span<std::uint8_t const> bytes) {
  while (!bytes.empty()) {
    auto const put = ::write(descriptor, bytes.data(), bytes.size());
    if (put < 0 && errno == EINTR) continue;
    // Zero counts as a failure too, or the loop could spin without progress.
    if (put <= 0) return false;
    bytes = bytes.subspan(static_cast<std::size_t>(put));
  }
  return true;
}

}  // namespace

void PendingSideFiles::write(Orvi::FileSpecifier const& file,
                             Orvi::FileSpecifier const& image,
                             std::span<std::uint8_t const> bytes, char const* message) {
  std::string const path = file.path();
  // A second write to the same path drops the pending file first, so that `create` starts on a
  // fresh one.
  files_.erase(path);
  ReplacementFile& output = files_[path];
  if (!output.create(path, rightsOf(image))) failToWrite(noPlace);
  if (!writeAll(output.descriptor(), bytes) || !output.isStored()) failToWrite(message);
}

void PendingSideFiles::takePlace() {
  for (auto& [path, file] : files_)
    if (!file.takePlace()) failToWrite(noPlace);
  files_.clear();
}

}  // namespace CodecSupport
