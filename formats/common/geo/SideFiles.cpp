#include "formats/common/geo/SideFiles.h"

#include <array>
#include <filesystem>
#include <string>

#include "core/property/FormatCodecExternalCorrelation.h"
#include "formats/common/geo/FormatCodecResourceCorrelation.h"
#include "formats/common/geo/FormatCodecTabCorrelation.h"
#include "formats/common/geo/FormatCodecWorldCorrelation.h"

namespace CodecSupport {

namespace {

using Correlation = Orvi::FormatCodecCorrelation;
using ExternalCorrelation = Orvi::FormatCodecExternalCorrelation;

/// Calls `use` with every property that is a `Kind`.
template <typename Kind, typename Use>
void forEach(PropertyList* list, Use use) {
  if (!list) return;
  for (list->start(); !list->endOfList(); list->step())
    if (auto* property = dynamic_cast<Kind*>(list->openProperty())) use(*property);
}

void appendCorrelationsIf(PropertyList* from, PropertyList& to, bool onlyValid) {
  forEach<Correlation>(from, [&](Correlation& correlation) {
    if (!onlyValid || correlation.isValid()) to.appendProperty(&correlation);
  });
}

void copyValues(Correlation const& from, Correlation& to) {
  Orvi::Point3d point;
  Orvi::Vector2d vector;
  double rotation;
  Correlation::Units units;
  from.getInsertionPoint(point);
  to.setInsertionPoint(point);
  from.getScale(vector);
  to.setScale(vector);
  from.getRotation(rotation);
  to.setRotation(rotation);
  from.getResolution(vector);
  to.setResolution(vector);
  from.getResolutionUnits(units);
  to.setResolutionUnits(units);
}

/// The first side file of that kind that is offered, with the values of `given`.
template <typename SideFile>
std::unique_ptr<SideFile> filled(PropertyList* offered, Correlation const& given) {
  std::unique_ptr<SideFile> own;
  forEach<SideFile>(offered, [&](SideFile& candidate) {
    if (!own) own = std::make_unique<SideFile>(candidate);
  });
  if (own) copyValues(given, *own);
  return own;
}

std::string pathOf(Orvi::FormatCodecExternalCorrelationInterface const& sideFile) {
  Orvi::FileSpecifier file;
  sideFile.getFileSpecifier(file);
  return file.path();
}

bool isSameFile(ExternalCorrelation const& one,
                Orvi::FormatCodecExternalCorrelationInterface const& other) {
  std::error_code missing;
  return std::filesystem::equivalent(pathOf(one), pathOf(other), missing);
}

/// Whether the image that `given` was read for would lose its place to `own`.
bool takesPlaceOfSource(FormatCodecWorldCorrelation const& own,
                        Correlation const& given) {
  auto const* const source = dynamic_cast<PlacedImage const*>(&given);
  auto const* const sideFile =
      dynamic_cast<Orvi::FormatCodecExternalCorrelationInterface const*>(&given);
  return source && sideFile && source->isBeside(own) &&
         (isSameFile(own, *sideFile) || source->looksFor(pathOf(own)));
}

bool isSamePlace(Correlation const& one, Correlation const& other) {
  auto const numbersOf = [](Correlation const& place) {
    Orvi::Point3d corner;
    Orvi::Vector2d scale, resolution;
    double rotation;
    place.getInsertionPoint(corner);
    place.getScale(scale);
    place.getResolution(resolution);
    place.getRotation(rotation);
    return std::array{corner.x, corner.y, scale.x * resolution.x, scale.y * resolution.y,
                      rotation};
  };
  return numbersOf(one) == numbersOf(other);
}

}  // namespace

SideFiles findSideFiles(Orvi::ImageFormatCodec const& codec,
                        Orvi::FileSpecifier const& image,
                        Orvi::FindFileInterface* finder) {
  if (image.type() == Orvi::FileSpecifier::NoFile) return nullptr;
  return std::make_unique<CorrelationPropertySetIterator>(
      CorrelationPropertySetIterator::Read, codec, image, finder);
}

SideFiles newSideFiles(Orvi::ImageFormatCodec const& codec,
                       Orvi::FileSpecifier const& output) {
  if (output.type() != Orvi::FileSpecifier::Path) return nullptr;
  return std::make_unique<CorrelationPropertySetIterator>(
      CorrelationPropertySetIterator::Write, codec, output, nullptr);
}

SideFiles copyOf(CorrelationPropertySetIterator const* sideFiles) {
  return sideFiles ? std::make_unique<CorrelationPropertySetIterator>(*sideFiles)
                   : nullptr;
}

void readSideFiles(PropertyList* sideFiles, int rows, int columns) {
  forEach<ExternalCorrelation>(sideFiles, [&](ExternalCorrelation& sideFile) {
    sideFile.setImageDimensions(rows, columns);
    sideFile.readCorrelation();
  });
}

void readSideFiles(PropertyList* sideFiles, int rows, int columns,
                   Orvi::Vector2d const& resolution, Correlation::Units units) {
  forEach<ExternalCorrelation>(sideFiles, [&](ExternalCorrelation& sideFile) {
    // Setting values makes a correlation valid, and those whose file is missing must not
    // become so.
    if (!sideFile.isValid()) return;
    sideFile.setImageDimensions(rows, columns);
    sideFile.setResolution(resolution);
    sideFile.setResolutionUnits(units);
    sideFile.readCorrelation();
  });
}

void appendValidCorrelations(PropertyList* from, PropertyList& to) {
  appendCorrelationsIf(from, to, true);
}

void appendCorrelations(PropertyList* from, PropertyList& to) {
  appendCorrelationsIf(from, to, false);
}

Property firstValidCorrelation(PropertyList* list) {
  Property found;
  forEach<Correlation>(list, [&](Correlation& correlation) {
    if (!found && correlation.isValid()) found.reset(correlation.clone());
  });
  return found;
}

Property correlationToWrite(Orvi::FormatCodecPropertyInterface const* property,
                            PropertyList* offered, int rows, int columns) {
  auto const* correlation = dynamic_cast<Correlation const*>(property);
  if (!correlation || !correlation->isValid()) return nullptr;
  auto const* writable = dynamic_cast<WritableCorrelation const*>(property);
  bool const hasOwnFile = dynamic_cast<ExternalCorrelation const*>(property) &&
                          !dynamic_cast<FormatCodecTabCorrelation const*>(property) &&
                          !(writable && !writable->isForWriting());
  if (hasOwnFile) return Property(correlation->clone());

  if (auto const* resource =
          dynamic_cast<FormatCodecResourceCorrelation const*>(property)) {
    auto own = filled<FormatCodecResourceCorrelation>(offered, *resource);
    // "a.bmp" and "a.tif" both have "a.res".
    if (own && !isSameFile(*own, *resource)) {
      own->copyColor(*resource);
      return own;
    }
  }
  auto own = filled<FormatCodecWorldCorrelation>(offered, *correlation);
  if (!own || !takesPlaceOfSource(*own, *correlation)) return own;
  // A copy of the same size finds its place in the file that is there.
  FormatCodecWorldCorrelation shared(*own);
  shared.setImageDimensions(rows, columns);
  shared.readCorrelation();
  if (!shared.isValid() || !isSamePlace(shared, *correlation)) return nullptr;
  return std::make_unique<Correlation>(*correlation);
}

PendingSideFiles writeSideFiles(PropertyList* properties, int rows, int columns,
                                int bitsPerPixel) {
  PendingSideFiles files;
  forEach<ExternalCorrelation>(properties, [&](ExternalCorrelation& sideFile) {
    if (!sideFile.isValid()) return;
    sideFile.setImageDimensions(rows, columns);
    sideFile.setImageBitsPerPixel(bitsPerPixel);
    if (auto* const world = dynamic_cast<FormatCodecWorldCorrelation*>(&sideFile))
      world->writeTo(files);
    else if (auto* const resource =
                 dynamic_cast<FormatCodecResourceCorrelation*>(&sideFile))
      resource->writeTo(files);
    else
      sideFile.writeCorrelation();  // a client's own knows how
  });
  return files;
}

}  // namespace CodecSupport
