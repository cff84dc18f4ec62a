/*
 * Splits and joins wide paths and compares texts. `splitPath` and `joinPath` work on strings, and
 * `splitpath` and `makepath` wrap them for callers with plain buffers, where a null part counts as
 * empty. The comparisons that ignore case answer only 0 or -1, so they can't serve for sorting.
 */
#include "formats/common/io/OrviFormatsUtility.h"

#include <algorithm>
#include <cstring>

#include "formats/common/text/AsciiText.h"

namespace {

// Copies the terminator too. A null `to` means that the caller doesn't want this part.
void copyOut(std::wstring const& text, wchar_t* to) {
  if (to) std::copy_n(text.c_str(), text.size() + 1, to);
}

std::wstring_view viewOf(wchar_t const* text) { return text ? text : L""; }

// Types other than the two wide ones count as one byte per character, so they pass for the same
// width.
int widthOf(Orvi::StringBuffer::CharacterType type) {
  switch (type) {
    case Orvi::StringBuffer::Utf16:
      return 2;
    case Orvi::StringBuffer::Wide:
      return 4;
    default:
      return 1;
  }
}

}  // namespace

Orvi::PathParts OrviFormatsUtility::splitPath(std::wstring_view path) {
  Orvi::PathParts parts = Orvi::pathParts(path);
  // Folder names may hold a colon too ("12:30"): joined again they would get a "/" behind
  // it.
  if (!parts.folder.starts_with(L'/')) {
    parts.folder.insert(0, parts.drive);
    parts.drive.clear();
  }
  return parts;
}

// Puts in the separators that the parts lack. Folder "maps", name "a" and extension "tif" give
// "./maps/a.tif"; with the drive "C:" it is "C:/maps/a.tif".
std::wstring OrviFormatsUtility::joinPath(Orvi::PathParts const& parts) {
  auto const& [drive, folder, name, extension] = parts;
  std::wstring path = drive;
  if (!folder.empty()) {
    // A folder such as "../maps" already says where it starts and gets nothing in front.
    bool const rooted = folder.front() == L'/' || folder.front() == L'.';
    if (drive.empty() && !rooted) path = L".";
    if (!rooted) path += L'/';
    path += folder;
  }
  if (!name.empty()) {
    if (!path.empty() && path.back() != L'/' && name.front() != L'/') path += L'/';
    path += name;
  }
  if (!extension.empty()) {
    // A dot is added only when neither side has one: "a" and "a." both become "a.tif" with "tif".
    if (extension.front() != L'.' && (path.empty() || path.back() != L'.')) path += L'.';
    path += extension;
  }
  return path;
}

void OrviFormatsUtility::splitpath(wchar_t const* path, wchar_t* drive,
                                   wchar_t* directory, wchar_t* name,
                                   wchar_t* extension) {
  Orvi::PathParts const parts = splitPath(viewOf(path));
  copyOut(parts.drive, drive);
  copyOut(parts.folder, directory);
  copyOut(parts.name, name);
  copyOut(parts.extension, extension);
}

int OrviFormatsUtility::makepath(int sizeInBytes, wchar_t* path, wchar_t const* drive,
                                 wchar_t const* directory, wchar_t const* name,
                                 wchar_t const* extension) {
  std::wstring const joined =
      joinPath({std::wstring(viewOf(drive)), std::wstring(viewOf(directory)),
                std::wstring(viewOf(name)), std::wstring(viewOf(extension))});
  if (sizeInBytes > 0 &&
      (joined.size() + 1) * 4 < static_cast<std::size_t>(sizeInBytes)) {
    copyOut(joined, path);
    return 0;
  }
  // The terminator alone takes four bytes; in a smaller buffer nothing is written.
  if (sizeInBytes >= 4) *path = 0;
  return -1;
}

bool OrviFormatsUtility::isSameString(Orvi::StringBuffer const& a,
                                      Orvi::StringBuffer const& b) {
  // Compares the raw bytes, so case matters here. Empty texts are equal without a look at their
  // data pointers.
  return widthOf(a.type()) == widthOf(b.type()) && a.numDataBytes() == b.numDataBytes() &&
         (a.numDataBytes() == 0 ||
          std::memcmp(a.data(), b.data(), static_cast<std::size_t>(a.numDataBytes())) ==
              0);
}

// Changes the text in place, one character for one, so its length stays. `text` must not be null.
wchar_t* OrviFormatsUtility::strlwr(wchar_t* text) {
  for (wchar_t* c = text; *c; ++c) *c = Orvi::smallLetter(*c);
  return text;
}

wchar_t* OrviFormatsUtility::strupr(wchar_t* text) {
  for (wchar_t* c = text; *c; ++c) *c = Orvi::capitalLetter(*c);
  return text;
}

// The end of a text counts as a difference even when both end together: "ab" and "AB" give 0 for a
// `count` of 2 but -1 for 3. A `count` of 0 gives 0.
int OrviFormatsUtility::strnicmp(wchar_t const* a, wchar_t const* b, int count) {
  for (int i = 0; i < count; ++i)
    if (a[i] == 0 || b[i] == 0 || Orvi::smallLetter(a[i]) != Orvi::smallLetter(b[i]))
      return -1;
  return 0;
}

int OrviFormatsUtility::astrnicmp(char const* a, char const* b, int count) {
  for (int i = 0; i < count; ++i)
    if (a[i] == 0 || b[i] == 0 ||
        !CodecSupport::equalsIgnoringCase({a + i, 1}, {b + i, 1}))
      return -1;
  return 0;
}
