#pragma once

#include <string>
#include <string_view>

namespace Orvi {

/// A path taken apart, "\" read as "/"; the extension is without its dot.
struct PathParts {
  explicit PathParts(std::wstring_view path);

  std::wstring drive;
  std::wstring folder;  ///< up to and including the last "/"
  std::wstring name;
  std::wstring extension;
};

}  // namespace Orvi
