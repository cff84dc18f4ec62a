#pragma once

#include "core/base/Point2d.h"
#include "core/base/Vector2d.h"

namespace Orvi {

/// Nine entries row by row: x' = m[0] x + m[1] y + m[2], y' = m[3] x + m[4] y + m[5].
class Matrix2d {
 public:
  /// The identity.
  Matrix2d() = default;

  Matrix2d& setToIdentity();

  Matrix2d operator*(Matrix2d const& other) const;
  Matrix2d& operator*=(Matrix2d const& other);
  Matrix2d& setToProduct(Matrix2d const& left, Matrix2d const& right);
  Matrix2d& postMultBy(Matrix2d const& right);
  Matrix2d& preMultBy(Matrix2d const& left);

  /// Ask `isSingular` first.
  Matrix2d inverse() const;
  Matrix2d& invert();
  /// Of the upper left two by two entries.
  double det() const;
  Matrix2d transpose() const;
  Matrix2d& transposeIt();

  void getCoordSystem(Point2d& origin, Vector2d& xAxis, Vector2d& yAxis) const;
  Matrix2d& setCoordSystem(Point2d const& origin, Vector2d const& xAxis,
                           Vector2d const& yAxis);

  /// Changes the translation only.
  Matrix2d& setTranslation(Vector2d const& vector);
  Vector2d translation() const;

  Matrix2d& setToTranslation(Vector2d const& vector);
  Matrix2d& setToRotation(double angle, Point2d const& centre);
  Matrix2d& setToScaling(double scale, Point2d const& centre);
  Matrix2d& setToScaling(double xScale, double yScale, Point2d const& centre);
  /// The reflection through a point.
  Matrix2d& setToMirroring(Point2d const& centre);
  /// Maps a point given in the first system onto the same place in the second.
  Matrix2d& setToAlignCoordSys(Point2d const& fromOrigin, Vector2d const& fromXAxis,
                               Vector2d const& fromYAxis, Point2d const& toOrigin,
                               Vector2d const& toXAxis, Vector2d const& toYAxis);

  static Matrix2d translation(Vector2d const& vector);
  static Matrix2d rotation(double angle, Point2d const& centre);
  static Matrix2d scaling(double scale, Point2d const& centre);
  static Matrix2d mirroring(Point2d const& centre);
  static Matrix2d alignCoordSys(Point2d const& fromOrigin, Vector2d const& fromXAxis,
                                Vector2d const& fromYAxis, Point2d const& toOrigin,
                                Vector2d const& toXAxis, Vector2d const& toYAxis);

  double scale() const;
  bool isSingular() const;
  /// Whether it only turns, or mirrors about `axis`, and scales evenly.
  bool isConformal(double& scale, double& angle, bool& mirrored, Vector2d& axis) const;
  /// Within 1e-10; the bottom row is not compared.
  bool isEqualTo(Matrix2d const& other) const;
  bool operator==(Matrix2d const& other) const;
  bool operator!=(Matrix2d const& other) const;

  double m[9] = {1, 0, 0, 0, 1, 0, 0, 0, 1};
};

}  // namespace Orvi
