/*
 * Carries places between side files and the correlations of a frame. For reading, a set is found
 * for an image and read against the size of a frame; after that its first valid correlation can be
 * picked. For writing, a set is made for the output path, and the valid ones among a frame's
 * properties are written. What `writeSideFiles` returns must still be told to take its place. The
 * walks go through `forEach`, which picks properties by their dynamic type.
 */
#include "formats/common/geo/SideFiles.h"

#include "core/property/FormatCodecExternalCorrelation.h"
#include "formats/common/geo/FormatCodecResourceCorrelation.h"
#include "formats/common/geo/FormatCodecWorldCorrelation.h"
#include "formats/common/geo/PlaceValues.h"
#include "formats/common/geo/SideFileOwner.h"

namespace CodecSupport {

namespace {

using Correlation = Orvi::FormatCodecCorrelation;
using ExternalCorrelation = Orvi::FormatCodecExternalCorrelation;

/// Calls `use` with every property that is a `Kind`.
template <typename Kind, typename Use>
void forEach(PropertyList* list, Use use) {
  if (!list) return;
  // The list itself keeps the position, so `use` must not walk the same list.
  for (list->start(); !list->endOfList(); list->step())
    if (auto* property = dynamic_cast<Kind*>(list->openProperty())) use(*property);
}

}  // namespace

SideFiles findSideFiles(Orvi::ImageFormatCodec const& codec,
                        Orvi::FileSpecifier const& image,
                        Orvi::FindFileInterface* finder) {
  if (image.type() == Orvi::FileSpecifier::NoFile) return nullptr;
  return std::make_unique<CorrelationPropertySetIterator>(
      CorrelationPropertySetIterator::Read, codec, image, finder);
}

SideFiles withNewContent(CorrelationPropertySetIterator const& found) {
  auto again = std::make_unique<CorrelationPropertySetIterator>(found);
  // With null the next reading goes to the file; the copy would otherwise hand out what was kept
  // when the image was opened.
  forEach<SideFileOwner>(again.get(), [](SideFileOwner& file) { file.found = nullptr; });
  return again;
}

SideFiles newSideFiles(Orvi::ImageFormatCodec const& codec,
                       Orvi::FileSpecifier const& output) {
  // Stricter than `findSideFiles`, which turns away NoFile alone.
  if (output.type() != Orvi::FileSpecifier::Path) return nullptr;
  return std::make_unique<CorrelationPropertySetIterator>(
      CorrelationPropertySetIterator::Write, codec, output, nullptr);
}

void readSideFiles(PropertyList* sideFiles, int rows, int columns) {
  forEach<ExternalCorrelation>(sideFiles, [&](ExternalCorrelation& sideFile) {
    // The size has to come before the reading: the lower left corner that a world file gives
    // depends on the number of rows.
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
    // Set before the reading, so that it can't overwrite what comes from the file.
    sideFile.setResolution(resolution);
    sideFile.setResolutionUnits(units);
    sideFile.readCorrelation();
  });
}

void appendCorrelations(PropertyList* from, PropertyList& to) {
  forEach<Correlation>(
      from, [&](Correlation& correlation) { to.appendProperty(&correlation); });
}

void moveSideFiles(PropertyList* list, Correlation const& place) {
  forEach<ExternalCorrelation>(
      list, [&](ExternalCorrelation& sideFile) { copyPlace(place, sideFile); });
}

Property firstValidCorrelation(PropertyList* list) {
  Property found;
  forEach<Correlation>(list, [&](Correlation& correlation) {
    // The walk goes on after a hit, so the test of `found` is what keeps the first one.
    if (!found && correlation.isValid()) found.reset(correlation.clone());
  });
  return found;
}

PendingSideFiles writeSideFiles(PropertyList* properties, int rows, int columns,
                                int bitsPerPixel) {
  // When a later file fails, the exception destroys this object and the pending files with it, and
  // those already there stay as they were.
  PendingSideFiles files;
  forEach<ExternalCorrelation>(properties, [&](ExternalCorrelation& sideFile) {
    if (!sideFile.isValid()) return;
    sideFile.setImageDimensions(rows, columns);
    sideFile.setImageBitsPerPixel(bitsPerPixel);
    // These two kinds wait in `files` for `takePlace`; a client's own correlation writes at once.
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
