/*
 * Keeps a coverage's coordinate system as numbered terms, a zone and two shifts. In each
 * enumeration 0 is Unknown, which is also what a new record holds, so a term that was never set
 * reads as unknown. BAIGridDataset::readProjection fills the record, and the correlation property
 * reads it.
 */
#pragma once

#include <cstdint>

namespace BAIGrid {

// Each value is the place, from 1 on, of its name in the list of convertToProjection; change both
// together.
enum class Projection : std::int32_t {
  Unknown = 0,
  Geographic = 1,
  UTM = 2,
  StatePlane = 3,
  Albers = 4,
  ObliqueMercator = 5,
  LambertAzimuthal = 6,
};
// The values follow the list in convertToDatum and also index the table in referenceDatum, so a
// new datum needs an entry in each.
enum class Datum : std::int32_t {
  Unknown = 0,
  NAD83 = 1,
  NAD27 = 2,
  WGS72 = 3,
  WGS84 = 4,
  OldHawaii = 5,
  PuertoRico = 6,
};
enum class Spheroid : std::int32_t { Unknown = 0, GRS80 = 1 };
enum class Zunits : std::int32_t { Unknown = 0 };
enum class Units : std::int32_t { Unknown = 0, Metres = 1, Degrees = 2 };

}  // namespace BAIGrid

/// What prj.adf tells about a coverage's coordinate system.
class BAIGridProjection {
 public:
  BAIGrid::Projection getType() const { return type_; }
  void setType(BAIGrid::Projection type) { type_ = type; }
  BAIGrid::Datum getDatum() const { return datum_; }
  void setDatum(BAIGrid::Datum datum) { datum_ = datum; }
  BAIGrid::Zunits getZunits() const { return zUnits_; }
  void setZunits(BAIGrid::Zunits units) { zUnits_ = units; }
  BAIGrid::Units getUnits() const { return units_; }
  void setUnits(BAIGrid::Units units) { units_ = units; }
  BAIGrid::Spheroid getSpheroid() const { return spheroid_; }
  void setSpheroid(BAIGrid::Spheroid spheroid) { spheroid_ = spheroid; }
  double getXShift() const { return xShift_; }
  void setXShift(double shift) { xShift_ = shift; }
  double getYShift() const { return yShift_; }
  void setYShift(double shift) { yShift_ = shift; }
  bool hasZone() const { return hasZone_; }
  // 0 until a zone is set; hasZone tells that from a zone numbered 0.
  int getZone() const { return zone_; }
  void setZone(int zone) {
    zone_ = zone;
    hasZone_ = true;
  }

 private:
  BAIGrid::Projection type_{};
  BAIGrid::Datum datum_{};
  BAIGrid::Zunits zUnits_{};
  BAIGrid::Units units_{};
  BAIGrid::Spheroid spheroid_{};
  double xShift_ = 0;
  double yShift_ = 0;
  bool hasZone_ = false;
  int zone_ = 0;
};
