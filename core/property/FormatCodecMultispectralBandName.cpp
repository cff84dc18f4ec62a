/*
 * Carries a band's index, file and name as one property. The constructor takes all three, and the
 * getters copy them out.
 */
#include "core/property/FormatCodecMultispectralBandName.h"

namespace Orvi {

FormatCodecMultispectralBandName::FormatCodecMultispectralBandName(
    int bandIndex, FileSpecifier const& file, StringBuffer const& bandName)
    : bandIndex_(bandIndex), file_(file), bandName_(bandName) {
  // The identifier and data type tell code that holds only the base interface what kind of
  // property this is.
  identifier_ = MultispectralBandNameProperty;
  dataType_ = StructuredValue;
  level_ = OrdinaryLevel;
}

FormatCodecPropertyInterface* FormatCodecMultispectralBandName::clone() const {
  return new FormatCodecMultispectralBandName(*this);
}

int FormatCodecMultispectralBandName::getBandIndex() const { return bandIndex_; }

// Answers true even if the specifier is empty.
bool FormatCodecMultispectralBandName::getFile(FileSpecifier& file) const {
  file = file_;
  return true;
}

bool FormatCodecMultispectralBandName::getBandName(StringBuffer& name) const {
  name = bandName_;
  return true;
}

}  // namespace Orvi
