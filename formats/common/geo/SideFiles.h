#pragma once

#include <memory>

#include "core/base/FileSpecifier.h"
#include "core/base/Vector2d.h"
#include "core/codec/FindFileInterface.h"
#include "core/codec/ImageFormatCodec.h"
#include "core/property/FormatCodecCorrelation.h"
#include "formats/common/CodecSupport.h"
#include "formats/common/geo/CorrelationPropertySetIterator.h"
#include "formats/common/geo/PendingSideFiles.h"

/// Geo-referencing in side files. Lists may be null: then there is nothing to do.
namespace CodecSupport {

using SideFiles = std::unique_ptr<CorrelationPropertySetIterator>;

/// The side files of an image to be read; null for what isn't a file. Each frame needs
/// its own copy, because it reads them against its size.
SideFiles findSideFiles(Orvi::ImageFormatCodec const& codec,
                        Orvi::FileSpecifier const& image,
                        Orvi::FindFileInterface* finder);
/// The same files with what is in them by now.
SideFiles withNewContent(CorrelationPropertySetIterator const& found);
/// Those that a frame to be written can offer; null when the output is no path.
SideFiles newSideFiles(Orvi::ImageFormatCodec const& codec,
                       Orvi::FileSpecifier const& output);

/// Reads all of them for a frame of that size.
void readSideFiles(PropertyList* sideFiles, int rows, int columns);
/// The same, after setting the resolution that the image itself has.
void readSideFiles(PropertyList* sideFiles, int rows, int columns,
                   Orvi::Vector2d const& resolution,
                   Orvi::FormatCodecCorrelation::Units units);

/// Appends all correlations of `from`, for what a frame to be written can take.
void appendCorrelations(PropertyList* from, PropertyList& to);
/// Has all side files of the list place the image where `place` says.
void moveSideFiles(PropertyList* list, Orvi::FormatCodecCorrelation const& place);
/// A copy of the first valid correlation, or null.
Property firstValidCorrelation(PropertyList* list);

/// Writes the valid side files among `properties`. Throws when one can't be written.
PendingSideFiles writeSideFiles(PropertyList* properties, int rows, int columns,
                                int bitsPerPixel);

}  // namespace CodecSupport
