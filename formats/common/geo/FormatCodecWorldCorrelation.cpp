/*
 * Ties an image to the map by the six numbers of a world file, and works them out anew from
 * insertion point, resolution, scale and rotation when writing. The constructor tries the
 * extensions that suit the image's own and takes the first file found; reading needs rows and
 * columns and turns the numbers into a placement. Images whose names differ in the extension can
 * share one world file, so writing may first give such a neighbour a copy of the old one. New
 * files stay pending until `takePlace`.
 */
#include "formats/common/geo/FormatCodecWorldCorrelation.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "core/base/ORVIException.h"
#include "core/base/PathParts.h"
#include "core/codec/SideFileFinder.h"
#include "formats/common/CodecSupport.h"
#include "formats/common/geo/WorldFile.h"
#include "formats/common/io/FormatStreamIo.h"
#include "formats/common/io/OrviFormatsUtility.h"

namespace {

constexpr unsigned int nameText = 15121;
constexpr std::int64_t maxFileBytes = 32767;

/// Whether there is "b.TIF" when "b.tif" is written: its "b.TFW" stays its own.
bool hasNamesake(std::wstring const& output, std::wstring const& extension) {
  // `spell` changes a copy in place. For "map.TIF" the upper case is the name itself and doesn't
  // count, so "map.tif" decides; for "map.Tif" both spellings are looked up.
  for (auto* const spell : {&OrviFormatsUtility::strupr, &OrviFormatsUtility::strlwr}) {
    std::wstring other = extension;
    spell(other.data());
    Orvi::FileSpecifier const file(
        Orvi::StringBuffer::fromWide(Orvi::withoutExtension(output) + L'.' + other),
        Orvi::FileSpecifier::Path);
    if (other != extension && FormatStreamIo::doesFileExist(file)) return true;
  }
  return false;
}

/// "map.jpeg" has its place from "map.jgw" until that becomes the world file of
/// "map.jpg": then it gets one of its own.
void keepPlaceOfTwin(CodecSupport::PendingSideFiles& files,
                     Orvi::FileSpecifier const& output,
                     Orvi::FileSpecifier const& worldFile) {
  std::wstring const path = output.string().toWide();
  std::wstring const stem = Orvi::withoutExtension(path);
  std::wstring const extension = OrviFormatsUtility::splitPath(path).extension;
  for (wchar_t const* const longer : {L"tiff", L"jpeg"}) {
    Orvi::FileSpecifier twin, found;
    if (!WorldFile::areTwins(longer, extension) ||
        !Orvi::SideFileFinder::exists(stem, longer, twin))
      continue;
    std::wstring const image = twin.string().toWide();
    auto const names = WorldFile::extensionsFor(
        image, OrviFormatsUtility::splitPath(image).extension, extension);
    // `exists` fills `found`, and the search stops at the first hit, so afterwards `found` is the
    // file the twin uses now. If that isn't the world file about to be written, the twin is left
    // alone.
    auto const own = std::ranges::find_if(names, [&](std::wstring const& name) {
      return Orvi::SideFileFinder::exists(stem, name, found);
    });
    if (own == names.end() || found.path() != worldFile.path()) continue;
    // The old content is read here, before `takePlace` puts the new world file in its place.
    files.write(
        {Orvi::StringBuffer::fromWide(stem + L'.' + names[0]), Orvi::FileSpecifier::Path},
        twin, SideFile::read(found, maxFileBytes), "Unknown Error");
  }
}

}  // namespace

FormatCodecWorldCorrelation::FormatCodecWorldCorrelation(
    Orvi::ImageFormatCodec const& codec, Orvi::FileSpecifier const& image,
    Orvi::FindFileInterface* finder)
    : WritableCorrelation(nameText, image, false) {
  bool const isPath = image.type() == Orvi::FileSpecifier::Path;
  std::wstring const path = image.string().toWide();
  if (isPath && path.empty()) return;
  std::wstring const extension =
      isPath ? OrviFormatsUtility::splitPath(path).extension : std::wstring();

  if (extension.empty()) {
    // A finder's word is taken here: it may know files that only the client can open.
    valid_ = SideFile::ask(codec, image, L".WLD", finder, fileSpecifier_);
    if (valid_) regeneratePathAndNameFromFileSpec();
  } else {
    // The first hit wins, since `valid_` stops further tries. An extension equal to the image's
    // own is passed over, or the image would be taken for its own world file.
    for (std::wstring const& world : WorldFile::extensionsFor(path, extension))
      if (!valid_ && world != extension) {
        valid_ = SideFile::find(codec, image, world, finder, fileSpecifier_);
        isAnyImages_ = valid_ && world == WorldFile::ofAnyImage;
      }
    regeneratePathAndNameFromFileSpec();
  }
  if (valid_) found = SideFile::contentOf(fileSpecifier_, maxFileBytes);
}

FormatCodecWorldCorrelation::FormatCodecWorldCorrelation(
    Orvi::FileSpecifier const& output)
    : WritableCorrelation(nameText, output, true) {
  makeFilename(output.string());
}

FormatCodecWorldCorrelation::FormatCodecWorldCorrelation(
    FormatCodecWorldCorrelation const& other) = default;

FormatCodecWorldCorrelation::~FormatCodecWorldCorrelation() = default;

Orvi::FormatCodecPropertyInterface* FormatCodecWorldCorrelation::clone() const {
  return new FormatCodecWorldCorrelation(*this);
}

void FormatCodecWorldCorrelation::makeFilename(Orvi::StringBuffer const& output) {
  std::wstring const path = output.toWide();
  if (path.empty()) return;
  std::wstring const extension = OrviFormatsUtility::splitPath(path).extension;
  nameAfter(path, WorldFile::extensionsFor(path, extension)[0],
            !hasNamesake(path, extension));
}

void FormatCodecWorldCorrelation::readCorrelation() {
  if (!valid_) return;
  valid_ = false;
  if (rows_ < 1 || columns_ < 1) return;
  auto bytes = SideFile::take(found, fileSpecifier_, maxFileBytes);
  // `parse` gets no length, so the text needs a closing zero.
  bytes.push_back(0);
  auto const world = WorldFile::parse(reinterpret_cast<char const*>(bytes.data()));
  if (!world) return;
  WorldFile::Placement const place = world->placement(rows_, columns_);
  insertionPoint_.x = place.lowerLeft.x;
  insertionPoint_.y = place.lowerLeft.y;
  scale_.set(1.0, 1.0);
  resolution_ = place.resolution;
  rotation_ = place.rotation;
  resolutionUnits_ = NoUnits;
  valid_ = true;
}

void FormatCodecWorldCorrelation::writeCorrelation() {
  CodecSupport::PendingSideFiles files;
  writeTo(files);
  files.takePlace();
}

void FormatCodecWorldCorrelation::writeTo(CodecSupport::PendingSideFiles& files) {
  double const cosine = std::cos(rotation_), sine = std::sin(rotation_);
  double const width = scale_.x * resolution_.x, height = scale_.y * resolution_.y;
  WorldFile world;
  // `a` and `d` are the steps in x and y from one column to the next, `b` and `e` those from one
  // row to the next. Rows go down while the map goes up, hence the minus in `e`.
  world.a = width * cosine;
  world.d = width * sine;
  world.b = height * sine;
  world.e = -height * cosine;
  // Goes from the lower left corner half a column along and `rows_` - 0.5 rows up, to the centre
  // of the upper left pixel. Unrotated, with 100 rows, pixels of 2 by 2 and the corner at (1000,
  // 500), that is (1001, 699).
  world.c = insertionPoint_.x + 0.5 * world.a - world.b * (rows_ - 0.5);
  world.f = insertionPoint_.y + 0.5 * world.d - world.e * (rows_ - 0.5);

  std::string text;
  // World files have their lines in this order, with `d` before `b`; position alone tells a reader
  // which number is which.
  for (double const term : {world.a, world.d, world.b, world.e, world.c, world.f})
    text += CodecSupport::formatFixed(term, 14, 37) + '\n';
  keepPlaceOfTwin(files, image, fileSpecifier_);
  files.write(fileSpecifier_, image,
              {reinterpret_cast<std::uint8_t const*>(text.data()), text.size()},
              "Unknown Error");
}
