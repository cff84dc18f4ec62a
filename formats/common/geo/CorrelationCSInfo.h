#pragma once

#include <cstdint>
#include <optional>

#include "core/base/StringBuffer.h"

/// Coordinate systems as the geo-referenced formats name them, and their EPSG codes.
class CorrelationCSInfo {
 public:
  enum ReferenceDatum : std::int32_t {
    UnknownDatum = 0,
    NAD27 = 1,
    NAD83 = 2,
    WGS72 = 3,
    WGS84 = 4,
    OldHawaiian = 5,
    PuertoRico = 6,
  };
  enum ReferenceSystem : std::int32_t {
    UnknownSystem = 0,
    Geographic = 1,
    UTM = 2,
    StatePlane = 3,
  };
  /// In look-ups an unspecified hemisphere matches both.
  enum UTM_Hemisphere : std::int32_t {
    UnspecifiedHemisphere = 0,
    North = 1,
    South = 2,
  };
  /// 0 none, else a zone from 1 to `numStatePlaneZones`. The formats name them by USGS
  /// number.
  enum StatePlaneZone : std::int32_t { NoStatePlaneZone = 0 };
  static constexpr int numStatePlaneZones = 138;
  enum VerticalDatum : std::int32_t {
    NoVerticalDatum = 0,
    MeanSeaLevel = 1,
    NGVD1929 = 2,
    NAVD1988 = 3,
    EGM96 = 4,
  };

  /// `zone` is a UTM zone or a USGS state-plane number.
  struct HorizontalRow {
    std::int32_t epsg;
    ReferenceDatum datum;
    ReferenceSystem system;
    std::int32_t zone;
    UTM_Hemisphere hemisphere;
  };
  struct VerticalRow {
    std::int32_t epsg;
    VerticalDatum datum;
  };
  struct StatePlaneRow {
    std::int32_t usgsNumber;
    StatePlaneZone zone;
  };

  /// The tables; the counts include a closing row of -1.
  static HorizontalRow const* getHorizontalEPSGMap(int& count);
  static VerticalRow const* getVerticalEPSGMap(int& count);
  static StatePlaneRow const* getStatePlaneZoneMap(int& count);

  // From terms to codes. A code that isn't found is -1, and the answer false.
  static bool getGeographicEPSG(ReferenceDatum datum, int& epsg);
  /// `zone` is a USGS number for state-plane systems.
  static bool getHorizontalEPSG(ReferenceDatum datum, ReferenceSystem system, int zone,
                                UTM_Hemisphere hemisphere, int& epsg);
  static bool getUTM_EPSG(ReferenceDatum datum, int zone, UTM_Hemisphere hemisphere,
                          int& epsg);
  static bool getStatePlaneEPSG(ReferenceDatum datum, StatePlaneZone zone, int& epsg);
  static bool getStatePlaneUSGSNumFromEnum(StatePlaneZone zone, int& usgsNumber);
  static bool getVerticalEPSG(VerticalDatum datum, int& epsg);

  // From codes to terms. Terms that aren't found are 0, zones -1, and the answer false.
  static bool getGeographicEPSGInfo(int epsg, ReferenceDatum& datum);
  static bool getHorizontalEPSGInfo(int epsg, ReferenceDatum& datum,
                                    ReferenceSystem& system, int& zone);
  static bool getUTM_EPSGInfo(int epsg, ReferenceDatum& datum, int& zone,
                              UTM_Hemisphere& hemisphere);
  static bool getStatePlaneEPSGInfo(int epsg, ReferenceDatum& datum,
                                    StatePlaneZone& zone);
  static bool getStatePlaneEnumFromUSGSNum(int usgsNumber, StatePlaneZone& zone);
  static bool getVerticalEPSGInfo(int epsg, VerticalDatum& datum);

  // Texts such as "WGS 84 UTM zone 33 N". Without a text for the datum nothing changes.
  static void getDescGeo(Orvi::StringBuffer& text, ReferenceDatum datum);
  static void getDescUnknown(Orvi::StringBuffer& text, ReferenceDatum datum);
  static void getDescZoneNum(Orvi::StringBuffer& text, ReferenceDatum datum,
                             ReferenceSystem system, int zone);
  static void getDescUTM_NS(Orvi::StringBuffer& text, ReferenceDatum datum, int zone,
                            UTM_Hemisphere hemisphere);
  static void getDescStatePlane(Orvi::StringBuffer& text, ReferenceDatum datum,
                                StatePlaneZone zone);
  /// The one of the above that fits a system with or without a zone number.
  static Orvi::StringBuffer description(ReferenceDatum datum, ReferenceSystem system,
                                        std::optional<int> zone);
  static unsigned int datumResIDLookup(ReferenceDatum datum);
  static unsigned int statePlaneResIDLookup(StatePlaneZone zone);
  static void joinStrings(Orvi::StringBuffer const& first,
                          Orvi::StringBuffer const& second, Orvi::StringBuffer& joined);
};
