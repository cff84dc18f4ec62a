#pragma once

#include <array>
#include <cstdint>
#include <limits>
#include <string>

#include "core/codec/SeekableDataStreamInterface.h"
#include "formats/common/geo/DEMXYCoord.h"
#include "formats/DEM/DEMGeoCoord.h"

/// The A record of a DEM file, and the C record with its accuracy at the file's end.
/// Optional values are answered whether they are present or not.
class DEMHeader {
 public:
  enum Units : std::int32_t { Radians = 0, Feet = 1, Metres = 2, ArcSeconds = 3 };
  enum RefSystem : std::int32_t { Geographic = 0, UTM = 1, StatePlane = 2 };
  enum Level : std::int32_t { Level1 = 1, Level2 = 2, Level3 = 3, Level4 = 4 };
  enum Pattern : std::int32_t { Regular = 1, Random = 2 };
  enum AreaFlags : std::int32_t { SuspectAreas = 1, VoidAreas = 2 };
  static constexpr int numMapProjParams = 15;

  /// Of a file to be written; not valid yet.
  DEMHeader() = default;
  /// Reads from the stream's position, and leaves it after the A record.
  explicit DEMHeader(Orvi::SeekableDataStreamInterface* stream);
  virtual ~DEMHeader() = default;

  bool isValid() const { return isValid_; }
  bool writeToFile(Orvi::SeekableDataStreamInterface* stream) const;
  /// The C record, if there is one.
  bool writeToFileTrailer(Orvi::SeekableDataStreamInterface* stream) const;
  std::string listing() const;
  static char const* showUnits(Units units, bool newline);
  /// A line of a listing.
  std::string showPosition(DEMXYCoord const& position) const;

  /// Name, free text and what follows them.
  char const* demDescription() const { return description_; }
  char const* demName() const { return name_; }
  char const* freeText() const { return freeText_; }
  bool hasSECornerLatLon() const { return hasSECornerLatLon_; }
  DEMGeoCoord const& seCornerLon() const { return seCornerLon_; }
  DEMGeoCoord const& seCornerLat() const { return seCornerLat_; }
  bool hasProcessCode() const { return processCode_.isPresent; }
  char processCode() const { return processCode_.value; }
  bool hasSectionIndicator() const { return sectionIndicator_.isPresent; }
  char const* sectionIndicator() const { return sectionIndicator_.value; }
  bool hasOriginCode() const { return originCode_.isPresent; }
  char const* originCode() const { return originCode_.value; }
  bool hasLevelIndicator() const { return level_.isPresent; }
  int levelIndicator() const { return level_.value; }
  int elevPattern() const { return elevPattern_; }

  int groundRefSystem() const { return refSystem_; }
  /// UTM zones of the southern hemisphere are negative.
  int groundRefSystemZone() const { return zone_; }
  /// The largest double for an index that there isn't.
  double mapProjParam(int index) const;
  /// Copies all, and answers how many.
  int mapProjParams(double* out) const;
  int groundUnits() const { return groundUnits_; }
  int elevUnits() const { return elevUnits_; }
  int numSides() const { return numSides_; }
  /// Clockwise from the south-west, which also stands for any other index.
  DEMXYCoord const& cornerPoint(int corner) const;
  void cornerPoint(int corner, double& x, double& y) const;
  DEMXYCoord const& swCorner() const { return corners_[0]; }
  DEMXYCoord const& nwCorner() const { return corners_[1]; }
  DEMXYCoord const& neCorner() const { return corners_[2]; }
  DEMXYCoord const& seCorner() const { return corners_[3]; }
  float minElevation() const { return minElevation_; }
  float maxElevation() const { return maxElevation_; }
  /// In radians, counter-clockwise.
  double angle() const { return angle_; }
  double xResolution() const { return xResolution_; }
  double yResolution() const { return yResolution_; }
  float zResolution() const { return zResolution_; }
  /// From one point of a profile to the next.
  double deltaX() const { return deltaX_; }
  double deltaY() const { return deltaY_; }
  /// Rows and columns of profiles, not of points.
  int numRows() const { return numRows_; }
  int numCols() const { return numCols_; }
  /// Their product, within 0 and the largest int.
  int numProfiles() const;

  bool hasLargestContourData() const { return largestContour_.isPresent; }
  int largestContourInterval() const { return largestContour_.value[0]; }
  int largestContourUnits() const { return largestContour_.value[1]; }
  bool hasSmallestContourData() const { return smallestContour_.isPresent; }
  int smallestContourInterval() const { return smallestContour_.value[0]; }
  int smallestContourUnits() const { return smallestContour_.value[1]; }
  bool hasSourceDate() const { return sourceDate_.isPresent; }
  int sourceDate() const { return sourceDate_.value; }
  bool hasRevisionDate() const { return revisionDate_.isPresent; }
  int revisionDate() const { return revisionDate_.value; }
  bool hasInspectionFlag() const { return inspectionFlag_.isPresent; }
  char inspectionFlag() const { return inspectionFlag_.value; }
  bool hasValidationFlag() const { return validationFlag_.isPresent; }
  int validationFlag() const { return validationFlag_.value; }
  bool hasSuspectVoidFlag() const { return areaFlags_.isPresent || percentVoid() > 0; }
  /// A mask of AreaFlags. That of voids follows their percentage, not the stored flag.
  int suspectVoidFlag() const;
  bool hasVerticalDatum() const { return verticalDatum_.isPresent; }
  int verticalDatum() const { return verticalDatum_.value; }
  bool hasHorizontalDatum() const { return horizontalDatum_.isPresent; }
  int horizontalDatum() const { return horizontalDatum_.value; }
  bool hasDataEdition() const { return dataEdition_.isPresent; }
  int dataEdition() const { return dataEdition_.value; }
  bool hasPercentVoid() const { return percentVoid_.isPresent; }
  int percentVoid() const { return percentVoid_.value; }
  bool hasEdgeMatchFlags() const { return edgeMatchFlags_.isPresent; }
  int westEdgeMatchFlag() const { return edgeMatchFlags_.value[0]; }
  int northEdgeMatchFlag() const { return edgeMatchFlags_.value[1]; }
  int eastEdgeMatchFlag() const { return edgeMatchFlags_.value[2]; }
  int southEdgeMatchFlag() const { return edgeMatchFlags_.value[3]; }
  bool hasVerticalDatumShift() const { return verticalDatumShift_.isPresent; }
  float verticalDatumShift() const { return verticalDatumShift_.value; }

  bool hasAccuracyInfo() const { return hasAccuracyInfo_; }
  bool hasAbsoluteRMSE() const { return absoluteRMSE_.isPresent; }
  int absoluteRMSE_X() const { return absoluteRMSE_.value[0]; }
  int absoluteRMSE_Y() const { return absoluteRMSE_.value[1]; }
  int absoluteRMSE_Z() const { return absoluteRMSE_.value[2]; }
  int absoluteRMSESampleSize() const { return absoluteRMSE_.value[3]; }
  bool hasLocalRMSE() const { return localRMSE_.isPresent; }
  int localRMSE_X() const { return localRMSE_.value[0]; }
  int localRMSE_Y() const { return localRMSE_.value[1]; }
  int localRMSE_Z() const { return localRMSE_.value[2]; }
  int localRMSESampleSize() const { return localRMSE_.value[3]; }

  /// A value that the record may leave blank.
  template <typename Value>
  struct Optional {
    Value value{};
    bool isPresent = false;
  };

 protected:
  void deriveSteps();

  bool isValid_ = false;
  double deltaX_ = 0;
  double deltaY_ = 0;
  char description_[145] = {};
  char name_[41] = {};
  char freeText_[70] = {};
  bool hasSECornerLatLon_ = false;
  char seCornerText_[27] = {};  // what stands there when it isn't numbers
  DEMGeoCoord seCornerLon_;
  DEMGeoCoord seCornerLat_;
  Optional<char> processCode_{' '};
  char filler_ = ' ';
  Optional<char[4]> sectionIndicator_;
  Optional<char[5]> originCode_;
  Optional<int> level_;
  int elevPattern_ = Regular;
  int refSystem_ = Geographic;
  int zone_ = 0;
  std::array<double, numMapProjParams> mapProjParams_{};
  int groundUnits_ = ArcSeconds;
  int elevUnits_ = Metres;
  int numSides_ = 4;
  std::array<DEMXYCoord, 4> corners_;
  float minElevation_ = std::numeric_limits<float>::max();
  float maxElevation_ = std::numeric_limits<float>::max();
  double angle_ = 0;
  bool hasAccuracyInfo_ = false;
  double xResolution_ = 0;
  double yResolution_ = 0;
  float zResolution_ = 0;
  int numRows_ = 0;
  int numCols_ = 0;
  Optional<std::array<int, 2>> largestContour_{{0, Metres}};  // interval, units
  Optional<std::array<int, 2>> smallestContour_{{0, Metres}};
  Optional<int> sourceDate_;
  Optional<int> revisionDate_;
  Optional<char> inspectionFlag_{' '};
  Optional<int> validationFlag_;
  Optional<int> areaFlags_;
  Optional<int> verticalDatum_{1};
  Optional<int> horizontalDatum_{1};
  Optional<int> dataEdition_;
  Optional<int> percentVoid_;
  Optional<std::array<int, 4>> edgeMatchFlags_;  // west, north, east, south
  Optional<float> verticalDatumShift_;
  Optional<std::array<int, 4>> absoluteRMSE_;  // x, y, z, size of the sample
  Optional<std::array<int, 4>> localRMSE_;

 private:
  bool takeCornerFromName();
  // The layout, for reading and writing alike.
  template <typename Fields>
  void layOutNames(Fields& fields);
  template <typename Fields>
  void layOutGeometry(Fields& fields);
  template <typename Fields>
  void layOutHistory(Fields& fields);
  template <typename Fields>
  void layOutAccuracy(Fields& fields);
};
