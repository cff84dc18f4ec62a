/*
 * Holds a number that setValue keeps between two limits, both included. The limits and the default
 * come from the constructor, which doesn't compare them with each other.
 */
#include "core/property/FormatCodecDoubleProperty.h"

namespace Orvi {

FormatCodecDoubleProperty::FormatCodecDoubleProperty(double const& minimum,
                                                     double const& maximum,
                                                     double const& defaultValue)
    : default_(defaultValue), maximum_(maximum), minimum_(minimum), value_(defaultValue) {
  dataType_ = DoubleValue;
  level_ = OrdinaryLevel;
}

FormatCodecPropertyInterface* FormatCodecDoubleProperty::clone() const {
  return new FormatCodecDoubleProperty(*this);
}

bool FormatCodecDoubleProperty::getDefaultValue(double& value) const {
  value = default_;
  return true;
}

bool FormatCodecDoubleProperty::setValue(double const& value) {
  // With limits 0 and 100, 100 is accepted and 100.5 refused, leaving the old value. NaN fails
  // both comparisons, so it is refused too.
  bool const withinLimits = value >= minimum_ && value <= maximum_;
  if (withinLimits) value_ = value;
  return withinLimits;
}

bool FormatCodecDoubleProperty::getValue(double& value) const {
  value = value_;
  return true;
}

bool FormatCodecDoubleProperty::getPropertyLimits(double& minimum,
                                                  double& maximum) const {
  minimum = minimum_;
  maximum = maximum_;
  return true;
}

}  // namespace Orvi
