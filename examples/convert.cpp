// Converts an image file: convert [--linear] IN OUT [WIDTHxHEIGHT]
//
// A host in a nutshell: open a file, read it upright, scale it, write it in the format
// that the new name asks for, with what the old file tells about itself.
// Float colours go through a curve for the display, unless --linear is given.

#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <stdexcept>
#include <string>

#include "core/codec/ImageFormatCodec.h"
#include "core/file/FileReadDescriptor.h"
#include "core/image/Ink.h"
#include "core/pipeline/Filtered.h"
#include "core/pipeline/RowProviderInterface.h"
#include "core/transform/ResampleFilter.h"
#include "examples/support/Host.h"
#include "examples/support/Pixels.h"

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

/// Pixels are mixed where the result has a meaning and can be written, else picked.
Rows scaled(Rows rows, Orvi::Size size, Orvi::FileReadDescriptor& source,
            ImageFormatCodec const& codec) {
  Rows output;
  // Mixed with others, heights that stand for "no data" would be numbers.
  if (!host::hasVoids(source) && host::takesMixed(codec, *rows->dataModel(), size)) {
    output = Orvi::filtered(rows, [&](Orvi::RowProviderInterface* input) {
      return Orvi::newResampleFilter(input, size, Orvi::Resample::Cubic, false, true,
                                     true, nullptr, Orvi::Ink::None);
    });
  }
  if (!output) {
    // Rows pass but once: a second look finds out whether the lines are dark or light.
    auto const ink = Orvi::inkOf(*host::upright(source));
    output = Orvi::filtered(rows, [&](Orvi::RowProviderInterface* input) {
      return Orvi::newScaleFilter(input, size, ink);
    });
  }
  if (!output)
    throw std::runtime_error(host::pathOf(source) + ": its pixels can't be scaled");
  return output;
}

void convert(std::string const& from, std::string const& to, char const* size,
             bool isLinear) {
  auto& session = host::session();
  session.setTileMemoryLimit(tileMemoryKilobytes);
  TerminalProgress progress;
  if (isatty(STDERR_FILENO)) session.registerProgressCallback(&progress);

  Orvi::FileReadDescriptor source = host::open(from);
  if (host::hasOtherFrames(source))
    host::note(from, "only the first of its " + std::to_string(source.numFrames()) +
                         " frames (pages, bands or alpha) is converted");
  Rows rows = host::upright(source);
  auto const& codec = host::codecFor(to);
  // TIFF files tell what means "no data" in a grid, and its pixels stay numbers.
  bool const staysNumbers = host::hasVoidByte(source) && host::isFormat(codec, {".tif"});
  rows = staysNumbers ? host::opaque(std::move(rows))
                      : host::withTransparency(std::move(rows), source);
  if (size) rows = scaled(std::move(rows), host::sizeFrom(size), source, codec);
  if (isLinear) rows = host::linear(std::move(rows));
  host::write(std::move(rows), to, &source);
  session.registerProgressCallback(nullptr);
}

}  // namespace

int main(int count, char** arguments) {
  bool const isLinear = count > 1 && std::strcmp(arguments[1], "--linear") == 0;
  if (isLinear) --count, ++arguments;
  if (count != 3 && count != 4) {
    std::fprintf(stderr, "Usage: convert [--linear] IN OUT [WIDTHxHEIGHT]\n");
    return EXIT_FAILURE;
  }
  char const* const size = count == 4 ? arguments[3] : nullptr;
  return host::run([&] {
    host::onFile(arguments[1], "its pixels can't be converted",
                 [&] { convert(arguments[1], arguments[2], size, isLinear); });
  });
}
