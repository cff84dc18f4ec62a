#pragma once

#include <bitset>

#include "formats/DEM/DEMHeader.h"

/// A header being filled. Values out of their range are ignored.
class DEMHeaderBuilder : public DEMHeader {
 public:
  explicit DEMHeaderBuilder(int numProfiles);

  // What a file needs.
  /// Up to 109 characters. Control characters become blanks.
  void setDescription(char const* text);
  /// The zone of a geographic system is 0.
  void setRefSystem(RefSystem system, int zone);
  void setGroundUnits(Units units);
  void setElevUnits(Units units);
  void setCornerPoint(int corner, double x, double y);
  void setCornerPoint(int corner, DEMXYCoord const& position);
  void setXYResolution(double x, double y);
  void setZResolution(float resolution);
  void setMinAndMaxElevation(float minimum, float maximum);
  bool hasDescription() const { return hasDescription_; }
  bool hasRefSystem() const { return hasRefSystem_; }
  bool hasGroundUnits() const { return hasGroundUnits_; }
  bool hasElevUnits() const { return hasElevUnits_; }
  bool hasCornerPoints() const { return hasCorners_.all(); }
  bool hasXYResolution() const { return hasXYResolution_; }
  bool hasZResolution() const { return hasZResolution_; }
  bool hasMinAndMaxElevation() const { return hasMinAndMaxElevation_; }
  /// All of it that doesn't follow from the elevations.
  bool describesGrid() const;

  // What it may have.
  void setSECornerLatLon(DEMGeoCoord const& latitude, DEMGeoCoord const& longitude);
  void setProcessCode(char code);
  void setSectionIndicator(char const* text);
  void setOriginCode(char const* text);
  void setLevelIndicator(Level level);
  void setMapProjParam(int index, double value);
  void setAngle(double radians);
  void setLargestContour(int interval, Units units);
  void setSmallestContour(int interval, Units units);
  void setSourceDate(int year);
  void setRevisionDate(int year);
  void setInspectionFlag(char flag);
  void setValidationFlag(int flag);
  void setSuspectVoidFlag(int flags);
  void setVerticalDatum(int datum);
  void setHorizontalDatum(int datum);
  void setDataEdition(int edition);
  void setEdgeMatchFlags(int west, int north, int east, int south);
  void setVerticalDatumShift(float shift);
  void setAbsoluteRMSE(int x, int y, int z, int sampleSize);
  void setLocalRMSE(int x, int y, int z, int sampleSize);
  void setPercentVoid(int percent);

  /// Makes it valid, when it has what a file needs.
  bool finalize();

 private:
  bool hasDescription_ = false;
  bool hasRefSystem_ = false;
  bool hasGroundUnits_ = false;
  bool hasElevUnits_ = false;
  std::bitset<4> hasCorners_;
  bool hasMinAndMaxElevation_ = false;
  bool hasXYResolution_ = false;
  bool hasZResolution_ = false;
};
