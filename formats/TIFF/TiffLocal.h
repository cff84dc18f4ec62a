#pragma once

#include "core/base/StringBuffer.h"
#include "core/codec/ImageFormatCodec.h"
#include "core/property/FormatCodecGeoCorrelation.h"
#include "formats/TIFF/TiffProperty.h"

namespace TiffLocal {

/// The GeoTIFF correlation of the file's current directory; the caller owns it.
/// `validWithoutKeys`: also of a directory that has none, to be filled in for writing.
Orvi::FormatCodecGeoCorrelation* createGeoTiffProperty(tiff* file, bool validWithoutKeys);
/// The same: the codec's folder of EPSG tables has no effect.
Orvi::FormatCodecGeoCorrelation* createGeoTiffProperty(
    tiff* file, Orvi::ImageFormatCodec const& codec, bool validWithoutKeys);

/// Equal bytes of the same character type.
bool isSameString(Orvi::StringBuffer const& a, Orvi::StringBuffer const& b);
/// The number of the text that a property is called; 0: it has no name.
unsigned int nameText(TiffFormatCodec::TiffId id);
/// False for properties without a name.
bool isPropertyName(TiffFormatCodec::TiffId id, Orvi::StringBuffer const& name);
/// Leaves `name` alone when there is none.
bool getPropertyName(TiffFormatCodec::TiffId id, Orvi::StringBuffer& name);

}  // namespace TiffLocal
