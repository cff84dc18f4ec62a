#pragma once

#include "core/base/Point2d.h"

namespace Orvi {

/// A direction with y up; angles in radians, counter-clockwise.
class Vector2d {
 public:
  Vector2d() = default;
  Vector2d(double newX, double newY) : x(newX), y(newY) {}
  Vector2d(Vector2d const& other) = default;

  virtual ~Vector2d();
  virtual Vector2d& set(Vector2d const& other);
  virtual Vector2d& set(double newX, double newY);
  /// The translation of `matrix` doesn't count.
  virtual Vector2d& transformBy(Matrix2d const& matrix);
  virtual Vector2d& rotate(double angle);
  virtual double length() const;
  /// From the x axis, in [0, 2 pi).
  virtual double angle() const;
  /// Unsigned, in [0, pi].
  virtual double angleTo(Vector2d const& other) const;
  /// Counter-clockwise from this to `other`, in [0, 2 pi).
  virtual double ccwAngleTo(Vector2d const& other) const;
  virtual Vector2d& normalize();
  virtual Vector2d normal() const;
  virtual Vector2d& negate();
  virtual Vector2d perpVector() const;
  virtual double dotProduct(Vector2d const& other) const;
  virtual bool isCodirectionalTo(Vector2d const& other) const;
  virtual bool isParallelTo(Vector2d const& other) const;
  virtual bool isEqualTo(Vector2d const& other) const;
  /// The nearest axis vector of the same length.
  virtual Vector2d getOrthoVector() const;
  virtual Vector2d operator-() const;
  virtual Vector2d operator-(Vector2d const& other) const;
  virtual Vector2d& operator-=(Vector2d const& other);
  virtual Point2d operator-(Point2d const& point) const;
  virtual Point2d operator+(Point2d const& point) const;
  virtual Vector2d operator+(Vector2d const& other) const;
  virtual Vector2d& operator+=(Vector2d const& other);
  virtual Vector2d operator*(double const& factor) const;
  virtual Vector2d& operator*=(double const& factor);
  virtual Vector2d operator/(double const& divisor) const;
  virtual Vector2d& operator/=(double const& divisor);
  virtual bool operator==(Vector2d const& other) const;
  virtual bool operator!=(Vector2d const& other) const;

  Vector2d& operator=(Vector2d const& other) = default;

  double x = 0;
  double y = 0;
};

/// The same where y points down, as image rows do; angles are counter-clockwise on
/// screen.
class VectorUL : public Vector2d {
 public:
  VectorUL() = default;
  VectorUL(double newX, double newY) : Vector2d(newX, newY) {}
  VectorUL(Vector2d const& other) : Vector2d(other) {}

  ~VectorUL() override;
  Vector2d& rotate(double angle) override;
  double angle() const override;
  double ccwAngleTo(Vector2d const& other) const override;
  Vector2d perpVector() const override;
};

}  // namespace Orvi
