#pragma once

namespace Orvi {

class Point3d {
 public:
  Point3d() = default;
  Point3d(int newX, int newY, int newZ) : x(newX), y(newY), z(newZ) {}
  Point3d(double newX, double newY, double newZ) : x(newX), y(newY), z(newZ) {}

  Point3d& set(int newX, int newY, int newZ);
  Point3d& set(double newX, double newY, double newZ);

  /// Within 1e-10.
  bool operator==(Point3d const& other) const;
  bool operator!=(Point3d const& other) const;

  double x = 0;
  double y = 0;
  double z = 0;
};

}  // namespace Orvi
