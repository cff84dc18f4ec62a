/*
 * Finds small files beside an image and reads them whole, up to a limit that the caller sets. A
 * finder names the file, and `contentOf` keeps its bytes behind a shared pointer. `take` hands
 * these out once, and after that it reads the file again.
 */
#include "formats/common/geo/SideFile.h"

#include <utility>

#include "core/codec/SideFileFinder.h"
#include "formats/common/CodecSupport.h"
#include "formats/common/io/FormatStreamIo.h"

namespace SideFile {

std::vector<std::uint8_t> read(Orvi::FileSpecifier const& file, std::int64_t limit) {
  auto stream = CodecSupport::openFile(file);
  // Without it the image would be elsewhere.
  if (!stream && FormatStreamIo::doesFileExist(file))
    stream = std::make_unique<FormatStreamIo>(file);
  std::int64_t const size = stream ? stream->size() : 0;
  // Tested before the buffer is made, so that an oversized file costs no memory.
  if (size < 1 || size > limit) return {};
  std::vector<std::uint8_t> bytes(static_cast<std::size_t>(size));
  if (!stream->readAt(0, bytes)) return {};
  return bytes;
}

Content contentOf(Orvi::FileSpecifier const& file, std::int64_t limit) {
  // The pointer is not null even when nothing was read; `take` then answers with the empty bytes
  // and doesn't try the file again.
  return std::make_shared<std::vector<std::uint8_t> const>(read(file, limit));
}

std::vector<std::uint8_t> take(Content& found, Orvi::FileSpecifier const& file,
                               std::int64_t limit) {
  Content const first = std::exchange(found, nullptr);
  return first ? *first : read(file, limit);
}

bool ask(Orvi::ImageFormatCodec const& codec, Orvi::FileSpecifier const& image,
         std::wstring_view extension, Orvi::FindFileInterface* finder,
         Orvi::FileSpecifier& found) {
  Orvi::SideFileFinder beside;
  return (finder ? *finder : beside)
      .findFile(codec, image, Orvi::StringBuffer::fromWide(extension), found);
}

bool find(Orvi::ImageFormatCodec const& codec, Orvi::FileSpecifier const& image,
          std::wstring_view extension, Orvi::FindFileInterface* finder,
          Orvi::FileSpecifier& found) {
  // A client's finder may name a file that isn't there.
  return ask(codec, image, extension, finder, found) &&
         FormatStreamIo::doesFileExist(found);
}

}  // namespace SideFile
