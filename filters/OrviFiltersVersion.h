/*
 * Lets callers query a major and a minor version number.
 */
#pragma once

namespace OrviFilters {

class OrviFiltersVersion {
 public:
  int majorVersion() const;
  int minorVersion() const;
};

}  // namespace OrviFilters
