// Converts an image file: convert IN OUT [WIDTHxHEIGHT]
//
// A host in a nutshell: open a file, read it upright, scale it, write it in the format
// that the new name asks for, with what the old file tells about itself.

#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <memory>
#include <stdexcept>
#include <string>

#include "core/codec/ImageFormatCodec.h"
#include "core/file/FileReadDescriptor.h"
#include "core/pipeline/RowProviderInterface.h"
#include "core/transform/ResampleFilter.h"
#include "examples/support/Host.h"

namespace {

using host::Rows;
using Orvi::ImageFormatCodec;

constexpr int tileMemoryKilobytes = 64 * 1024;

class TerminalProgress : public Orvi::ProgressCallbackInterface {
 public:
  bool onProcessRow(int done, int all) override {
    // An error's message takes the place of the figure.
    std::fprintf(stderr, "%3d %%%s", static_cast<int>(100LL * done / all),
                 done == all ? "\n" : "\r");
    return true;
  }
};

void requireReadable(std::string const& path) {
  if (access(path.c_str(), R_OK) != 0)
    throw std::runtime_error(path + ": " + std::strerror(errno));
  switch (Orvi::FileReadDescriptor::isDecodableFile(host::specifier(path), nullptr)) {
    case ImageFormatCodec::Decodable:
      return;
    case ImageFormatCodec::UnsupportedVariant:
      throw std::runtime_error(path + ": a variant of its format that can't be read");
    case ImageFormatCodec::DamagedFile:
      throw std::runtime_error(path + ": damaged or cut short");
    default:
      throw std::runtime_error(path + ": not an image of a known format");
  }
}

void requireNew(std::string const& path) {
  if (std::filesystem::exists(path)) throw std::runtime_error(path + ": exists already");
  if (!host::codecFor(path).isValidFileName(host::specifier(path)))
    throw std::runtime_error(path + ": no file can be made there");
}

Rows scaled(Rows rows, Orvi::Size size) {
  // What throws has deleted its input; what answers null has not.
  auto* const input = rows.release();
  rows.reset(Orvi::newResampleFilter(input, size, Orvi::Resample::Cubic, false, true,
                                     true, nullptr));
  if (rows) return rows;
  delete input;
  throw std::runtime_error("Such pixels can't be scaled");
}

void convert(std::string const& from, std::string const& to, char const* size) {
  auto& session = host::session();
  session.setTileMemoryLimit(tileMemoryKilobytes);
  TerminalProgress progress;
  if (isatty(STDERR_FILENO)) session.registerProgressCallback(&progress);

  requireReadable(from);
  requireNew(to);
  Orvi::FileReadDescriptor source(host::specifier(from));
  Rows rows(source.scaledRead(1.0, Orvi::Resample::NearestNeighbor));
  if (!rows) throw std::runtime_error(from + ": nothing to read");
  if (size) rows = scaled(std::move(rows), host::sizeFrom(size));
  host::write(std::move(rows), to, &source);
  session.registerProgressCallback(nullptr);
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 3 && count != 4) {
    std::fprintf(stderr, "Usage: convert IN OUT [WIDTHxHEIGHT]\n");
    return EXIT_FAILURE;
  }
  return host::run(
      [&] { convert(arguments[1], arguments[2], count == 4 ? arguments[3] : nullptr); });
}
