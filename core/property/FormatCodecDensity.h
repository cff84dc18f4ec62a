#pragma once

#include <cstdint>

#include "core/property/FormatCodecPropertyInterface.h"

namespace Orvi {

/// Pixels per length.
class FormatCodecDensity : public FormatCodecPropertyInterface {
 public:
  enum Units : std::int32_t {
    /// Only the ratio of the two values means something.
    AspectRatio = 0,
    PerCentimetre = 1,
    PerInch = 2,
  };

  /// Current values and units start as the defaults; codecs set their own.
  FormatCodecDensity(double const& defaultX, double const& defaultY, Units defaultUnits);

  virtual bool getDefaultValue(double& x, double& y) const;
  virtual bool setValues(double x, double y);
  virtual bool getValues(double& x, double& y) const;
  virtual bool getDefaultUnits(Units& units) const;
  virtual bool getUnits(Units& units) const;
  virtual bool setUnits(Units units);
  /// A number of the codec's own.
  virtual int getCapabilty() const = 0;

 protected:
  double defaultX_;
  double defaultY_;
  double x_;
  double y_;
  Units defaultUnits_;
  Units units_;
};

}  // namespace Orvi
