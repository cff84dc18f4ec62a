#pragma once

#include "core/property/FormatCodecCorrelation.h"
#include "formats/common/CodecSupport.h"

namespace CodecSupport {

/// Whether a place is in a side file of the name that one of those offered has.
bool isOffered(Orvi::FormatCodecCorrelation const& place, PropertyList* offered);
/// Whether a place is a client's own side file, or one that the client named or took from
/// those offered. What was offered for another image only tells where that one lies.
bool isClientsSideFile(Orvi::FormatCodecCorrelation const& place, PropertyList* offered);

/// Chooses the side files that put a new image where `place` says, and adds them to
/// `kept`. `offered` are those named after the image, null for none. False when there is
/// none for it.
///
/// A client's own side file, or one that it named, is kept as it is. Else a resource file
/// goes into a resource file, and all that doesn't fit there into the world file. So does
/// any place when there is one already. One that places the source, or would, is never
/// changed, not even when it is offered and comes back: a copy that finds the same place
/// in it shares it, and all others are refused. `source` is a place of the source, unless
/// `place` itself is.
bool choosePlace(Orvi::FormatCodecCorrelation const& place, PropertyList* offered,
                 int rows, int columns, int bitsPerPixel, PropertyList& kept,
                 Orvi::FormatCodecCorrelation const* source = nullptr);

}  // namespace CodecSupport
