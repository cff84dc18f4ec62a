/*
 * Keeps a point together with its kind, meaning the number of coordinates and whether they are
 * whole numbers. All constructors and setters go through store(), which fixes the kind on first
 * use; the getters ask isSetAs() before they fill anything. The overload that a caller picks thus
 * decides the kind.
 */
#include "core/property/FormatCodecPointProperty.h"

namespace Orvi {

FormatCodecPointProperty::FormatCodecPointProperty() {
  identifier_ = PointProperty;
  dataType_ = StructuredValue;
  level_ = OrdinaryLevel;
}

FormatCodecPointProperty::FormatCodecPointProperty(double const& x, double const& y)
    : FormatCodecPointProperty() {
  // The result can be ignored: the delegated constructor leaves valueSet_ false, so store() has
  // nothing to refuse.
  store(TwoCoordinates, DoublePoint, x, y, 0);
}

FormatCodecPointProperty::FormatCodecPointProperty(double const& x, double const& y,
                                                   double const& z)
    : FormatCodecPointProperty() {
  store(ThreeCoordinates, DoublePoint, x, y, z);
}

FormatCodecPointProperty::FormatCodecPointProperty(int const& x, int const& y)
    : FormatCodecPointProperty() {
  store(TwoCoordinates, IntPoint, x, y, 0);
}

FormatCodecPointProperty::FormatCodecPointProperty(int const& x, int const& y,
                                                   int const& z)
    : FormatCodecPointProperty() {
  store(ThreeCoordinates, IntPoint, x, y, z);
}

FormatCodecPropertyInterface* FormatCodecPointProperty::clone() const {
  return new FormatCodecPointProperty(*this);
}

bool FormatCodecPointProperty::getPoint(double& x, double& y) const {
  // The outputs stay untouched when the kind differs, so a caller can try one overload after
  // another.
  if (!isSetAs(TwoCoordinates, DoublePoint)) return false;
  x = x_;
  y = y_;
  return true;
}

bool FormatCodecPointProperty::getPoint(double& x, double& y, double& z) const {
  if (!isSetAs(ThreeCoordinates, DoublePoint)) return false;
  x = x_;
  y = y_;
  z = z_;
  return true;
}

bool FormatCodecPointProperty::getPoint(int& x, int& y) const {
  if (!isSetAs(TwoCoordinates, IntPoint)) return false;
  // The cast loses nothing: the value came in as an int, and a double holds every 32-bit integer
  // exactly.
  x = static_cast<int>(x_);
  y = static_cast<int>(y_);
  return true;
}

bool FormatCodecPointProperty::getPoint(int& x, int& y, int& z) const {
  if (!isSetAs(ThreeCoordinates, IntPoint)) return false;
  x = static_cast<int>(x_);
  y = static_cast<int>(y_);
  z = static_cast<int>(z_);
  return true;
}

bool FormatCodecPointProperty::setPoint(double x, double y) {
  return store(TwoCoordinates, DoublePoint, x, y, 0);
}

bool FormatCodecPointProperty::setPoint(double x, double y, double z) {
  return store(ThreeCoordinates, DoublePoint, x, y, z);
}

bool FormatCodecPointProperty::setPoint(int x, int y) {
  return store(TwoCoordinates, IntPoint, x, y, 0);
}

bool FormatCodecPointProperty::setPoint(int x, int y, int z) {
  return store(ThreeCoordinates, IntPoint, x, y, z);
}

int FormatCodecPointProperty::getGeometry() const { return geometry_; }

int FormatCodecPointProperty::getPointType() const { return pointType_; }

// valueSet_ has to be part of the test, because the initial geometry_ and pointType_ already look
// like a two-coordinate double point.
bool FormatCodecPointProperty::isSetAs(Geometry geometry, PointType type) const {
  return valueSet_ && geometry_ == geometry && pointType_ == type;
}

// Two-coordinate callers pass 0 for z, which the getters never hand out for such a point.
bool FormatCodecPointProperty::store(Geometry geometry, PointType type, double x,
                                     double y, double z) {
  // A set point accepts new coordinates of its own kind only. After setPoint(1.5, 2.0),
  // setPoint(3.0, 4.0) succeeds, but setPoint(3, 4) selects the int overload and is refused with
  // the old point kept.
  if (valueSet_ && !isSetAs(geometry, type)) return false;
  geometry_ = geometry;
  pointType_ = type;
  x_ = x;
  y_ = y;
  z_ = z;
  valueSet_ = true;
  return true;
}

}  // namespace Orvi
