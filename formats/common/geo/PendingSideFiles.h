#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <string>

#include "core/base/FileSpecifier.h"
#include "formats/common/io/ReplacementFile.h"

namespace CodecSupport {

/// Side files that are written, but under other names: they go with this object, and
/// those that were there stay as they were. A writer calls `takePlace` when its image is
/// complete.
class [[nodiscard]] PendingSideFiles {
 public:
  /// Takes the place of an earlier one of that name; a new one gets the rights of
  /// `image`. Throws a FileIOException: "File Create Error" when there is no place to
  /// write, else `message`.
  void write(Orvi::FileSpecifier const& file, Orvi::FileSpecifier const& image,
             std::span<std::uint8_t const> bytes, char const* message);
  /// Gives them their names.
  void takePlace();

 private:
  std::map<std::string, ReplacementFile> files_;  // by path
};

}  // namespace CodecSupport
