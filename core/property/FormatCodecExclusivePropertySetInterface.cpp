/*
 * Adds a selection to the inclusive set: the members stay in the base class, and this one holds a
 * default index and a selected index beside them. Neither index is compared with the member count.
 */
#include "core/property/FormatCodecExclusivePropertySetInterface.h"

namespace Orvi {

FormatCodecExclusivePropertySetInterface::FormatCodecExclusivePropertySetInterface()
    : FormatCodecExclusivePropertySetInterface(0) {}

FormatCodecExclusivePropertySetInterface::FormatCodecExclusivePropertySetInterface(
    int capacity)
    : FormatCodecInclusivePropertySetInterface(capacity) {
  // The base constructor has just stored InclusiveSet, so this must run after it, in the body;
  // otherwise getDataType() would report an inclusive set.
  dataType_ = ExclusiveSet;
}

FormatCodecExclusivePropertySetInterface::FormatCodecExclusivePropertySetInterface(
    FormatCodecExclusivePropertySetInterface const& other) = default;

FormatCodecExclusivePropertySetInterface::~FormatCodecExclusivePropertySetInterface() =
    default;

int FormatCodecExclusivePropertySetInterface::getDefaultPropertyIndex() const {
  return defaultIndex_;
}

int FormatCodecExclusivePropertySetInterface::getSelectedIndex() const {
  return selectedIndex_;
}

void FormatCodecExclusivePropertySetInterface::setSelectedIndex(int index) {
  selectedIndex_ = index;
}

}  // namespace Orvi
