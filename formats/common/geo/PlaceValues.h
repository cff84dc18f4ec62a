#pragma once

#include "core/property/FormatCodecCorrelation.h"

namespace CodecSupport {

/// Gives `to` the corner, the pixels and the rotation of `from`. Its units and coordinate
/// system stay.
void copyPlace(Orvi::FormatCodecCorrelation const& from,
               Orvi::FormatCodecCorrelation& to);

/// Makes degrees of seconds of arc: side files name no units, and readers of GeoTIFF
/// expect degrees.
void replaceArcSeconds(Orvi::FormatCodecCorrelation& place);

}  // namespace CodecSupport
