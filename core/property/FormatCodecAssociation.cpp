/*
 * Stores what kind of relation a frame has to another frame, and that frame's index. Both setters
 * accept any value and return true.
 */
#include "core/property/FormatCodecAssociation.h"

namespace Orvi {

FormatCodecAssociation::FormatCodecAssociation(AssociationType type, int frameIndex)
    : type_(type), frameIndex_(frameIndex) {
  identifier_ = AssociationProperty;
  dataType_ = StructuredValue;
  level_ = OrdinaryLevel;
}

FormatCodecPropertyInterface* FormatCodecAssociation::clone() const {
  return new FormatCodecAssociation(*this);
}

FormatCodecAssociation::AssociationType FormatCodecAssociation::getType() const {
  return type_;
}

bool FormatCodecAssociation::setType(AssociationType type) {
  type_ = type;
  return true;
}

int FormatCodecAssociation::associatedTo() const { return frameIndex_; }

// The index is stored unchecked, so a negative one is kept as well.
bool FormatCodecAssociation::setAssociatedFrameIndex(int index) {
  frameIndex_ = index;
  return true;
}

}  // namespace Orvi
