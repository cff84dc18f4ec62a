/*
 * Gives thumbnail properties their shared answers: informational, never required, and with no
 * demand on the data model.
 */
#include "core/property/FormatCodecThumbnailInfo.h"

namespace Orvi {

FormatCodecThumbnailInfo::FormatCodecThumbnailInfo() {
  usage_ = InformationUsage;
  level_ = OrdinaryLevel;
}

bool FormatCodecThumbnailInfo::isRequired() const { return false; }

// Leaves the caller's sizes as they are.
void FormatCodecThumbnailInfo::getThumbnailSizes(Size const&, Size const&,
                                                 Size const&) const {}

bool FormatCodecThumbnailInfo::dataModelMustMatch() const { return false; }

}  // namespace Orvi
