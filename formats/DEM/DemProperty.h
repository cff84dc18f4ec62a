/*
 * Gives each DEM property a numeric id and derives from it the facts that the header property
 * templates need. The ids are more than labels: text numbers, the required range and the corner
 * lookup are all computed from their values. Inserting or reordering ids therefore changes
 * behaviour elsewhere.
 */
#pragma once

#include <cstdint>

#include "core/property/FormatCodecPropertyInterface.h"

/// What all properties of the DEM codec are too: a dynamic cast finds it.
class DemProperty {
 public:
  enum DemPropertyId : std::int32_t {
    Description = 1,
    Name = 2,      // no frame has this one,
    FreeText = 3,  // nor this
    SECornerLatLon = 4,
    ProcessCode = 5,
    SectionIndicator = 6,
    OriginCode = 7,
    LevelIndicator = 8,
    GroundRefSystem = 9,
    GroundRefSystemZone = 10,
    GroundUnits = 11,
    ElevationUnits = 12,
    // The corners must stay adjacent and in this order, as their distance from SWCorner serves as
    // the index of the corner point.
    SWCorner = 13,
    NWCorner = 14,
    NECorner = 15,
    SECorner = 16,
    MinElevation = 17,
    MaxElevation = 18,
    Angle = 19,
    AccuracyInfo = 20,
    XYResolution = 21,
    ZResolution = 22,
    NumProfiles = 23,
    SourceDate = 24,
    RevisionDate = 25,
    SuspectVoidFlag = 26,
    VerticalDatum = 27,
    HorizontalDatum = 28,
    DataEdition = 29,
    PercentVoid = 30,
    VerticalDatumShift = 31,
    // The rest are no values of the header.
    Choice = 32,
    TransparencyId = 33,
    CorrelationId = 34,
    SampleFormatId = 35,
    AssociationId = 36,
    VoidDataId = 37,
  };

  explicit DemProperty(DemPropertyId id) : id_(id) {}
  DemProperty(DemProperty const&) = default;
  virtual ~DemProperty() = default;
  virtual DemPropertyId getDemPropertyId() const { return id_; }

  // What HeaderProperties.h asks.
  using Id = DemPropertyId;
  static constexpr int headerUsage = Orvi::FormatCodecPropertyInterface::InformationUsage;
  static constexpr bool keepsIdentifiers = true;
  // Text numbers go up in steps of two, in two blocks split at SourceDate. SWCorner, 13, gives
  // 19200 + 2 * 12 = 19224; RevisionDate, 25, gives 19302.
  static constexpr unsigned int nameText(Id id) {
    return id < SourceDate ? 19200 + 2 * (id - Description)
                           : 19300 + 2 * (id - SourceDate);
  }
  // Required are Description and ids 9 to 23, without AccuracyInfo, which lies inside that range
  // but is optional in the header.
  static constexpr bool isRequiredId(Id id) {
    return id == Description ||
           (id >= GroundRefSystem && id <= NumProfiles && id != AccuracyInfo);
  }

 private:
  DemPropertyId id_;
};
