#pragma once

namespace Orvi {

class Matrix2d;
class Vector2d;

class Point2d {
 public:
  Point2d() = default;
  Point2d(int newX, int newY) : x(newX), y(newY) {}
  Point2d(double newX, double newY) : x(newX), y(newY) {}

  Point2d& set(int newX, int newY);
  Point2d& set(double newX, double newY);
  Point2d& transformBy(Matrix2d const& matrix);
  double distance(Point2d const& other) const;

  Vector2d operator-(Point2d const& other) const;
  Point2d operator+(Vector2d const& vector) const;
  Point2d& operator+=(Vector2d const& vector);
  /// Within 1e-10.
  bool operator==(Point2d const& other) const;
  bool operator!=(Point2d const& other) const;

  double x = 0;
  double y = 0;
};

}  // namespace Orvi
