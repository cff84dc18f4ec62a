/*
 * Declares an integer property whose limits and default are fixed at construction, while its value
 * can change later.
 */
#pragma once

#include "core/property/FormatCodecPropertyInterface.h"

namespace Orvi {

class FormatCodecIntProperty : public FormatCodecPropertyInterface {
 public:
  FormatCodecIntProperty(int minimum, int maximum, int defaultValue);

  FormatCodecPropertyInterface* clone() const override;
  // Gives the default even after setValue() has changed the value.
  virtual bool getDefaultValue(int& value);
  virtual int getValue() const;
  /// Refuses a value outside the limits.
  virtual bool setValue(int value);
  virtual bool getPropertyLimits(int& minimum, int& maximum) const;

 protected:
  // Starts out equal to default_.
  int value_;
  int default_;
  int maximum_;
  int minimum_;
};

}  // namespace Orvi
