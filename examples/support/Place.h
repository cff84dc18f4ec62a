#pragma once

#include "core/file/FileWriteDescriptor.h"
#include "core/property/FormatCodecCorrelation.h"

namespace host {

/// Puts the new file, of `size`, where the old one lies on the map, and changes `place`
/// on the way. False when there is nothing to copy. Throws when the new file would lie
/// elsewhere.
bool copyPlace(Orvi::FormatCodecCorrelation& place, Orvi::Size old,
               Orvi::FileWriteDescriptor& target, Orvi::Size size);

}  // namespace host
