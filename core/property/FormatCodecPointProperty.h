/*
 * Declares a point property whose overloads, chosen by argument type and count, stand for its four
 * kinds.
 */
#pragma once

#include <cstdint>

#include "core/property/FormatCodecPropertyInterface.h"

namespace Orvi {

/// A point of two or three coordinates, whole numbers or not. Once set it keeps its kind:
/// the operations of another kind answer false.
class FormatCodecPointProperty : public FormatCodecPropertyInterface {
 public:
  // Returned as plain int by getGeometry() and getPointType().
  enum Geometry : std::int32_t { TwoCoordinates = 0, ThreeCoordinates = 1 };
  enum PointType : std::int32_t { DoublePoint = 0, IntPoint = 1 };

  // Leaves the kind open; the first successful setPoint() decides it.
  FormatCodecPointProperty();
  FormatCodecPointProperty(double const& x, double const& y);
  FormatCodecPointProperty(double const& x, double const& y, double const& z);
  FormatCodecPointProperty(int const& x, int const& y);
  FormatCodecPointProperty(int const& x, int const& y, int const& z);

  FormatCodecPropertyInterface* clone() const override;
  virtual bool getPoint(double& x, double& y) const;
  virtual bool getPoint(double& x, double& y, double& z) const;
  virtual bool getPoint(int& x, int& y) const;
  virtual bool getPoint(int& x, int& y, int& z) const;
  virtual bool setPoint(double x, double y);
  virtual bool setPoint(double x, double y, double z);
  virtual bool setPoint(int x, int y);
  virtual bool setPoint(int x, int y, int z);
  // Also answers TwoCoordinates before a point is set, as getPointType() answers DoublePoint; a
  // getPoint() that returns true is what shows that a value exists.
  virtual int getGeometry() const;
  virtual int getPointType() const;

 private:
  bool isSetAs(Geometry geometry, PointType type) const;
  bool store(Geometry geometry, PointType type, double x, double y, double z);

  // One set of doubles serves all kinds; pointType_ tells whether they stand for whole numbers.
  double x_ = 0;
  double y_ = 0;
  double z_ = 0;
  // Goes from false to true once and is never reset, which is what makes the kind permanent.
  bool valueSet_ = false;
  Geometry geometry_ = TwoCoordinates;
  PointType pointType_ = DoublePoint;
};

}  // namespace Orvi
