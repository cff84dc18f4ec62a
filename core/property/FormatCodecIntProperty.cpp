/*
 * Holds an integer with its limits and default, and lets setValue() change it only within those
 * limits.
 */
#include "core/property/FormatCodecIntProperty.h"

namespace Orvi {

// The default is also the starting value. It isn't compared with the limits, so callers must pass
// one that lies within them.
FormatCodecIntProperty::FormatCodecIntProperty(int minimum, int maximum, int defaultValue)
    : value_(defaultValue), default_(defaultValue), maximum_(maximum), minimum_(minimum) {
  dataType_ = IntValue;
  level_ = OrdinaryLevel;
}

FormatCodecPropertyInterface* FormatCodecIntProperty::clone() const {
  return new FormatCodecIntProperty(*this);
}

bool FormatCodecIntProperty::getDefaultValue(int& value) {
  value = default_;
  return true;
}

int FormatCodecIntProperty::getValue() const { return value_; }

bool FormatCodecIntProperty::setValue(int value) {
  // Both limits are allowed values: with 0 to 10, 10 is taken, while 11 is refused and the former
  // value stays.
  if (value < minimum_ || value > maximum_) return false;
  value_ = value;
  return true;
}

bool FormatCodecIntProperty::getPropertyLimits(int& minimum, int& maximum) const {
  minimum = minimum_;
  maximum = maximum_;
  return true;
}

}  // namespace Orvi
