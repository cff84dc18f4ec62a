/*
 * Declares a yes-or-no property whose getters deliver through a reference; their return value
 * reports success and isn't the flag itself.
 */
#pragma once

#include "core/property/FormatCodecPropertyInterface.h"

namespace Orvi {

class FormatCodecBooleanProperty : public FormatCodecPropertyInterface {
 public:
  explicit FormatCodecBooleanProperty(bool value);

  FormatCodecPropertyInterface* clone() const override;
  bool getDefaultValue(bool& value) const;
  bool setValue(bool value);
  bool getValue(bool& value) const;

 protected:
  bool default_;
  bool value_;
};

}  // namespace Orvi
