/*
 * Holds a sample format next to the default it was created with. Only the current value can be
 * changed later, and the getters with a reference always answer true.
 */
#include "core/property/FormatCodecSampleFormatProperty.h"

namespace Orvi {

// With a single argument, default and current value start out equal.
FormatCodecSampleFormatProperty::FormatCodecSampleFormatProperty(SampleFormat value)
    : FormatCodecSampleFormatProperty(value, value) {}

FormatCodecSampleFormatProperty::FormatCodecSampleFormatProperty(
    SampleFormat defaultValue, SampleFormat value)
    : default_(defaultValue), value_(value) {
  identifier_ = FormatCodecPropertyInterface::SampleFormatProperty;
  dataType_ = StructuredValue;
  level_ = OrdinaryLevel;
}

FormatCodecPropertyInterface* FormatCodecSampleFormatProperty::clone() const {
  return new FormatCodecSampleFormatProperty(*this);
}

bool FormatCodecSampleFormatProperty::getDefaultValue(SampleFormat& value) const {
  // Stays what the constructor got, whatever setValue() stores later.
  value = default_;
  return true;
}

bool FormatCodecSampleFormatProperty::setValue(SampleFormat value) {
  value_ = value;
  return true;
}

bool FormatCodecSampleFormatProperty::getValue(SampleFormat& value) const {
  // Gives the same value as the overload without a parameter, in the form of the other bool
  // getters.
  value = value_;
  return true;
}

FormatCodecSampleFormatProperty::SampleFormat FormatCodecSampleFormatProperty::getValue()
    const {
  return value_;
}

}  // namespace Orvi
