/*
 * Splits an angle in degrees or in seconds of arc into whole degrees, whole minutes and the
 * seconds left over, and prints it.
 */
#include "formats/common/geo/Sexagesimal.h"

#include <climits>
#include <cmath>

#include "formats/common/CodecSupport.h"

namespace CodecSupport {

namespace {

/// A file can claim any angle: 0 for what no int holds.
int wholePart(double value) {
  // The comparison is false for NaN as well, which so gives 0.
  return std::abs(value) <= INT_MAX ? static_cast<int>(value) : 0;
}

}  // namespace

Sexagesimal::Sexagesimal(double value, bool inSeconds) {
  if (inSeconds)
    setFromSeconds(value);
  else
    setFromDegrees(value);
}

void Sexagesimal::setFromDegrees(double value) {
  degrees = wholePart(value);
  // The absolute value leaves the sign to the degrees: -10.5 gives -10, 30 and 0.
  double const allMinutes = 60 * std::abs(value - degrees);
  minutes = wholePart(allMinutes);
  seconds = (allMinutes - minutes) * 60;
}

void Sexagesimal::setFromSeconds(double value) {
  // 137730.5 gives 38 degrees and leaves 930.5, which is 15 minutes and 30.5 seconds.
  degrees = wholePart(value) / 3600;
  double const rest = std::abs(value - degrees * 3600.0);
  minutes = wholePart(rest) / 60;
  seconds = rest - minutes * 60.0;
}

std::string Sexagesimal::toString() const {
  return std::to_string(degrees) + ' ' + std::to_string(minutes) + "' " +
         formatFixed(seconds, 4) + '"';
}

}  // namespace CodecSupport
