/*
 * Opens image files, finds the codec that suits the name of a new one, and writes rows through it.
 * Library exceptions arrive as pointers; `onFile` catches them around a piece of work and `fail`
 * turns them into a `std::runtime_error` that names the path. Rows from `upright` can still fail
 * when `write` pulls them, so they carry the path of their source along. `write` settles name,
 * codec and pixel format before it creates the target, then sets the properties ahead of the
 * pixels.
 */
#include "examples/support/Host.h"

#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <filesystem>

#include "core/codec/FormatCodecException.h"
#include "core/file/FileWriteDescriptor.h"
#include "core/pipeline/ImageFilter.h"
#include "core/property/FormatCodecAssociation.h"
#include "examples/support/Pixels.h"
#include "examples/support/Properties.h"
#include "host/TvHostImageAppServices.h"

namespace host {

namespace {

using Orvi::ImageFormatCodec;

/// Rows that name their file when it can't be read on: they are pulled while another one
/// is written.
class RowsOfFile : public Orvi::ImageFilter {
 public:
  RowsOfFile(Rows rows, std::string path) : path_(std::move(path)) {
    // The size has to be taken first: after `release()` the pointer in `rows` is null.
    Orvi::Size const size = rows->size();
    Orvi::RowProviderInterface* input = rows.release();
    connectInput(input);
    init(size);
  }

  // Runs inside the `onFile` of `write`, but damage here becomes a `std::runtime_error` at once,
  // which the outer one doesn't catch. So the message names the source and not the file being
  // written.
  void getNextRow(Orvi::DataBuffer& row) override {
    onFile(path_, "damaged or cut short", [&] { input(0)->getNextRow(row); });
  }
  int rowsRemaining() override { return input(0)->rowsRemaining(); }

 private:
  std::string const path_;
};

void requireNew(std::string const& path) {
  // With an error code `exists` returns false instead of throwing when the path can't be examined;
  // the codec then judges the name.
  std::error_code ignored;
  if (std::filesystem::exists(path, ignored))
    throw std::runtime_error(path + ": exists already");
  if (!codecFor(path).isValidFileName(specifier(path)))
    throw std::runtime_error(path + ": no file can be made there");
}

}  // namespace

Orvi::ORVISession& session() {
  if (auto* const session = pxorviGetOrviSession()) return *session;
  throw std::runtime_error("No room for temporary files");
}

Orvi::FileSpecifier specifier(std::string const& path) {
  // The length counts the closing null: "a.png" is passed as 6 bytes.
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

// The first registered codec that can write and matches the extension wins. "A.JPEG" is looked up
// as ".jpg". Without an extension nothing matches, and the loop runs to its end only to collect
// the endings for the message.
Orvi::ImageFormatCodec const& codecFor(std::string const& path) {
  std::string extension = std::filesystem::path(path).extension();
  for (char& letter : extension)
    if (letter >= 'A' && letter <= 'Z') letter += 'a' - 'A';
  if (extension == ".jpeg") extension = ".jpg";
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
  // The `%c` is there to catch leftovers: "640x480" converts 2 fields, "640x480p" 3 and "640" just
  // 1, so only the first passes.
  if (std::sscanf(text, "%dx%d%c", &size.width, &size.height, &rest) != 2 ||
      size.width < 1 || size.height < 1)
    throw std::runtime_error(std::string(text) + ": not a size such as 640x480");
  return size;
}

// The two shortages are tested before the codec's exception, since they say nothing about the file
// itself; `trouble` is dropped for them. `thrown` is freed when the throw at the end leaves the
// function.
void fail(std::string const& path, char const* trouble,
          std::unique_ptr<Orvi::ORVIException> thrown) {
  std::string reason = trouble;
  if (dynamic_cast<Orvi::TemporaryFilePagingSystemException*>(thrown.get()))
    reason = "no room for its temporary files";
  else if (utf8(thrown->getMessage()) == "Allocation failed!")
    reason = "too large for the memory";
  else if (dynamic_cast<Orvi::FormatCodecException*>(thrown.get()))
    reason += " (" + utf8(thrown->getMessage()) + ")";
  throw std::runtime_error(path + ": " + reason);
}

void note(std::string const& path, std::string const& text) {
  std::fprintf(stderr, "%s: %s\n", path.c_str(), text.c_str());
}

Orvi::FileReadDescriptor open(std::string const& path) {
  // Asked before the library is, so that a missing or forbidden file gets the system's own reason.
  if (access(path.c_str(), R_OK) != 0)
    throw std::runtime_error(path + ": " + std::strerror(errno));
  switch (Orvi::FileReadDescriptor::isDecodableFile(specifier(path), nullptr)) {
    case ImageFormatCodec::Decodable:
      break;
    case ImageFormatCodec::UnsupportedVariant:
      throw std::runtime_error(path + ": a variant of its format that can't be read");
    case ImageFormatCodec::DamagedFile:
      throw std::runtime_error(path + ": damaged or cut short");
    default:
      throw std::runtime_error(
          path + ": not an image of a known format, or a variant that can't be read");
  }
  // A file can pass the check above and still fail when it is really opened, hence the second set
  // of reasons.
  return onFile(path, "damaged, or a variant of its format that can't be read",
                [&] { return Orvi::FileReadDescriptor(specifier(path)); });
}

bool hasOtherFrames(Orvi::FileReadDescriptor const& source) {
  // DDS has the levels of one texture, Didorez also the bands that its colours are of.
  auto const model = source.dataModel()->dataModelType();
  bool const hasColours =
      model == Orvi::DataModel::TypeRgb || model == Orvi::DataModel::TypeRgbPalette;
  if (source.numFrames() < 2 || isFormat(*source.formatCodec(), {".dds"}) ||
      (hasColours && isFormat(*source.formatCodec(), {".bil"})))
    return false;
  try {
    using Association = Orvi::FormatCodecAssociation;
    // `source` is const and `setFrame` isn't, so the walk goes over a copy.
    Orvi::FileReadDescriptor frames(source);
    // Frame 0 is the one that the others are compared with. A frame that can't be selected, or has
    // no association, counts as different: with a reduced copy at 1 and a plain page at 2, the
    // answer is true at 2.
    for (int i = 1; i < frames.numFrames(); ++i) {
      auto const association =
          frames.setFrame(i)
              ? propertyOf<Association>(frames, Association::AssociationProperty)
              : nullptr;
      if (!association || association->getType() != Association::ReducedResolution)
        return true;
    }
    return false;
  } catch (Orvi::ORVIException* damage) {  // the first one can be whole
    // Thrown by pointer, so the handler has to free it.
    delete damage;
    return true;
  }
}

Rows upright(Orvi::FileReadDescriptor& source) {
  std::string const path = pathOf(source);
  // Covers only the making of the rows; `RowsOfFile` covers the later pulling.
  return onFile(path, "its pixels can't be read", [&] {
    Rows rows(source.scaledRead(1.0, Orvi::Resample::NearestNeighbor));
    return std::make_unique<RowsOfFile>(std::move(rows), path);
  });
}

void write(Rows rows, std::string const& path, Orvi::FileReadDescriptor const* source) {
  requireNew(path);
  auto const& codec = codecFor(path);
  auto const refuse = [&](char const* reason) {
    throw std::runtime_error(path + ": " + reason);
  };
  // Has to look at the rows as they came: `writable` may convert them to another model, and
  // measurements must not be changed silently.
  if (source && isMeasured(*source) &&
      !takesNumbers(codec, *rows->dataModel(), rows->size()))
    refuse("its format can't hold such numbers");
  // Kept now because the next line replaces the rows and their model.
  bool const wasDeep = hasDeepSamples(*rows->dataModel());
  rows = writable(std::move(rows), codec, source && isLight(*source));
  if (!rows) refuse("its format has no images of such pixels, or of this size");
  if (wasDeep && !hasDeepSamples(*rows->dataModel()))
    note(path, "holds 8 bits a sample, fewer than the source has");

  char const* const trouble =
      isFormat(codec, {".dem"})
          ? "can't be written: its place has no datum with an EPSG code, or the disk is "
            "full"
          : "can't be written: the disk is full, or the image too large for the format";
  // What `refuse` throws in here is no library exception, and passes through `onFile` unchanged.
  onFile(path, trouble, [&] {
    Orvi::FileWriteDescriptor target(&codec);
    if (!target.setFileSpecifier(specifier(path))) refuse("not a name for a new file");
    target.createImageFrame(*rows->dataModel(), rows->size());
    if (source) copyProperties(*source, target, rows->size(), *rows->dataModel());
    // Comes after `copyProperties`, which leaves transparency out: the rows decide about it, not
    // the source.
    keepTransparency(target, *rows->dataModel());
    if (isFormat(codec, {".dem"}) && !target.requiredPropertiesSet())
      refuse("a DEM file needs the place on the map of another DEM file");
    // `release()` hands the rows over, so the model and size are used above, while `rows` still
    // has them.
    if (target.writeImageFrame(rows.release()) <= 0) refuse(trouble);
  });
}

}  // namespace host
