/*
 * Stores a position as two signed arc second values and converts to and from decimal degrees or
 * degrees, minutes and seconds at the edges. Every setter checks both coordinates before it stores
 * either, then marks the value as set; the getters depend on that mark. The two convert methods do
 * the sexagesimal arithmetic for one coordinate at a time.
 */
#include "core/property/FormatCodecLatLonProperty.h"

#include <cmath>

namespace Orvi {

namespace {

constexpr double secondsPerDegree = 3600;
constexpr double fullCircle = 360;

// Both ends are excluded, and NaN fails the comparisons, so the setters refuse it too.
bool isWithin(double value, double limit) { return value > -limit && value < limit; }

}  // namespace

FormatCodecLatLonProperty::FormatCodecLatLonProperty() {
  identifier_ = LatLonProperty;
  dataType_ = StructuredValue;
  level_ = OrdinaryLevel;
}

FormatCodecPropertyInterface* FormatCodecLatLonProperty::clone() const {
  return new FormatCodecLatLonProperty(*this);
}

bool FormatCodecLatLonProperty::getDegreesMinutesSeconds(int& latitudeDegrees,
                                                         unsigned int& latitudeMinutes,
                                                         double& latitudeSeconds,
                                                         int& longitudeDegrees,
                                                         unsigned int& longitudeMinutes,
                                                         double& longitudeSeconds) const {
  if (!valueSet_) return false;
  convertStoDMS(latitude_, latitudeDegrees, latitudeMinutes, latitudeSeconds);
  convertStoDMS(longitude_, longitudeDegrees, longitudeMinutes, longitudeSeconds);
  return true;
}

bool FormatCodecLatLonProperty::getDecimalDegrees(double& latitude,
                                                  double& longitude) const {
  if (!valueSet_) return false;
  latitude = latitude_ / secondsPerDegree;
  longitude = longitude_ / secondsPerDegree;
  return true;
}

bool FormatCodecLatLonProperty::getArcSeconds(double& latitude, double& longitude) const {
  if (!valueSet_) return false;
  latitude = latitude_;
  longitude = longitude_;
  return true;
}

bool FormatCodecLatLonProperty::setDegreesMinutesSeconds(
    int latitudeDegrees, unsigned int latitudeMinutes, double latitudeSeconds,
    int longitudeDegrees, unsigned int longitudeMinutes, double longitudeSeconds) {
  // Converted into locals first, so that a bad longitude can't leave a new latitude beside the old
  // longitude.
  double latitude = 0;
  double longitude = 0;
  if (!convertDMStoS(latitudeDegrees, latitudeMinutes, latitudeSeconds, latitude) ||
      !convertDMStoS(longitudeDegrees, longitudeMinutes, longitudeSeconds, longitude))
    return false;
  latitude_ = latitude;
  longitude_ = longitude;
  valueSet_ = true;
  return true;
}

bool FormatCodecLatLonProperty::setDecimalDegrees(double latitude, double longitude) {
  // The limit is a full circle for latitude as well; nothing here holds it to 90 degrees.
  if (!isWithin(latitude, fullCircle) || !isWithin(longitude, fullCircle)) return false;
  latitude_ = latitude * secondsPerDegree;
  longitude_ = longitude * secondsPerDegree;
  valueSet_ = true;
  return true;
}

bool FormatCodecLatLonProperty::setArcSeconds(double latitude, double longitude) {
  // The same limit as for decimal degrees, in the stored unit: 360 * 3600 = 1296000 arc seconds,
  // itself refused.
  double const limit = fullCircle * secondsPerDegree;
  if (!isWithin(latitude, limit) || !isWithin(longitude, limit)) return false;
  latitude_ = latitude;
  longitude_ = longitude;
  valueSet_ = true;
  return true;
}

// Splits by truncating toward zero, so degrees and minutes share the sign of the input until the
// end. For -45015: degrees are -12, the remaining -1815 gives -30 minutes, and 15 seconds are
// left. The result is -12, 30, 15, with the sign on the degrees alone.
void FormatCodecLatLonProperty::convertStoDMS(double const& arcSeconds, int& degrees,
                                              unsigned int& minutes,
                                              double& seconds) const {
  degrees = static_cast<int>(arcSeconds / secondsPerDegree);
  int const signedMinutes =
      static_cast<int>((arcSeconds - degrees * secondsPerDegree) / 60);
  // Needs the minutes with their sign: subtracting a positive 30 from a negative angle would move
  // away from the remainder. That is why the sign is dropped only in the next step.
  seconds = std::abs(arcSeconds - (signedMinutes * 60 + degrees * secondsPerDegree));
  minutes = static_cast<unsigned int>(std::abs(signedMinutes));
}

bool FormatCodecLatLonProperty::convertDMStoS(int const& degrees,
                                              unsigned int const& minutes,
                                              double const& seconds,
                                              double& arcSeconds) const {
  // The seconds test is written as a negated range so that NaN is refused as well. The largest
  // accepted parts stay below a full circle, which matches the limits of the other setters.
  if (degrees < -359 || degrees > 359 || minutes > 59 || !(seconds >= 0 && seconds < 60))
    return false;
  double const partOfDegree = minutes * 60.0 + seconds;
  // Minutes and seconds must push away from zero, as the degrees do: -12, 30, 15 gives -43200 -
  // 1815 = -45015, whereas adding them would give -41385.
  arcSeconds = degrees * secondsPerDegree + (degrees < 0 ? -partOfDegree : partOfDegree);
  return true;
}

}  // namespace Orvi
