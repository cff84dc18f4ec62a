/*
 * Holds a channel order and its default as a structured property. setValue replaces only the
 * current order.
 */
#include "core/property/FormatCodecChannelOrderProperty.h"

namespace Orvi {

// With one argument, default and current value agree; the other constructor lets them differ, such
// as a default of RedFirst with BlueFirst in use.
FormatCodecChannelOrderProperty::FormatCodecChannelOrderProperty(ChannelOrder value)
    : FormatCodecChannelOrderProperty(value, value) {}

FormatCodecChannelOrderProperty::FormatCodecChannelOrderProperty(
    ChannelOrder defaultValue, ChannelOrder value)
    : default_(defaultValue), value_(value) {
  identifier_ = FormatCodecPropertyInterface::ChannelOrderProperty;
  dataType_ = StructuredValue;
  level_ = OrdinaryLevel;
}

FormatCodecPropertyInterface* FormatCodecChannelOrderProperty::clone() const {
  return new FormatCodecChannelOrderProperty(*this);
}

bool FormatCodecChannelOrderProperty::getDefaultValue(ChannelOrder& value) const {
  value = default_;
  return true;
}

bool FormatCodecChannelOrderProperty::setValue(ChannelOrder value) {
  value_ = value;
  return true;
}

bool FormatCodecChannelOrderProperty::getValue(ChannelOrder& value) const {
  value = value_;
  return true;
}

// Returns the order itself, where the overload above returns true and writes to its argument.
FormatCodecChannelOrderProperty::ChannelOrder FormatCodecChannelOrderProperty::getValue()
    const {
  return value_;
}

}  // namespace Orvi
