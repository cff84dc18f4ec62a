#pragma once

#include <cstdint>

#include "core/property/FormatCodecPropertyInterface.h"

namespace Orvi {

/// A date, or only its year and month, or its year. What is missing is -1 or as it was
/// given.
class FormatCodecDateProperty : public FormatCodecPropertyInterface {
 public:
  enum DateType : std::int32_t { FullDate = 0, YearAndMonth = 1, YearOnly = 2 };

  FormatCodecDateProperty(int const& year, int const& month, int const& day);
  FormatCodecDateProperty(int const& year, int const& month);
  explicit FormatCodecDateProperty(int const& year);

  FormatCodecPropertyInterface* clone() const override;
  int year() const;
  int month() const;
  int day() const;
  DateType dateType() const;
  bool hasDay() const;
  bool hasMonth() const;

 protected:
  DateType dateType_;
  int year_;
  int month_;
  int day_;
};

}  // namespace Orvi
