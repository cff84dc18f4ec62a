#include "core/codec/SideFileFinder.h"

#include <algorithm>

#include "core/base/PathParts.h"
#include "core/runtime/FileIdentity.h"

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
  // Not by the host's locale: a Turkish one has another capital I.
  std::wstring capitals = given, small = given;
  for (wchar_t& letter : capitals)
    if (letter >= L'a' && letter <= L'z') letter += L'A' - L'a';
  for (wchar_t& letter : small)
    if (letter >= L'A' && letter <= L'Z') letter += L'a' - L'A';

  std::wstring const stem =
      std::wstring(pathWithoutExtension) + (given.starts_with(L'.') ? L"" : L".");
  auto const name = [&](std::wstring const& spelling) {
    found.set(StringBuffer::fromWide(stem + spelling), FileSpecifier::Path);
  };
  for (std::wstring const& spelling : {given, capitals, small}) {
    name(spelling);
    if (isReadableFile(found)) return true;
  }
  name(given);  // the name that was wanted stays
  return false;
}

}  // namespace Orvi
