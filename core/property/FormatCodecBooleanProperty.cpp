/*
 * Holds a flag and the default it started from. The constructor sets both to the same value, and
 * setValue changes only the current one, so the default stays readable afterwards.
 */
#include "core/property/FormatCodecBooleanProperty.h"

namespace Orvi {

FormatCodecBooleanProperty::FormatCodecBooleanProperty(bool value)
    : default_(value), value_(value) {
  dataType_ = BooleanValue;
  level_ = OrdinaryLevel;
}

FormatCodecPropertyInterface* FormatCodecBooleanProperty::clone() const {
  return new FormatCodecBooleanProperty(*this);
}

bool FormatCodecBooleanProperty::getDefaultValue(bool& value) const {
  value = default_;
  return true;
}

bool FormatCodecBooleanProperty::setValue(bool value) {
  value_ = value;
  return true;
}

bool FormatCodecBooleanProperty::getValue(bool& value) const {
  value = value_;
  return true;
}

}  // namespace Orvi
