/*
 * Holds a text, the default it started from and a byte limit that callers can ask for. The
 * constructor copies one text into both members, and setValue() replaces only the current one.
 */
#include "core/property/FormatCodecStringProperty.h"

namespace Orvi {

FormatCodecStringProperty::FormatCodecStringProperty(StringBuffer const& text,
                                                     int maximumStringBytes)
    : defaultValue_(text), value_(text), maximumStringBytes_(maximumStringBytes) {
  dataType_ = TextValue;
  level_ = OrdinaryLevel;
}

FormatCodecPropertyInterface* FormatCodecStringProperty::clone() const {
  return new FormatCodecStringProperty(*this);
}

bool FormatCodecStringProperty::getDefaultValue(StringBuffer& text) {
  text = defaultValue_;
  return true;
}

bool FormatCodecStringProperty::getValue(StringBuffer& text) const {
  text = value_;
  return true;
}

bool FormatCodecStringProperty::setValue(StringBuffer const& text) {
  value_ = text;
  // The answer is taken after the assignment: with false, the earlier text is already gone.
  return value_.numDataBytes() > 0;
}

int FormatCodecStringProperty::maximumStringBytes() const { return maximumStringBytes_; }

int FormatCodecStringProperty::getStringType() const { return stringType_; }

}  // namespace Orvi
