#include "core/base/Vector2d.h"

#include <cmath>
#include <numbers>

#include "core/base/Matrix2d.h"
#include "core/base/Tolerance.h"

namespace Orvi {
namespace {

using std::numbers::pi;

double snapped(double value) { return std::fabs(value) < tolerance ? 0 : value; }

/// Turns counter-clockwise where y points up.
void turn(Vector2d& vector, double cosine, double sine) {
  double const x = vector.x, y = vector.y;
  vector.x = snapped(cosine * x - sine * y);
  vector.y = snapped(sine * x + cosine * y);
}

double angleOf(double x, double y) {
  if (std::fabs(x) <= tolerance) return y < 0 ? 3 * pi / 2 : pi / 2;
  double angle = std::atan(y / x);
  if (std::fabs(angle) <= tolerance) angle = 0;
  if (x < 0) angle += pi;
  if (angle < 0) angle += 2 * pi;
  return angle;
}

void scaleToOne(Vector2d& vector, double length) {
  vector.x /= length;
  vector.y /= length;
  if (std::fabs(vector.x) <= tolerance) {
    vector.x = 0;
    vector.y = vector.y < 0 ? -1 : 1;
  } else if (std::fabs(vector.y) <= tolerance) {
    vector.y = 0;
    vector.x = vector.x < 0 ? -1 : 1;
  }
}

}  // namespace

Vector2d::~Vector2d() = default;

Vector2d& Vector2d::set(Vector2d const& other) { return *this = other; }

Vector2d& Vector2d::set(double newX, double newY) {
  x = newX;
  y = newY;
  return *this;
}

Vector2d& Vector2d::transformBy(Matrix2d const& matrix) {
  double const* const m = matrix.m;
  double const oldX = x, oldY = y;
  x = m[0] * oldX + m[1] * oldY;
  y = m[3] * oldX + m[4] * oldY;
  if (m[6] != 0 || m[7] != 0 || m[8] != 1) {
    double const divisor = m[6] * oldX + m[7] * oldY + m[8];
    x /= divisor;
    y /= divisor;
  }
  return *this;
}

Vector2d& Vector2d::rotate(double angle) {
  if (angle != 0) turn(*this, std::cos(angle), std::sin(angle));
  return *this;
}

double Vector2d::length() const {
  if (x == 0) return std::fabs(y);
  if (y == 0) return std::fabs(x);
  return std::sqrt(x * x + y * y);
}

double Vector2d::angle() const { return angleOf(x, y); }

double Vector2d::angleTo(Vector2d const& other) const {
  if (isCodirectionalTo(other)) return 0;
  return std::fabs(std::atan2(std::fabs(x * other.y - y * other.x), dotProduct(other)));
}

double Vector2d::ccwAngleTo(Vector2d const& other) const {
  Vector2d turned(other);
  turned.rotate(-angle());
  return turned.angle();
}

Vector2d& Vector2d::normalize() {
  double const oldLength = length();
  if (oldLength > tolerance) scaleToOne(*this, oldLength);
  return *this;
}

Vector2d Vector2d::normal() const {
  Vector2d result(*this);
  scaleToOne(result, length());
  return result;
}

Vector2d& Vector2d::negate() { return set(-x, -y); }

Vector2d Vector2d::perpVector() const { return Vector2d(-y, x); }

double Vector2d::dotProduct(Vector2d const& other) const {
  return x * other.x + y * other.y;
}

bool Vector2d::isCodirectionalTo(Vector2d const& other) const {
  Vector2d const mine = Vector2d(*this).normalize(), others = Vector2d(other).normalize();
  return (mine - others).length() <= tolerance;
}

bool Vector2d::isParallelTo(Vector2d const& other) const {
  Vector2d const mine = normal();
  Vector2d others = other.normal();
  if (mine.dotProduct(others) < 0) others.negate();
  return (mine - others).length() <= tolerance;
}

bool Vector2d::isEqualTo(Vector2d const& other) const {
  return std::fabs(x - other.x) <= tolerance && std::fabs(y - other.y) <= tolerance;
}

Vector2d Vector2d::getOrthoVector() const {
  if (std::fabs(x) >= std::fabs(y)) return Vector2d(x < 0 ? -length() : length(), 0);
  return Vector2d(0, y < 0 ? -length() : length());
}

Vector2d Vector2d::operator-() const { return Vector2d(-x, -y); }

Vector2d Vector2d::operator-(Vector2d const& other) const {
  return Vector2d(x - other.x, y - other.y);
}

Vector2d& Vector2d::operator-=(Vector2d const& other) {
  return set(x - other.x, y - other.y);
}

Point2d Vector2d::operator-(Point2d const& point) const {
  return Point2d(x - point.x, y - point.y);
}

Point2d Vector2d::operator+(Point2d const& point) const {
  return Point2d(x + point.x, y + point.y);
}

Vector2d Vector2d::operator+(Vector2d const& other) const {
  return Vector2d(x + other.x, y + other.y);
}

Vector2d& Vector2d::operator+=(Vector2d const& other) {
  return set(x + other.x, y + other.y);
}

Vector2d Vector2d::operator*(double const& factor) const {
  return Vector2d(x * factor, y * factor);
}

Vector2d& Vector2d::operator*=(double const& factor) {
  return set(x * factor, y * factor);
}

Vector2d Vector2d::operator/(double const& divisor) const {
  return Vector2d(x / divisor, y / divisor);
}

Vector2d& Vector2d::operator/=(double const& divisor) {
  return set(x / divisor, y / divisor);
}

bool Vector2d::operator==(Vector2d const& other) const {
  return std::fabs(x - other.x) < tolerance && std::fabs(y - other.y) < tolerance;
}

bool Vector2d::operator!=(Vector2d const& other) const { return !(*this == other); }

VectorUL::~VectorUL() = default;

Vector2d& VectorUL::rotate(double angle) {
  if (angle != 0) turn(*this, std::cos(angle), -std::sin(angle));
  return *this;
}

double VectorUL::angle() const {
  // Without a direction it points down, where the other vector points up.
  if (std::fabs(x) <= tolerance) return y < 0 ? pi / 2 : 3 * pi / 2;
  return angleOf(x, -y);
}

double VectorUL::ccwAngleTo(Vector2d const& other) const {
  VectorUL turned(other);
  turned.rotate(-angle());
  return turned.angle();
}

Vector2d VectorUL::perpVector() const { return Vector2d(-y, x); }

}  // namespace Orvi
