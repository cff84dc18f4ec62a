/*
 * Gives a string property a type of its own, which can be cloned through the general property
 * interface.
 */
#pragma once

#include "core/codec/FormatCodecStringProperty.h"

namespace Orvi {

class FormatCodecMultispectralReferenceName : public FormatCodecStringProperty {
 public:
  explicit FormatCodecMultispectralReferenceName(StringBuffer const& name);

  FormatCodecPropertyInterface* clone() const override;
};

}  // namespace Orvi
