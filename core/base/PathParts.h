#pragma once

#include <string>
#include <string_view>

namespace Orvi {

/// A path taken apart.
struct PathParts {
  std::wstring drive;
  std::wstring folder;  ///< up to and including the last "/"
  std::wstring name;
  std::wstring extension;  ///< without its dot
};

/// Reads "\" as "/".
PathParts pathParts(std::wstring_view path);

/// The path up to the dot of its extension, which is left out.
std::wstring withoutExtension(std::wstring_view path);

/// Another case of a letter. Latin letters are the same everywhere: a Turkish host has
/// other letters i.
wchar_t smallLetter(wchar_t letter);
wchar_t capitalLetter(wchar_t letter);

}  // namespace Orvi
