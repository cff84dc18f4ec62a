#include "core/base/PathParts.h"

#include <algorithm>
#include <cwchar>
#include <cwctype>

#include "core/base/PathText.h"

namespace Orvi {
namespace {

/// What comes before position `at`, or nothing.
std::wstring takeFront(std::wstring& text, std::size_t at) {
  std::wstring const front = text.substr(0, at);
  text.erase(0, at);
  return front;
}

}  // namespace

PathParts pathParts(std::wstring_view path) {
  PathParts parts;
  std::wstring& name = parts.name;
  name = path;
  std::ranges::replace(name, L'\\', L'/');
  // Where nothing is found, npos + 1 is 0.
  parts.folder = takeFront(name, name.rfind(L'/') + 1);
  parts.drive = takeFront(parts.folder, parts.folder.find(L':') + 1);
  if (std::size_t const dot = name.rfind(L'.'); dot != std::wstring::npos) {
    parts.extension = name.substr(dot + 1);
    name.resize(dot);
  }
  return parts;
}

std::wstring withoutExtension(std::wstring_view path) {
  std::size_t const nameStart = path.rfind(L'/') + 1;  // 0 without one
  std::size_t const dot = path.rfind(L'.');
  return std::wstring(
      path.substr(0, dot != path.npos && dot >= nameStart ? dot : path.size()));
}

void splitpath(wchar_t const* path, wchar_t* drive, wchar_t* folder, wchar_t* name,
               wchar_t* extension) {
  PathParts const parts = pathParts(path);
  if (drive) std::wcscpy(drive, parts.drive.c_str());
  if (folder) std::wcscpy(folder, parts.folder.c_str());
  if (name) std::wcscpy(name, parts.name.c_str());
  if (extension) std::wcscpy(extension, parts.extension.c_str());
}

wchar_t smallLetter(wchar_t letter) {
  if (letter >= L'A' && letter <= L'Z') return letter - L'A' + L'a';
  return letter < 0x80 ? letter : static_cast<wchar_t>(std::towlower(letter));
}

wchar_t capitalLetter(wchar_t letter) {
  if (letter >= L'a' && letter <= L'z') return letter - L'a' + L'A';
  return letter < 0x80 ? letter : static_cast<wchar_t>(std::towupper(letter));
}

void strlwr(wchar_t* text) {
  for (; *text; ++text) *text = smallLetter(*text);
}

}  // namespace Orvi
