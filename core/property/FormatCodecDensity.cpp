/*
 * Holds a horizontal and a vertical density with their units, each beside its default. The class
 * defines no clone and leaves getCapabilty pure virtual, so it serves only as a base for a codec's
 * own density.
 */
#include "core/property/FormatCodecDensity.h"

namespace Orvi {

FormatCodecDensity::FormatCodecDensity(double const& defaultX, double const& defaultY,
                                       Units defaultUnits)
    : defaultX_(defaultX),
      defaultY_(defaultY),
      x_(defaultX),
      y_(defaultY),
      defaultUnits_(defaultUnits),
      units_(defaultUnits) {
  identifier_ = DensityProperty;
  dataType_ = StructuredValue;
  level_ = OrdinaryLevel;
}

bool FormatCodecDensity::getDefaultValue(double& x, double& y) const {
  x = defaultX_;
  y = defaultY_;
  return true;
}

bool FormatCodecDensity::setValues(double x, double y) {
  x_ = x;
  y_ = y;
  return true;
}

bool FormatCodecDensity::getValues(double& x, double& y) const {
  x = x_;
  y = y_;
  return true;
}

bool FormatCodecDensity::getDefaultUnits(Units& units) const {
  units = defaultUnits_;
  return true;
}

bool FormatCodecDensity::getUnits(Units& units) const {
  units = units_;
  return true;
}

// The numbers aren't converted: 300 per inch becomes 300 per centimetre unless setValues follows.
bool FormatCodecDensity::setUnits(Units units) {
  units_ = units;
  return true;
}

}  // namespace Orvi
