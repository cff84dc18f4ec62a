/*
 * Reports the version of these filters, 2.0, from constants.
 */
#include "filters/OrviFiltersVersion.h"

namespace OrviFilters {

int OrviFiltersVersion::majorVersion() const { return 2; }

int OrviFiltersVersion::minorVersion() const { return 0; }

}  // namespace OrviFilters
