#include "examples/support/Host.h"

#include <filesystem>
#include <stdexcept>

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

Orvi::ImageFormatCodec const& codecFor(std::string const& path) {
  std::string extension = std::filesystem::path(path).extension();
  for (char& letter : extension)
    if (letter >= 'A' && letter <= 'Z') letter += 'a' - 'A';
  for (int i = 0; i < session().numberOfRegisteredCodecs(); ++i) {
    auto const& codec = *session().getCodecAt(i);
    if (!extension.empty() && codec.isExtensionMatch(extension.c_str()) &&
        (codec.codecCapability() & Orvi::ImageFormatCodec::CanWrite) != 0)
      return codec;
  }
  throw std::runtime_error(path + ": no format that can be written has this extension");
}

Orvi::Size sizeFrom(char const* text) {
  Orvi::Size size;
  char rest = 0;
  if (std::sscanf(text, "%dx%d%c", &size.width, &size.height, &rest) != 2 ||
      size.width < 1 || size.height < 1)
    throw std::runtime_error(std::string(text) + ": not a size such as 640x480");
  return size;
}

}  // namespace host
