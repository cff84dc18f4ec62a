/*
 * Converts between a DEM header and a place on the map, both ways. createCorrelation() takes
 * units, position and resolution from a data set, and takeSystem() adds the coordinate system;
 * describe() and describeSystem() put the same things into a header being filled. The tables link
 * header codes to terms, read by termOf() one way and codeOf() the other. Header corners are
 * centres of cells while the insertion point is the outer corner of a cell, so one direction
 * subtracts half a cell and the other adds it.
 */
#include "formats/DEM/DemCorrelation.h"

#include <algorithm>
#include <cmath>
#include <memory>

#include "formats/common/geo/CorrelationCSInfo.h"
#include "formats/DEM/DEMDataSet.h"
#include "formats/DEM/DEMHeaderBuilder.h"

namespace {

using Info = CorrelationCSInfo;
using Correlation = Orvi::FormatCodecCorrelation;

// Each by its code in the header.
constexpr Correlation::Units units[] = {Correlation::Radians, Correlation::SurveyFeet,
                                        Correlation::Metres, Correlation::ArcSeconds};
// The place in a table is the code, so entries can't be reordered or inserted without changing
// what files mean.
constexpr Info::ReferenceSystem systems[] = {Info::Geographic, Info::UTM,
                                             Info::StatePlane};
// Place 0 stands for a header without a datum.
constexpr Info::ReferenceDatum datums[] = {
    Info::UnknownDatum, Info::NAD27,       Info::WGS72,     Info::WGS84,
    Info::NAD83,        Info::OldHawaiian, Info::PuertoRico};
constexpr Info::VerticalDatum verticalDatums[] = {
    Info::NoVerticalDatum, Info::MeanSeaLevel, Info::NGVD1929, Info::NAVD1988};
constexpr int numUtmZones = 60;

/// All these terms have 0 for "unknown".
template <typename Term, int count>
Term termOf(Term const (&table)[count], int code) {
  // The datum table has seven entries, so code 7 already gives the unknown datum.
  return code >= 0 && code < count ? table[code] : Term{};
}

/// Without one, a code that the header ignores.
template <typename Code = int, typename Term, int count>
Code codeOf(Term const (&table)[count], Term term) {
  // NAD83 gives 4, its place. For a term not in the table find() returns the end, so the code is
  // the table's size, such as 4 for units, one past the last valid code.
  return static_cast<Code>(std::ranges::find(table, term) - table);
}

}  // namespace

DemCorrelation::DemCorrelation()
    : CodecProperty({19246, 19247, InformationUsage, true}, DemProperty(CorrelationId)) {
  resolutionUnits_ = Metres;
  verticalUnits_ = Metres;
}

DemCorrelation* DemCorrelation::createCorrelation(DEMDataSet const* dataSet) {
  if (!dataSet || !dataSet->header()) return nullptr;
  DEMHeader const& header = *dataSet->header();
  // Held by a unique_ptr so that an exception on the way frees it.
  auto place = std::make_unique<DemCorrelation>();
  place->setResolutionUnits(termOf(units, header.groundUnits()));
  place->setVerticalUnits(termOf(units, header.elevUnits()));

  // Points are the centres of cells.
  double west, south, east, north;
  dataSet->rasterBounds(west, south, east, north);
  // The void value marks bounds that aren't known; the insertion point is then left as
  // constructed. Otherwise a westmost point at 500015 with cells of 30 puts the edge at 500000.
  if (west != DEMProfile::voidValueDouble() && south != DEMProfile::voidValueDouble())
    place->setInsertionPoint(
        {west - 0.5 * header.xResolution(), south - 0.5 * header.yResolution(), 0.0});
  place->setResolution({header.xResolution(), header.yResolution()});
  place->SetVerticalResolution(header.zResolution());
  place->setRotation(header.angle());
  place->takeSystem(header);
  dataSet->rasterSize(place->imageSize_.height, place->imageSize_.width);
  place->setGeoDescription(Orvi::AsciiStringBuffer(header.demDescription()));
  // The caller now owns it.
  return place.release();
}

void DemCorrelation::takeSystem(DEMHeader const& header) {
  auto const datum =
      termOf(datums, header.hasHorizontalDatum() ? header.horizontalDatum() : 0);
  auto const system = termOf(systems, header.groundRefSystem());
  int zone = header.groundRefSystemZone();
  auto hemisphere = Info::UnspecifiedHemisphere;
  Info::StatePlaneZone plane{};
  if (system == Info::Geographic) {
    Info::getDescGeo(systemDescription_, datum);
  } else if (system == Info::UTM && zone < 0 && zone >= -numUtmZones) {
    // A negative UTM zone means the southern hemisphere: -33 becomes zone 33 south. The lookups
    // below take the positive zone and the hemisphere apart.
    zone = -zone;
    hemisphere = Info::South;
    Info::getDescUTM_NS(systemDescription_, datum, zone, hemisphere);
  } else if (system == Info::StatePlane &&
             Info::getStatePlaneEnumFromUSGSNum(zone, plane)) {
    Info::getDescStatePlane(systemDescription_, datum, plane);
  } else if (system != Info::UnknownSystem) {
    // Also takes UTM zones that aren't negative, and state plane numbers that the lookup above
    // doesn't know.
    Info::getDescZoneNum(systemDescription_, datum, system, zone);
  } else {
    Info::getDescUnknown(systemDescription_, datum);
  }

  int code = 0;
  // A code is set only when the lookup succeeds, so systems without one leave the property as it
  // was.
  if (Info::getHorizontalEPSG(datum, system, zone, hemisphere, code))
    setHorizontalEPSGCode(code);
  if (header.hasVerticalDatum() &&
      Info::getVerticalEPSG(termOf(verticalDatums, header.verticalDatum()), code))
    setVerticalEPSGCode(code);
}

void DemCorrelation::describe(DEMHeaderBuilder& header, int rows, int columns) const {
  bool const isInDegrees = resolutionUnits_ == Degrees;
  // The header has no unit for degrees, so they go in as arc-seconds: a cell of 0.01 degrees
  // becomes 36.
  double const factor = isInDegrees ? 3600 : 1;
  auto const groundUnits =
      codeOf<DEMHeader::Units>(units, isInDegrees ? ArcSeconds : resolutionUnits_);
  header.setGroundUnits(groundUnits);
  header.setElevUnits(hasVerticalUnits() ? codeOf<DEMHeader::Units>(units, verticalUnits_)
                                         : groundUnits);
  // With a step of 1 elevations are stored as whole units above the local datum.
  header.setZResolution(1);

  double const width = resolution_.x * scale_.x * factor;
  double const height = resolution_.y * scale_.y * factor;
  // The outermost points, which are the centres of cells.
  double const west = insertionPoint_.x * factor + width / 2;
  double const south = insertionPoint_.y * factor + height / 2;
  // The outermost centres lie one cell less apart than there are columns: from 500015, 100 columns
  // of 30 reach 500015 + 99 * 30 = 502985.
  double const east = west + (columns - 1) * width, north = south + (rows - 1) * height;
  // Else the file couldn't be read again.
  if (width > 0 && height > 0 && std::isfinite(east) && std::isfinite(north))
    header.setXYResolution(width, height);
  // Clockwise from the south-west, the order in which the listing labels the corners.
  header.setCornerPoint(0, west, south);
  header.setCornerPoint(1, west, north);
  header.setCornerPoint(2, east, north);
  header.setCornerPoint(3, east, south);

  if (hasGeoDescription()) header.setDescription(geoDescription_.toUtf8().c_str());
  describeSystem(header);
}

void DemCorrelation::describeSystem(DEMHeaderBuilder& header) const {
  Info::ReferenceDatum datum{};
  Info::ReferenceSystem system{};
  int zone = 0;
  // When the EPSG code isn't recognised, neither horizontal datum nor reference system is set
  // here.
  if (Info::getHorizontalEPSGInfo(horizontalEpsgCode_, datum, system, zone)) {
    auto hemisphere = Info::UnspecifiedHemisphere;
    if (system == Info::UTM)
      Info::getUTM_EPSGInfo(horizontalEpsgCode_, datum, zone, hemisphere);
    header.setHorizontalDatum(codeOf(datums, datum));
    // Puts the hemisphere back into the sign that takeSystem() reads: zone 33 south is stored as
    // -33.
    header.setRefSystem(codeOf<DEMHeader::RefSystem>(systems, system),
                        hemisphere == Info::South ? -zone : zone);
  }
  // Independent of the horizontal system; a code that isn't recognised sets no vertical datum.
  if (Info::VerticalDatum vertical{};
      Info::getVerticalEPSGInfo(verticalEpsgCode_, vertical))
    header.setVerticalDatum(codeOf(verticalDatums, vertical));
}
