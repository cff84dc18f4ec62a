/*
 * Declares a string property with an identifier, level and clone of its own.
 */
#pragma once

#include "core/property/FormatCodecStringProperty.h"

namespace Orvi {

class FormatCodecMultispectralReferenceName : public FormatCodecStringProperty {
 public:
  explicit FormatCodecMultispectralReferenceName(StringBuffer const& name);

  FormatCodecPropertyInterface* clone() const override;
};

}  // namespace Orvi
