/*
 * Forwards the member operations to a PropertyArray, which does the storing. Derived classes
 * choose the initial capacity and may replace the data type set here.
 */
#include "core/property/FormatCodecInclusivePropertySetInterface.h"

namespace Orvi {

FormatCodecInclusivePropertySetInterface::FormatCodecInclusivePropertySetInterface()
    : FormatCodecInclusivePropertySetInterface(0) {}

FormatCodecInclusivePropertySetInterface::FormatCodecInclusivePropertySetInterface(
    int capacity)
    : members_(capacity) {
  // A derived constructor's body runs later, which is how the exclusive set puts its own type in
  // place of this one.
  dataType_ = InclusiveSet;
  level_ = OrdinaryLevel;
}

FormatCodecInclusivePropertySetInterface::FormatCodecInclusivePropertySetInterface(
    FormatCodecInclusivePropertySetInterface const& other) = default;

FormatCodecInclusivePropertySetInterface::~FormatCodecInclusivePropertySetInterface() =
    default;

int FormatCodecInclusivePropertySetInterface::getNumProperties() const {
  return members_.count();
}

FormatCodecPropertyInterface* FormatCodecInclusivePropertySetInterface::getProperty(
    int index) const {
  return members_.at(index);
}

// The set keeps a clone, so the caller still owns `property`, and later changes to that object
// don't reach the member.
void FormatCodecInclusivePropertySetInterface::setProperty(
    int index, FormatCodecPropertyInterface* property) {
  members_.set(index, property);
}

void FormatCodecInclusivePropertySetInterface::appendProperty(
    FormatCodecPropertyInterface* property) {
  members_.append(property);
}

}  // namespace Orvi
