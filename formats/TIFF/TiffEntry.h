#pragma once

#include <cstdint>
#include <vector>

struct tiff;  // libtiff's TIFF

/// An entry of a directory as it is stored, for what libtiff doesn't read.
struct TiffEntry {
  std::uint16_t tag;
  std::uint16_t type;
  std::uint32_t count;
  std::uint32_t offset;       // of its values; up to four bytes stand in its place
  std::uint64_t offsetPlace;  // in the file

  /// Those of the directory that begins there, as far as the file goes.
  static std::vector<TiffEntry> readAll(tiff* file, std::uint64_t directory);
};
