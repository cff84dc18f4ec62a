#pragma once

#include <cstdint>
#include <filesystem>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/base/FileSpecifier.h"

namespace testsupport {

/// A specifier of a path, in UTF-8 as most clients have it.
Orvi::FileSpecifier specifier(std::filesystem::path const& path);

void writeFile(std::filesystem::path const& path, std::span<std::uint8_t const> bytes);
void writeFile(std::filesystem::path const& path, std::string_view text);
/// Makes a file so long, with a hole, and lets it end in `last`.
void extendFile(std::filesystem::path const& path, std::int64_t size,
                std::string_view last);
std::vector<std::uint8_t> readFile(std::filesystem::path const& path);

/// A new folder that goes with everything in it.
class TemporaryFolder {
 public:
  TemporaryFolder();
  ~TemporaryFolder();
  TemporaryFolder(TemporaryFolder const&) = delete;
  TemporaryFolder& operator=(TemporaryFolder const&) = delete;

  std::filesystem::path const& path() const { return path_; }
  std::filesystem::path operator/(std::string_view name) const { return path_ / name; }

 private:
  std::filesystem::path path_;
};

}  // namespace testsupport
