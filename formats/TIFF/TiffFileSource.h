#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "formats/common/io/FormatStreamIo.h"

struct tiff;

/// A file as libtiff reads it. What lies close together is read at once, and any
/// directory can be the first: libtiff would go through all before it.
class TiffFileSource {
 public:
  /// `firstDirectory` is an offset in the file, or 0 for the one that the header names.
  TiffFileSource(std::shared_ptr<FormatStreamIo const> file,
                 std::uint64_t firstDirectory);

  /// Opens libtiff on it, for reading only; null when that refuses the file. The source
  /// must outlive the handle.
  tiff* open(char const* name);
  /// As many bytes as there are.
  std::int64_t readAt(std::uint64_t offset, std::span<std::uint8_t> bytes);
  std::uint64_t size() const { return size_; }
  /// Several sources can read one open file, each in its own thread.
  std::shared_ptr<FormatStreamIo const> const& file() const { return file_; }

 private:
  struct Calls;  // what libtiff is given

  void replaceFirstDirectory(std::uint64_t offset, std::span<std::uint8_t> bytes) const;

  std::shared_ptr<FormatStreamIo const> file_;
  std::uint64_t size_;
  std::uint64_t firstDirectory_;
  std::uint64_t position_ = 0;
  std::vector<std::uint8_t> buffer_;
  std::uint64_t bufferStart_ = 0;
};
