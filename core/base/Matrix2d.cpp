/*
 * Builds, combines, inverts and examines transformations of the plane. Points are columns, so in a
 * product the right factor acts first. The setTo methods overwrite the whole matrix and return it
 * for chaining, and the static makers call them on a fresh identity. Rotation and scaling are
 * first built around the origin and then moved to their centre by about.
 */
#include "core/base/Matrix2d.h"

#include <cmath>
#include <numbers>
#include <utility>

#include "core/base/Tolerance.h"

namespace Orvi {
namespace {

/// `matrix` as it acts about `centre` in place of the origin.
Matrix2d about(Point2d const& centre, Matrix2d const& matrix) {
  // Read from the right: the centre moves to the origin, the matrix acts, and the centre moves
  // back. Scaling by 2 about (3, 0) takes x = 4 to 1, then 2, then 5.
  Vector2d const toCentre(centre.x, centre.y);
  return Matrix2d::translation(toCentre) * matrix * Matrix2d::translation(-toCentre);
}

}  // namespace

Matrix2d& Matrix2d::setToIdentity() { return *this = Matrix2d(); }

Matrix2d Matrix2d::operator*(Matrix2d const& other) const {
  // A separate product keeps the factors intact while it is filled, so callers may assign the
  // result to one of them. `row` is the index of a row's first entry: 0, 3 or 6.
  Matrix2d product;
  for (int row = 0; row < 9; row += 3)
    for (int column = 0; column < 3; ++column)
      product.m[row + column] = m[row] * other.m[column] +
                                m[row + 1] * other.m[3 + column] +
                                m[row + 2] * other.m[6 + column];
  return product;
}

Matrix2d& Matrix2d::operator*=(Matrix2d const& other) { return *this = *this * other; }

Matrix2d& Matrix2d::setToProduct(Matrix2d const& left, Matrix2d const& right) {
  return *this = left * right;
}

// The new factor acts before the present transformation; with preMultBy it acts after it.
Matrix2d& Matrix2d::postMultBy(Matrix2d const& right) { return *this = *this * right; }

Matrix2d& Matrix2d::preMultBy(Matrix2d const& left) { return *this = left * *this; }

Matrix2d Matrix2d::inverse() const {
  // Expanded along the first row over all nine entries, unlike det. The entries below are the
  // transposed cofactors divided by it, with no test for zero. For a scaling by 2 with translation
  // 10 in x, it is 4, m[0] becomes 2 / 4 = 0.5 and m[2] becomes -20 / 4 = -5.
  double const determinant = m[0] * (m[4] * m[8] - m[5] * m[7]) -
                             m[1] * (m[3] * m[8] - m[5] * m[6]) +
                             m[2] * (m[3] * m[7] - m[4] * m[6]);
  Matrix2d result;
  result.m[0] = (m[4] * m[8] - m[5] * m[7]) / determinant;
  result.m[1] = (m[2] * m[7] - m[1] * m[8]) / determinant;
  result.m[2] = (m[1] * m[5] - m[2] * m[4]) / determinant;
  result.m[3] = (m[5] * m[6] - m[3] * m[8]) / determinant;
  result.m[4] = (m[0] * m[8] - m[2] * m[6]) / determinant;
  result.m[5] = (m[2] * m[3] - m[0] * m[5]) / determinant;
  result.m[6] = (m[3] * m[7] - m[4] * m[6]) / determinant;
  result.m[7] = (m[1] * m[6] - m[0] * m[7]) / determinant;
  result.m[8] = (m[0] * m[4] - m[1] * m[3]) / determinant;
  return result;
}

Matrix2d& Matrix2d::invert() { return *this = inverse(); }

double Matrix2d::det() const { return m[0] * m[4] - m[1] * m[3]; }

Matrix2d Matrix2d::transpose() const { return Matrix2d(*this).transposeIt(); }

Matrix2d& Matrix2d::transposeIt() {
  // Swaps across the diagonal. This moves the translation into the bottom row, so the result of a
  // translating matrix is no longer of the form x', y' alone.
  std::swap(m[1], m[3]);
  std::swap(m[2], m[6]);
  std::swap(m[5], m[7]);
  return *this;
}

void Matrix2d::getCoordSystem(Point2d& origin, Vector2d& xAxis, Vector2d& yAxis) const {
  // The columns hold the system: the images of the two unit vectors, then that of the origin.
  origin.set(m[2], m[5]);
  xAxis.set(m[0], m[3]);
  yAxis.set(m[1], m[4]);
}

Matrix2d& Matrix2d::setCoordSystem(Point2d const& origin, Vector2d const& xAxis,
                                   Vector2d const& yAxis) {
  // Resets the bottom row to 0, 0, 1, which the assignments below don't touch.
  setToIdentity();
  m[0] = xAxis.x, m[1] = yAxis.x, m[2] = origin.x;
  m[3] = xAxis.y, m[4] = yAxis.y, m[5] = origin.y;
  return *this;
}

Matrix2d& Matrix2d::setTranslation(Vector2d const& vector) {
  m[2] = vector.x;
  m[5] = vector.y;
  return *this;
}

Vector2d Matrix2d::translation() const { return Vector2d(m[2], m[5]); }

Matrix2d& Matrix2d::setToTranslation(Vector2d const& vector) {
  return setToIdentity().setTranslation(vector);
}

Matrix2d& Matrix2d::setToRotation(double angle, Point2d const& centre) {
  double const cosine = std::cos(angle), sine = std::sin(angle);
  // A positive angle turns the x axis towards the y axis: a quarter turn takes (1, 0) to (0, 1).
  Matrix2d turn;
  turn.m[0] = cosine, turn.m[1] = -sine;
  turn.m[3] = sine, turn.m[4] = cosine;
  return *this = about(centre, turn);
}

Matrix2d& Matrix2d::setToScaling(double scale, Point2d const& centre) {
  return setToScaling(scale, scale, centre);
}

Matrix2d& Matrix2d::setToScaling(double xScale, double yScale, Point2d const& centre) {
  Matrix2d stretch;
  stretch.m[0] = xScale;
  stretch.m[4] = yScale;
  return *this = about(centre, stretch);
}

Matrix2d& Matrix2d::setToMirroring(Point2d const& centre) {
  // Half a turn is the same map as reflection through the centre. The sine of the rounded pi isn't
  // exactly zero, so compare the result with a tolerance.
  return setToRotation(std::numbers::pi, centre);
}

Matrix2d& Matrix2d::setToAlignCoordSys(Point2d const& fromOrigin,
                                       Vector2d const& fromXAxis,
                                       Vector2d const& fromYAxis, Point2d const& toOrigin,
                                       Vector2d const& toXAxis, Vector2d const& toYAxis) {
  Matrix2d from, to;
  from.setCoordSystem(fromOrigin, fromXAxis, fromYAxis);
  to.setCoordSystem(toOrigin, toXAxis, toYAxis);
  // The inverse turns a point into coordinates of the first system, and `to` places these in the
  // second. With equal axes and origins (10, 0) and (0, 5), the point (12, 0) becomes (2, 0) and
  // then (2, 5). The first system's axes must not be parallel.
  return *this = to * from.inverse();
}

Matrix2d Matrix2d::translation(Vector2d const& vector) {
  return Matrix2d().setToTranslation(vector);
}

Matrix2d Matrix2d::rotation(double angle, Point2d const& centre) {
  return Matrix2d().setToRotation(angle, centre);
}

Matrix2d Matrix2d::scaling(double scale, Point2d const& centre) {
  return Matrix2d().setToScaling(scale, centre);
}

Matrix2d Matrix2d::mirroring(Point2d const& centre) {
  return Matrix2d().setToMirroring(centre);
}

Matrix2d Matrix2d::alignCoordSys(Point2d const& fromOrigin, Vector2d const& fromXAxis,
                                 Vector2d const& fromYAxis, Point2d const& toOrigin,
                                 Vector2d const& toXAxis, Vector2d const& toYAxis) {
  return Matrix2d().setToAlignCoordSys(fromOrigin, fromXAxis, fromYAxis, toOrigin,
                                       toXAxis, toYAxis);
}

// The length of the first row, which is the scale only if the matrix scales evenly; factors 2 and
// 3 give 2.
double Matrix2d::scale() const { return std::sqrt(m[0] * m[0] + m[1] * m[1]); }

bool Matrix2d::isSingular() const {
  Vector2d const xAxis(m[0], m[3]), yAxis(m[1], m[4]);
  return xAxis.length() < tolerance || yAxis.length() < tolerance ||
         xAxis.isParallelTo(yAxis);
}

bool Matrix2d::isConformal(double& scale, double& angle, bool& mirrored,
                           Vector2d& axis) const {
  // `scale` is written even when the answer is false; the other outputs are set only on success,
  // and `axis` only for a mirroring.
  scale = Vector2d(m[0], m[3]).length();
  if (scale < 1e-7) return false;
  double const near = scale * 1e-7;
  if (std::fabs(m[0] * m[1] + m[3] * m[4]) > near) return false;
  // A turn with even scaling has the rows (a, -b) and (b, a).
  if (std::fabs(m[0] - m[4]) < near && std::fabs(m[1] + m[3]) < near) {
    mirrored = false;
    angle = std::atan2(m[3], m[0]);
    return true;
  }
  // A mirroring has the rows (a, b) and (b, -a), and its axis lies at half the angle of the first
  // column. For -1, 0, 0, 1 the first form would give (0, 0), while the second gives (0, 2), the y
  // axis.
  if (std::fabs(m[0] + m[4]) < near && std::fabs(m[3] - m[1]) < near) {
    mirrored = true;
    angle = 0;
    // Of the two forms the one that doesn't cancel out.
    axis = m[0] >= 0 ? Vector2d(m[0] + scale, m[3]) : Vector2d(m[3], scale - m[0]);
    axis.normalize();
    return true;
  }
  return false;
}

bool Matrix2d::isEqualTo(Matrix2d const& other) const {
  for (int column = 0; column < 3; ++column)
    if (!Vector2d(m[column], m[column + 3])
             .isEqualTo(Vector2d(other.m[column], other.m[column + 3])))
      return false;
  return true;
}

// Equality with a tolerance isn't transitive: two matrices equal to a third may differ from each
// other.
bool Matrix2d::operator==(Matrix2d const& other) const { return isEqualTo(other); }

bool Matrix2d::operator!=(Matrix2d const& other) const { return !isEqualTo(other); }

}  // namespace Orvi
