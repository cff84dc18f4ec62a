#include "core/base/Point2d.h"

#include <cmath>

#include "core/base/Matrix2d.h"
#include "core/base/Tolerance.h"
#include "core/base/Vector2d.h"
#include "core/session/ORVISession.h"

namespace Orvi {

Point2d& Point2d::set(int newX, int newY) { return *this = Point2d(newX, newY); }

Point2d& Point2d::set(double newX, double newY) { return *this = Point2d(newX, newY); }

Point2d& Point2d::transformBy(Matrix2d const& matrix) {
  double const* const m = matrix.m;
  Point2d const old = *this;
  x = m[0] * old.x + m[1] * old.y + m[2];
  y = m[3] * old.x + m[4] * old.y + m[5];
  if (m[6] != 0 || m[7] != 0 || m[8] != 1) {
    double const divisor = m[6] * old.x + m[7] * old.y + m[8];
    x /= divisor;
    y /= divisor;
  }
  return *this;
}

double Point2d::distance(Point2d const& other) const {
  return ORVISession::Session()->runTime()->hypotenuse(other.x - x, other.y - y);
}

Vector2d Point2d::operator-(Point2d const& other) const {
  return Vector2d(x - other.x, y - other.y);
}

Point2d Point2d::operator+(Vector2d const& vector) const {
  return Point2d(x + vector.x, y + vector.y);
}

Point2d& Point2d::operator+=(Vector2d const& vector) { return *this = *this + vector; }

bool Point2d::operator==(Point2d const& other) const {
  return std::fabs(x - other.x) < tolerance && std::fabs(y - other.y) < tolerance;
}

bool Point2d::operator!=(Point2d const& other) const { return !(*this == other); }

}  // namespace Orvi
