#include "formats/common/geo/PendingSideFiles.h"

#include <unistd.h>

#include <cerrno>

#include "core/base/ORVIException.h"

namespace CodecSupport {

namespace {

constexpr unsigned int ownerOnly = 0600;
constexpr char const* noPlace = "File Create Error";

[[noreturn]] void failToWrite(char const* message) {
  throw new Orvi::FileIOException(Orvi::AsciiStringBuffer(message),
                                  Orvi::FileIOException::SideFileNotWritten);
}

bool writeAll(int descriptor, std::span<std::uint8_t const> bytes) {
  while (!bytes.empty()) {
    auto const put = ::write(descriptor, bytes.data(), bytes.size());
    if (put < 0 && errno == EINTR) continue;
    if (put <= 0) return false;
    bytes = bytes.subspan(static_cast<std::size_t>(put));
  }
  return true;
}

}  // namespace

void PendingSideFiles::write(Orvi::FileSpecifier const& file,
                             std::span<std::uint8_t const> bytes, char const* message) {
  std::string const path = file.path();
  files_.erase(path);
  ReplacementFile& output = files_[path];
  if (!output.create(path, ownerOnly)) failToWrite(noPlace);
  if (!writeAll(output.descriptor(), bytes) || !output.isStored()) failToWrite(message);
}

void PendingSideFiles::takePlace() {
  for (auto& [path, file] : files_)
    if (!file.takePlace()) failToWrite(noPlace);
  files_.clear();
}

}  // namespace CodecSupport
