#pragma once

#include <cstdint>

#include "core/base/FileSpecifier.h"

namespace Orvi {

/// Tells whether a name still leads to the same file, and that to the same content.
struct FileIdentity {
  std::uint64_t device = 0;
  std::uint64_t number = 0;    // that of a file that went can be another's by now
  std::int64_t writtenAt = 0;  // in nanoseconds

  bool operator==(FileIdentity const&) const = default;
  /// Maybe with another content: editors write over a file in place.
  bool isSameFile(FileIdentity const& other) const {
    return device == other.device && number == other.number;
  }
};

/// Of the file that has the name just now; all zero when there is none.
FileIdentity identityOf(FileSpecifier const& file);

/// Whether it is a path to a regular file that this process may read.
bool isReadableFile(FileSpecifier const& file);

/// Whether the process may open more files than its host needs for itself.
bool mayKeepFilesOpen();

}  // namespace Orvi
