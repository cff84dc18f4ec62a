#include "core/base/Point3d.h"

#include <cmath>

#include "core/base/Tolerance.h"

namespace Orvi {

Point3d& Point3d::set(int newX, int newY, int newZ) {
  return *this = Point3d(newX, newY, newZ);
}

Point3d& Point3d::set(double newX, double newY, double newZ) {
  return *this = Point3d(newX, newY, newZ);
}

bool Point3d::operator==(Point3d const& other) const {
  return std::fabs(x - other.x) < tolerance && std::fabs(y - other.y) < tolerance &&
         std::fabs(z - other.z) < tolerance;
}

bool Point3d::operator!=(Point3d const& other) const { return !(*this == other); }

}  // namespace Orvi
