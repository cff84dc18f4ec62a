/*
 * Declares a floating-point property with limits; callers of setValue have to look at its result
 * to learn whether the value was taken.
 */
#pragma once

#include "core/property/FormatCodecPropertyInterface.h"

namespace Orvi {

class FormatCodecDoubleProperty : public FormatCodecPropertyInterface {
 public:
  // The default also becomes the first value, without being checked against the limits.
  FormatCodecDoubleProperty(double const& minimum, double const& maximum,
                            double const& defaultValue);

  FormatCodecPropertyInterface* clone() const override;
  virtual bool getDefaultValue(double& value) const;
  /// Refuses a value outside the limits, and what isn't a number.
  virtual bool setValue(double const& value);
  virtual bool getValue(double& value) const;
  virtual bool getPropertyLimits(double& minimum, double& maximum) const;

 protected:
  double default_;
  double maximum_;
  double minimum_;
  double value_;
};

}  // namespace Orvi
