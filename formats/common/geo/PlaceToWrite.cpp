#include "formats/common/geo/PlaceToWrite.h"

#include <array>
#include <filesystem>
#include <optional>

#include "core/codec/SideFileFinder.h"
#include "core/property/FormatCodecExternalCorrelation.h"
#include "formats/common/geo/FormatCodecResourceCorrelation.h"
#include "formats/common/geo/FormatCodecWorldCorrelation.h"
#include "formats/common/geo/PlaceValues.h"
#include "formats/common/geo/WorldFile.h"
#include "formats/common/io/FormatStreamIo.h"
#include "formats/common/text/AsciiText.h"

namespace CodecSupport {

namespace {

using Correlation = Orvi::FormatCodecCorrelation;
using NamedFile = Orvi::FormatCodecExternalCorrelationInterface;
using std::filesystem::path;

path pathOf(NamedFile const& sideFile) {
  Orvi::FileSpecifier file;
  sideFile.getFileSpecifier(file);
  return file.path();
}

bool isSameFile(path const& one, path const& other) {
  std::error_code missing;
  return std::filesystem::equivalent(one, other, missing);
}

/// Whether who looks for `wanted` would find `file`: readers try small letters and
/// capitals.
bool answersTo(path const& file, path const& wanted) {
  return file.stem() == wanted.stem() &&
         equalsIgnoringCase(file.extension().native(), wanted.extension().native()) &&
         isSameFile("." / file.parent_path(), "." / wanted.parent_path());
}

/// Whether readers take the place of an image from `file`, if that is there, or from
/// another world file. None when they find neither. `neighbour` is the extension of an
/// image that is about to lie beside it.
std::optional<bool> isWorldFileOf(SideFileOwner const& owner, path const& file,
                                  std::wstring const& neighbour = {}) {
  std::wstring const image = owner.image.string().toWide();
  for (std::wstring const& extension :
       WorldFile::extensionsFor(image, owner.extension, neighbour)) {
    Orvi::FileSpecifier wanted;
    if (Orvi::SideFileFinder::exists(Orvi::withoutExtension(image), extension, wanted))
      return isSameFile(wanted.path(), file);
    if (answersTo(file, wanted.path())) return true;
  }
  return std::nullopt;
}

/// Whether `world` places the image that `place` was found for, and that is another one.
/// One that is gone needs no place: most formats are saved so.
bool placesSource(FormatCodecWorldCorrelation const& world, Correlation const& place) {
  auto const* const source = dynamic_cast<SideFileOwner const*>(&place);
  auto const* const sideFile = dynamic_cast<NamedFile const*>(&place);
  return source && sideFile && FormatStreamIo::doesFileExist(source->image) &&
         !isSameFile(source->image.path(), world.image.path()) &&
         // Such a source gets a world file of its own.
         !WorldFile::areTwins(source->extension, world.extension) &&
         (isSameFile(pathOf(world), pathOf(*sideFile)) ||
          isWorldFileOf(*source, pathOf(world), world.extension).value_or(false));
}

/// Corner, size of the pixels, and rotation.
std::array<double, 5> numbersOf(Correlation const& place) {
  Orvi::Point3d corner;
  Orvi::Vector2d scale, resolution;
  double rotation;
  place.getInsertionPoint(corner);
  place.getScale(scale);
  place.getResolution(resolution);
  place.getRotation(rotation);
  return {corner.x, corner.y, scale.x * resolution.x, scale.y * resolution.y, rotation};
}

/// The first side file of that kind that is offered, with the values of `place`.
template <typename Kind>
std::unique_ptr<Kind> filled(PropertyList* offered, Correlation const& place) {
  if (!offered) return nullptr;
  for (offered->start(); !offered->endOfList(); offered->step()) {
    auto const* const empty = dynamic_cast<Kind const*>(offered->openProperty());
    if (!empty) continue;
    auto own = std::make_unique<Kind>(*empty);
    copyPlace(place, *own);
    return own;
  }
  return nullptr;
}

/// Resource files hold no rotation; their pixels are square for one bit, and have no size
/// of their own for more.
bool fitsResourceFile(Correlation const& place, int bitsPerPixel) {
  auto const [x, y, width, height, rotation] = numbersOf(place);
  return bitsPerPixel == 1 && width == height && rotation == 0;
}

/// Whether there is a world file that readers take before the one that a place names.
bool hidesPlace(FormatCodecWorldCorrelation const& world, Correlation const& place) {
  auto const* const named = dynamic_cast<NamedFile const*>(&place);
  return !isWorldFileOf(world, named ? pathOf(*named) : path()).value_or(true);
}

}  // namespace

bool isOffered(Correlation const& place, PropertyList* offered) {
  auto const* const named = dynamic_cast<NamedFile const*>(&place);
  if (!named || !offered) return false;
  for (offered->start(); !offered->endOfList(); offered->step())
    if (auto const* const own = dynamic_cast<NamedFile const*>(offered->openProperty());
        own && pathOf(*own) == pathOf(*named))
      return true;
  return false;
}

bool isClientsSideFile(Correlation const& place, PropertyList* offered) {
  auto const* const named = dynamic_cast<NamedFile const*>(&place);
  auto const* const owner = dynamic_cast<SideFileOwner const*>(&place);
  if (!named || !owner) return named != nullptr;
  // A client that saves many images moves the place of the first one on.
  bool const isOfAnother =
      offered && !isOffered(place, offered) &&
      pathOf(*named).replace_extension() == path(owner->image.path()).replace_extension();
  return owner->isOutput && !isOfAnother;
}

bool choosePlace(Correlation const& place, PropertyList* offered, int rows, int columns,
                 int bitsPerPixel, PropertyList& kept, Correlation const* source) {
  auto const world = filled<FormatCodecWorldCorrelation>(offered, place);
  bool const isSources = world && placesSource(*world, source ? *source : place);
  bool needsWorldFile = true;
  if (isClientsSideFile(place, offered) && !(isSources && isOffered(place, offered))) {
    kept.appendProperty(&place);
    needsWorldFile = false;
  } else if (!world) {
    return false;
  } else if (isSources) {
    world->setImageDimensions(rows, columns);
    world->readCorrelation();
    return world->isValid() && numbersOf(*world) == numbersOf(place);
  } else if (auto const* const given =
                 dynamic_cast<FormatCodecResourceCorrelation const*>(&place)) {
    auto const own = filled<FormatCodecResourceCorrelation>(offered, place);
    // "a.bmp" and "a.tif" both have "a.res".
    if (own && !isSameFile(pathOf(*own), pathOf(*given))) {
      own->copyColor(*given);
      kept.appendProperty(own.get());
      needsWorldFile = !fitsResourceFile(place, bitsPerPixel);
    }
  }
  // Readers take one that is there already first.
  if (needsWorldFile || (world && hidesPlace(*world, place)))
    kept.appendProperty(world.get());
  return true;
}

}  // namespace CodecSupport
