/*
 * Turns a string property into one that names a multispectral reference.
 */
#include "core/property/FormatCodecMultispectralReferenceName.h"

namespace Orvi {

FormatCodecMultispectralReferenceName::FormatCodecMultispectralReferenceName(
    StringBuffer const& name)
    : FormatCodecStringProperty(name, 0) {
  // Set after the base constructor has run, so these values replace whatever it stored.
  identifier_ = MultispectralReferenceNameProperty;
  level_ = MultispectralReferenceLevel;
}

FormatCodecPropertyInterface* FormatCodecMultispectralReferenceName::clone() const {
  return new FormatCodecMultispectralReferenceName(*this);
}

}  // namespace Orvi
