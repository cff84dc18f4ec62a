/*
 * Gives the properties of the DTED codec a numeric identity, with the text and required flag that
 * go with it. The shared header templates can read the static members at compile time, while
 * getDtedPropertyId() serves code that has found the class by a cast. The ids below Choice index a
 * table, so enum and table must change together.
 */
#pragma once

#include <cstdint>

#include "core/property/FormatCodecPropertyInterface.h"

/// What all properties of the DTED codec are too: a dynamic cast finds it.
class DtedProperty {
 public:
  // Ids 1 to 36 must stay without gaps and in table order, because nameText() indexes by them.
  enum DtedPropertyId : std::int32_t {
    AccuracyCode = 1,
    SecurityCode = 2,
    ProductLevel = 3,
    DataEdition = 4,
    MatchMergeVersion = 5,
    MaintenanceDate = 6,
    MatchMergeDate = 7,
    MaintenanceCode = 8,
    ProducerCode = 9,
    ProductSpec = 10,
    AmendmentNumber = 11,
    ChangeNumber = 12,
    ProductSpecDate = 13,
    CompilationDate = 14,
    Origin = 15,
    SWCorner = 16,
    NWCorner = 17,
    NECorner = 18,
    SECorner = 19,
    GroundUnits = 20,
    ElevationUnits = 21,
    XYResolution = 22,
    ZResolution = 23,
    Angle = 24,
    NumColumns = 25,
    NumRows = 26,
    FullCell = 27,
    DataCoverage = 28,
    AbsoluteHorizontalAccuracy = 29,
    AbsoluteVerticalAccuracy = 30,
    RelativeHorizontalAccuracy = 31,
    RelativeVerticalAccuracy = 32,
    SubRegionAccuracy = 33,
    NumSubRegions = 34,
    VerticalDatum = 35,
    HorizontalDatum = 36,
    // The rest are no values of the header.
    Choice = 37,
    TransparencyId = 38,
    CorrelationId = 39,
    SampleFormatId = 40,
    VoidDataId = 41,
  };

  explicit DtedProperty(DtedPropertyId id) : id_(id) {}
  DtedProperty(DtedProperty const&) = default;
  virtual ~DtedProperty() = default;
  virtual DtedPropertyId getDtedPropertyId() const { return id_; }

  // What HeaderProperties.h asks.
  using Id = DtedPropertyId;
  static constexpr int headerUsage = Orvi::FormatCodecPropertyInterface::CorrelationUsage;
  static constexpr bool keepsIdentifiers = false;
  static constexpr unsigned int nameText(Id id) {
    // Sized by Choice, so it has 36 entries. A surplus entry fails to compile, but a lacking one
    // would silently be 0.
    constexpr unsigned int texts[Choice - 1] = {
        20143, 20145, 20147, 20149, 20151, 20153, 20155, 20159, 20157,
        20161, 20163, 20165, 20167, 20169, 20120, 20112, 20114, 20116,
        20118, 20124, 20133, 20122, 20131, 20135, 20139, 20141, 20171,
        20173, 20175, 20177, 20179, 20181, 20183, 20185, 20187, 20189};
    // Ids start at 1: Origin, 15, reads index 14, which is 20120.
    return texts[id - 1];
  }
  static constexpr bool isRequiredId(Id id) {
    // Depends on the enum's order: the range covers ids 20 to 24.
    return (id >= GroundUnits && id <= Angle) || id == NumSubRegions;
  }

 private:
  DtedPropertyId id_;
};
