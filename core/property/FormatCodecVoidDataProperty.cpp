/*
 * Keeps one number of a selectable type in an eight-byte buffer. setDataType() must come first:
 * until then the type is NoType, which no overload matches, so all setters and getters answer
 * false. The public overloads only translate their C++ type into a DataType for the two templates,
 * which compare it and copy the bytes.
 */
#include "core/property/FormatCodecVoidDataProperty.h"

#include <cstring>

namespace Orvi {

FormatCodecVoidDataProperty::FormatCodecVoidDataProperty() {
  identifier_ = VoidDataProperty;
  usage_ = InformationUsage;
  level_ = OrdinaryLevel;
}

FormatCodecPropertyInterface* FormatCodecVoidDataProperty::clone() const {
  return new FormatCodecVoidDataProperty(*this);
}

bool FormatCodecVoidDataProperty::setDataType(DataType type) {
  // The stored bytes are neither cleared nor converted, so set the value again after a change of
  // type. valueType_ is separate from the inherited dataType_.
  valueType_ = type;
  return true;
}

FormatCodecVoidDataProperty::DataType FormatCodecVoidDataProperty::dataType() const {
  return valueType_;
}

template <typename Value>
bool FormatCodecVoidDataProperty::get(DataType type, Value& value) const {
  if (valueType_ != type) return false;
  // Copying bytes lets one buffer serve every type without reading it through a pointer of the
  // wrong type. Before the first store the bytes are zero, which reads as 0.
  std::memcpy(&value, value_, sizeof value);
  return true;
}

template <typename Value>
bool FormatCodecVoidDataProperty::store(DataType type, Value value) {
  if (valueType_ != type) return false;
  std::memcpy(value_, &value, sizeof value);
  return true;
}

bool FormatCodecVoidDataProperty::getValue(short& value) const {
  return get(ShortType, value);
}

bool FormatCodecVoidDataProperty::getValue(int& value) const {
  return get(IntType, value);
}

bool FormatCodecVoidDataProperty::getValue(float& value) const {
  return get(FloatType, value);
}

bool FormatCodecVoidDataProperty::getValue(double& value) const {
  return get(DoubleType, value);
}

bool FormatCodecVoidDataProperty::setValue(short value) {
  return store(ShortType, value);
}

// The argument's type picks the overload: with DoubleType set, setValue(1) lands here and answers
// false, while setValue(1.0) is stored.
bool FormatCodecVoidDataProperty::setValue(int value) { return store(IntType, value); }

bool FormatCodecVoidDataProperty::setValue(float value) {
  return store(FloatType, value);
}

bool FormatCodecVoidDataProperty::setValue(double value) {
  return store(DoubleType, value);
}

}  // namespace Orvi
