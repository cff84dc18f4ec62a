#include "formats/common/geo/SideFile.h"

#include <string>

#include "formats/common/CodecSupport.h"
#include "formats/common/io/FormatStreamIo.h"
#include "formats/common/io/OrviFormatsUtility.h"

namespace SideFile {

std::vector<std::uint8_t> read(Orvi::FileSpecifier const& file, std::int64_t limit) {
  auto const stream = CodecSupport::openFile(file);
  std::int64_t const size = stream ? stream->size() : 0;
  if (size < 1 || size > limit) return {};
  std::vector<std::uint8_t> bytes(static_cast<std::size_t>(size));
  if (!stream->readAt(0, bytes)) return {};
  return bytes;
}

bool find(Orvi::ImageFormatCodec const& codec, Orvi::FileSpecifier const& image,
          std::wstring_view extension, Orvi::FindFileInterface* finder,
          Orvi::FileSpecifier& found) {
  if (finder)
    return finder->findFile(codec, image, Orvi::StringBuffer::fromWide(extension),
                            found) &&
           FormatStreamIo::doesFileExist(found);
  if (image.type() != Orvi::FileSpecifier::Path) return false;
  std::wstring const path = image.string().toWide();
  return !path.empty() && exists(withoutExtension(path), std::wstring(extension), found);
}

bool exists(std::wstring const& pathWithoutExtension, std::wstring const& extension,
            Orvi::FileSpecifier& found) {
  auto const name = [&](std::wstring const& variant) {
    found.set(
        Orvi::StringBuffer::fromWide(pathWithoutExtension +
                                     (variant.starts_with(L'.') ? L"" : L".") + variant),
        Orvi::FileSpecifier::Path);
  };
  name(extension);
  if (FormatStreamIo::doesFileExist(found)) return true;
  std::wstring capitals = extension, small = extension;
  OrviFormatsUtility::strupr(capitals.data());
  OrviFormatsUtility::strlwr(small.data());
  for (std::wstring const& variant : {capitals, small}) {
    if (variant == extension) continue;
    name(variant);
    if (FormatStreamIo::doesFileExist(found)) return true;
  }
  name(extension);  // the name that was wanted stays
  return false;
}

std::wstring withoutExtension(std::wstring_view path) {
  std::size_t const nameStart = path.rfind(L'/') + 1;  // 0 without one
  std::size_t const dot = path.rfind(L'.');
  return std::wstring(
      path.substr(0, dot != path.npos && dot >= nameStart ? dot : path.size()));
}

}  // namespace SideFile
