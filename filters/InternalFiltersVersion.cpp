/*
 * Reports the version of the internal filters, 1.0, from constants.
 */
#include "filters/InternalFiltersVersion.h"

namespace InternalFilters {

int InternalFiltersVersion::majorVersion() const { return 1; }

int InternalFiltersVersion::minorVersion() const { return 0; }

}  // namespace InternalFilters
