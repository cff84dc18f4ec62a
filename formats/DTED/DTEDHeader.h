/*
 * Holds the parsed head of a DTED file and hands out its values read-only. The constructor does
 * all the reading through the private take functions, which fill the nested structs, and the
 * public methods are all const. Callers should check isValid() first, because a header whose
 * reading stopped early still answers its accessors, with defaults or with the values read so far.
 */
#pragma once

#include <optional>
#include <string>

#include "formats/common/geo/DEMXYCoord.h"
#include "formats/common/io/FormatStreamIo.h"
#include "formats/DTED/DTEDValues.h"

/// The three records at the head of a DTED file. Size and position are those of the DSI
/// record; angles and distances are in seconds of arc. Texts keep their blanks.
class DTEDHeader {
 public:
  /// Reads from the stream's position, and leaves it at the first data record.
  explicit DTEDHeader(FormatStreamIo* stream);

  bool isValid() const { return isValid_; }
  std::string listing() const;

  // The text accessors return pointers into this object, so they are valid only as long as it
  // lives. This one comes from the UHL record, those below from the DSI record.
  char const* accuracyCode() const { return uhl_.multipleAccuracy; }
  char const* securityCode() const { return dsi_.securityCode; }
  char const* productLevel() const { return dsi_.productLevel; }
  char const* dataEditNumber() const { return dsi_.edition; }
  char const* matchMergeVersion() const { return dsi_.matchMergeVersion; }
  char const* maintenanceDescCode() const { return dsi_.maintenanceCode; }
  char const* producerCode() const { return dsi_.producerCode; }
  char const* productSpec() const { return dsi_.productSpec; }
  char const* amendmentNumber() const { return dsi_.amendmentNumber; }
  char const* changeNumber() const { return dsi_.changeNumber; }
  char const* verticalDatum() const { return dsi_.verticalDatum; }
  char const* horizontalDatum() const { return dsi_.horizontalDatum; }
  DTEDDate const& maintenaceDate() const { return dsi_.maintenanceDate; }
  DTEDDate const& matchMergeDate() const { return dsi_.matchMergeDate; }
  DTEDDate const& productSpecDate() const { return dsi_.productSpecDate; }
  DTEDDate const& compliationDate() const { return dsi_.compilationDate; }

  DTEDGeoCoord const& originLat() const { return dsi_.origin.lat; }
  DTEDGeoCoord const& originLon() const { return dsi_.origin.lon; }
  DTEDGeoCoord const& swCornerLat() const { return dsi_.corners[0].lat; }
  DTEDGeoCoord const& swCornerLon() const { return dsi_.corners[0].lon; }
  DTEDGeoCoord const& nwCornerLat() const { return dsi_.corners[1].lat; }
  DTEDGeoCoord const& nwCornerLon() const { return dsi_.corners[1].lon; }
  DTEDGeoCoord const& neCornerLat() const { return dsi_.corners[2].lat; }
  DTEDGeoCoord const& neCornerLon() const { return dsi_.corners[2].lon; }
  DTEDGeoCoord const& seCornerLat() const { return dsi_.corners[3].lat; }
  DTEDGeoCoord const& seCornerLon() const { return dsi_.corners[3].lon; }
  /// Of the first point; x is its longitude.
  DEMXYCoord origin() const { return {originLon().toSeconds(), originLat().toSeconds()}; }
  /// Clockwise.
  double angle() const { return dsi_.angle; }
  double xResolution() const { return dsi_.xResolution; }
  double yResolution() const { return dsi_.yResolution; }
  int numCols() const { return dsi_.numCols; }
  int numRows() const { return dsi_.numRows; }
  /// In percent; 0 for a full cell.
  int dataCoverage() const { return dsi_.dataCoverage; }
  // Set from the coverage while the DSI record is taken. Before that it and dataCoverage() hold
  // their defaults, false and 0, so the two agree only once that record was read.
  bool isFullCell() const { return dsi_.isFullCell; }

  // In metres; 0 when the file doesn't tell.
  int absoluteHoriAccuracy() const { return acc_.accuracies[0].value_or(0); }
  // A stored 0 and a missing value look the same here; listing() tells them apart by leaving out
  // the missing one.
  int absoluteVertAccuracy() const { return acc_.accuracies[1].value_or(0); }
  int relativeHoriAccuracy() const { return acc_.accuracies[2].value_or(0); }
  int relativeVertAccuracy() const { return acc_.accuracies[3].value_or(0); }
  int numOfSubRegions() const { return acc_.numSubRegions; }
  bool hasSubRegionAccuracy() const { return acc_.numSubRegions > 0; }

 private:
  struct Position {
    DTEDGeoCoord lon, lat;
  };
  // Each char array is one longer than its field, as getText() derives the width to read from the
  // array's size. Resizing one changes what is parsed.
  struct UHL {
    Position origin;
    double lonInterval = 0, latInterval = 0;
    int verticalAccuracy = 0;
    char securityCode[4] = {};
    int numLonLines = 0, numLatPoints = 0;
    char multipleAccuracy[2] = {};
  };
  // The same rule for text sizes holds here: horizontalDatum keeps five characters, enough for
  // WGS84, and verticalDatum three, as in MSL.
  struct DSI {
    char securityCode[2] = {};
    char productLevel[6] = {};
    char edition[3] = {};
    char matchMergeVersion[2] = {};
    DTEDDate maintenanceDate, matchMergeDate;
    char maintenanceCode[5] = {};
    char producerCode[9] = {};
    char productSpec[10] = {};
    char amendmentNumber[2] = {};
    char changeNumber[2] = {};
    DTEDDate productSpecDate;
    char verticalDatum[4] = {};
    char horizontalDatum[6] = {};
    DTEDDate compilationDate;
    Position origin;
    // takeGeometry() fills them in file order and the corner accessors index them: 0 south-west, 1
    // north-west, 2 north-east, 3 south-east.
    Position corners[4];  // clockwise from the south-west
    double angle = 0;
    double xResolution = 0, yResolution = 0;
    int numCols = 0, numRows = 0;
    int dataCoverage = 0;
    bool isFullCell = false;
  };
  struct ACC {
    // In order: absolute horizontal, absolute vertical, relative horizontal, relative vertical.
    // The accessors and listing() rely on these positions.
    std::optional<int> accuracies[4];
    int numSubRegions = 0;
  };

  void takeUHL(char const* record);
  // takeIdentity() and takeGeometry() both read the DSI record, and must run while the buffer
  // still holds it.
  void takeIdentity(char const* record);
  void takeGeometry(char const* record);
  void takeACC(char const* record);

  bool isValid_ = false;
  UHL uhl_;
  DSI dsi_;
  ACC acc_;
};
