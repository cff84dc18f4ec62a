/*
 * Stores a date with a type telling which of its parts count. The type is settled at construction,
 * and hasDay and hasMonth read it alone, not the numbers.
 */
#include "core/property/FormatCodecDateProperty.h"

namespace Orvi {

FormatCodecDateProperty::FormatCodecDateProperty(int const& year, int const& month,
                                                 int const& day)
    : dateType_(FullDate), year_(year), month_(month), day_(day) {
  dataType_ = DateValue;
  level_ = OrdinaryLevel;
  // 1999, 5, 0 becomes YearAndMonth and 1999, 0, 0 becomes YearOnly; what fits neither case stays
  // FullDate, without a range check.
  if (month < 1 && day < 1)
    dateType_ = YearOnly;
  else if (month >= 1 && day == 0)
    dateType_ = YearAndMonth;
}

FormatCodecDateProperty::FormatCodecDateProperty(int const& year, int const& month)
    : FormatCodecDateProperty(year, month, -1) {
  // The day passed on is -1, which the day == 0 test doesn't match, so the type is set here.
  if (month >= 1) dateType_ = YearAndMonth;
}

FormatCodecDateProperty::FormatCodecDateProperty(int const& year)
    : FormatCodecDateProperty(year, -1, -1) {}

FormatCodecPropertyInterface* FormatCodecDateProperty::clone() const {
  return new FormatCodecDateProperty(*this);
}

int FormatCodecDateProperty::year() const { return year_; }

int FormatCodecDateProperty::month() const { return month_; }

int FormatCodecDateProperty::day() const { return day_; }

FormatCodecDateProperty::DateType FormatCodecDateProperty::dateType() const {
  return dateType_;
}

bool FormatCodecDateProperty::hasDay() const { return dateType_ == FullDate; }

// Relies on YearOnly being the highest DateType.
bool FormatCodecDateProperty::hasMonth() const { return dateType_ < YearOnly; }

}  // namespace Orvi
