/*
 * Declares a property that pairs a current sample format with a fixed default, both held by value.
 */
#pragma once

#include <cstdint>

#include "core/property/FormatCodecPropertyInterface.h"

namespace Orvi {

class FormatCodecSampleFormatProperty : public FormatCodecPropertyInterface {
 public:
  enum SampleFormat : std::int32_t {
    UnsignedInteger = 0,
    SignedInteger = 1,
    FloatingPoint = 2
  };

  explicit FormatCodecSampleFormatProperty(SampleFormat value);
  FormatCodecSampleFormatProperty(SampleFormat defaultValue, SampleFormat value);

  FormatCodecPropertyInterface* clone() const override;
  bool getDefaultValue(SampleFormat& value) const;
  bool setValue(SampleFormat value);
  bool getValue(SampleFormat& value) const;
  SampleFormat getValue() const;

 protected:
  // Written by the constructor only; setValue() changes value_ alone, so a caller can still
  // compare the two or go back.
  SampleFormat default_;
  SampleFormat value_;
};

}  // namespace Orvi
