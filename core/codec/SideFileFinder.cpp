/*
 * Finds a companion file by putting another extension on the image's path and trying several
 * spellings of it on disk. The search itself is static and keeps no state; findFile only admits
 * non-empty plain paths to it.
 */
#include "core/codec/SideFileFinder.h"

#include <algorithm>

#include "core/base/PathParts.h"
#include "core/runtime/Files.h"

namespace Orvi {

bool SideFileFinder::findReferencedFile(ImageFormatCodec const&, FileSpecifier const&,
                                        FileSpecifier const&, FileSpecifier&) {
  return false;
}

bool SideFileFinder::findFile(ImageFormatCodec const&, FileSpecifier const& image,
                              StringBuffer const& extension, FileSpecifier& found) {
  std::wstring const path = image.string().toWide();
  return image.type() == FileSpecifier::Path && !path.empty() &&
         exists(withoutExtension(path), extension.toWide(), found);
}

bool SideFileFinder::exists(std::wstring_view pathWithoutExtension,
                            std::wstring_view extension, FileSpecifier& found) {
  std::wstring const given(extension);
  std::wstring capitals = given, small = given;
  std::ranges::transform(capitals, capitals.begin(), capitalLetter);
  std::ranges::transform(small, small.begin(), smallLetter);
  // Some maps have "MAP.BPw" beside them.
  std::wstring old = capitals;
  // Turns ".TFW" into ".TFw". An empty extension has no last letter to change, and back() on it
  // would be undefined.
  if (!old.empty()) old.back() = small.back();

  std::wstring const stem =
      std::wstring(pathWithoutExtension) + (given.starts_with(L'.') ? L"" : L".");
  auto const name = [&](std::wstring const& spelling) {
    found.set(StringBuffer::fromWide(stem + spelling), FileSpecifier::Path);
  };
  // The given spelling goes first, and the first readable file wins, so `found` keeps the spelling
  // that matched. For ".tfw" the order is ".tfw", ".TFW", ".tfw", ".TFw".
  for (std::wstring const& spelling : {given, capitals, small, old}) {
    name(spelling);
    if (isReadableFile(found)) return true;
  }
  name(given);  // the name that was wanted stays
  return false;
}

}  // namespace Orvi
