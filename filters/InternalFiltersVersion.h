/*
 * Lets callers ask for the version as two separate numbers.
 */
#pragma once

namespace InternalFilters {

class InternalFiltersVersion {
 public:
  int majorVersion() const;
  int minorVersion() const;
};

}  // namespace InternalFilters
