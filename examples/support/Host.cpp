#include "examples/support/Host.h"

#include <algorithm>
#include <filesystem>
#include <stdexcept>

#include "core/file/FileWriteDescriptor.h"
#include "examples/support/Pixels.h"
#include "examples/support/Properties.h"
#include "host/TvHostImageAppServices.h"

namespace host {

Orvi::ORVISession& session() {
  if (auto* const session = pxorviGetOrviSession()) return *session;
  throw std::runtime_error("No room for temporary files");
}

Orvi::FileSpecifier specifier(std::string const& path) {
  return {Orvi::StringBuffer(static_cast<int>(path.size() + 1),
                             reinterpret_cast<unsigned char const*>(path.c_str()),
                             Orvi::StringBuffer::Utf8),
          Orvi::FileSpecifier::Path};
}

std::string utf8(Orvi::StringBuffer const& text) {
  Orvi::StringBuffer converted;
  Orvi::StringBuffer::convertString(text, converted, Orvi::StringBuffer::Utf8);
  return converted.isZero() ? "" : reinterpret_cast<char const*>(converted.data());
}

bool isFormat(Orvi::ImageFormatCodec const& codec,
              std::initializer_list<char const*> extensions) {
  return std::ranges::any_of(extensions, [&](char const* extension) {
    return codec.isExtensionMatch(extension);
  });
}

Orvi::ImageFormatCodec const& codecFor(std::string const& path) {
  std::string extension = std::filesystem::path(path).extension();
  for (char& letter : extension)
    if (letter >= 'A' && letter <= 'Z') letter += 'a' - 'A';
  std::string known;
  for (int i = 0; i < session().numberOfRegisteredCodecs(); ++i) {
    auto const& codec = *session().getCodecAt(i);
    if ((codec.codecCapability() & Orvi::ImageFormatCodec::CanWrite) == 0) continue;
    if (isFormat(codec, {".psd"})) continue;  // says that it writes, and takes no image
    if (!extension.empty() && codec.isExtensionMatch(extension.c_str())) return codec;
    Orvi::StringBuffer text;
    codec.getExtensionText(0, text);
    known += " ." + utf8(text);
  }
  throw std::runtime_error(path + ": the new name has to end in one of" + known);
}

Orvi::Size sizeFrom(char const* text) {
  Orvi::Size size;
  char rest = 0;
  if (std::sscanf(text, "%dx%d%c", &size.width, &size.height, &rest) != 2 ||
      size.width < 1 || size.height < 1)
    throw std::runtime_error(std::string(text) + ": not a size such as 640x480");
  return size;
}

void write(Rows rows, std::string const& path, Orvi::FileReadDescriptor const* source) {
  auto const& codec = codecFor(path);
  if (source && isMeasured(*source) &&
      !takesNumbers(codec, *rows->dataModel(), rows->size()))
    throw std::runtime_error("The new format can't hold such numbers");
  rows = writable(std::move(rows), codec);
  Orvi::FileWriteDescriptor target(&codec);
  if (!target.setFileSpecifier(specifier(path)))
    throw std::runtime_error(path + ": not a name for a new file");
  target.createImageFrame(*rows->dataModel(), rows->size());
  if (source) copyProperties(*source, target, rows->size(), *rows->dataModel());
  keepTransparency(target, *rows->dataModel());
  if (isFormat(codec, {".dem"}) && !target.requiredPropertiesSet())
    throw std::runtime_error("A DEM file needs the place on the map of another DEM file");
  if (target.writeImageFrame(rows.release()) <= 0)
    throw std::runtime_error(path + ": can't be written");
}

}  // namespace host
