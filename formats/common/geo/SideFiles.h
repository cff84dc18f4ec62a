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
/// its own copy (`copyOf`), because it reads them against its size.
SideFiles findSideFiles(Orvi::ImageFormatCodec const& codec,
                        Orvi::FileSpecifier const& image,
                        Orvi::FindFileInterface* finder);
/// Those that a frame to be written can offer; null when the output is no path.
SideFiles newSideFiles(Orvi::ImageFormatCodec const& codec,
                       Orvi::FileSpecifier const& output);
SideFiles copyOf(CorrelationPropertySetIterator const* sideFiles);

/// Reads all of them for a frame of that size.
void readSideFiles(PropertyList* sideFiles, int rows, int columns);
/// The same, after setting the resolution that the image itself has.
void readSideFiles(PropertyList* sideFiles, int rows, int columns,
                   Orvi::Vector2d const& resolution,
                   Orvi::FormatCodecCorrelation::Units units);

/// Appends the valid correlations of `from`, for a frame's list of properties.
void appendValidCorrelations(PropertyList* from, PropertyList& to);
/// Appends all correlations of `from`, for what a frame to be written can take.
void appendCorrelations(PropertyList* from, PropertyList& to);
/// A copy of the first valid correlation, or null.
Property firstValidCorrelation(PropertyList* list);

/// The side file that a frame of that size keeps to write when it is given `property`,
/// null when that is no valid correlation or there is no place for it. Files that a
/// reader found belong to the source and must not be written over or hidden: their values
/// go into those that `offered` names after the output, unless they are the same. So do
/// those of a correlation without a file that can be written, or whose resource file is
/// the output's too, into a world file; codecs that store such themselves ask them first.
Property correlationToWrite(Orvi::FormatCodecPropertyInterface const* property,
                            PropertyList* offered, int rows, int columns);
/// Writes the valid side files among `properties`. Throws when one can't be written.
PendingSideFiles writeSideFiles(PropertyList* properties, int rows, int columns,
                                int bitsPerPixel);

}  // namespace CodecSupport
