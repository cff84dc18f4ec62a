/*
 * Gives typed access to the correlations in a property set whose storage belongs to the base
 * class.
 */
#include "core/property/FormatCodecCorrelationSet.h"

#include "core/property/FormatCodecCorrelation.h"

namespace Orvi {

FormatCodecCorrelationSet::FormatCodecCorrelationSet() : FormatCodecCorrelationSet(0) {}

FormatCodecCorrelationSet::FormatCodecCorrelationSet(int capacity)
    : FormatCodecInclusivePropertySetInterface(capacity) {
  identifier_ = CorrelationSetProperty;
  usage_ = CorrelationUsage;
}

FormatCodecCorrelation* FormatCodecCorrelationSet::getCorrelation(int index) const {
  // Valid indexes run from 0 to getNumProperties() - 1; with three members, 3 already gives null.
  if (index < 0 || index >= getNumProperties()) return nullptr;
  return dynamic_cast<FormatCodecCorrelation*>(getProperty(index));
}

}  // namespace Orvi
