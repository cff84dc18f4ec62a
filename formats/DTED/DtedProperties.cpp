/*
 * Turns a parsed DTED header into the list of properties that the codec publishes.
 * createIterator() appends the header's values in three groups, then adds the properties for
 * transparency, void value, sample format and geographic placement. createCorrelation() computes
 * that placement from the raster bounds and the header. The header's angles and distances are in
 * arc-seconds; resolutions and angles are converted on the way, while the latitude and longitude
 * properties stay in seconds.
 */
#include "formats/DTED/DtedProperties.h"

#include <memory>
#include <numbers>

#include "formats/common/geo/CorrelationCSInfo.h"
#include "formats/common/text/AsciiText.h"
#include "formats/DTED/DTEDDataSet.h"

namespace {

using Id = DtedProperty;
using Appender = CodecSupport::HeaderAppender<DtedProperty>;

// Dividing by it turns arc-seconds into degrees: a 30-second interval becomes about 0.00833.
constexpr double secondsPerDegree = 3600;

void appendIdentity(Appender& list, DTEDHeader const& header) {
  auto const appendDate = [&](Id::Id id, DTEDDate const& date) {
    // The day is left out, since the header's dates have none.
    list.AppendDateProp(id, date.year, date.month);
  };
  list.AppendStringProp(Id::AccuracyCode, header.accuracyCode());
  list.AppendStringProp(Id::SecurityCode, header.securityCode());
  list.AppendStringProp(Id::ProductLevel, header.productLevel());
  list.AppendStringProp(Id::DataEdition, header.dataEditNumber());
  list.AppendStringProp(Id::MatchMergeVersion, header.matchMergeVersion());
  appendDate(Id::MaintenanceDate, header.maintenaceDate());
  appendDate(Id::MatchMergeDate, header.matchMergeDate());
  list.AppendStringProp(Id::MaintenanceCode, header.maintenanceDescCode());
  list.AppendStringProp(Id::ProducerCode, header.producerCode());
  list.AppendStringProp(Id::ProductSpec, header.productSpec());
  list.AppendStringProp(Id::AmendmentNumber, header.amendmentNumber());
  list.AppendStringProp(Id::ChangeNumber, header.changeNumber());
  appendDate(Id::ProductSpecDate, header.productSpecDate());
  appendDate(Id::CompilationDate, header.compliationDate());
}

void appendGeometry(Appender& list, DTEDHeader const& header) {
  auto const appendPosition = [&](Id::Id id, DTEDGeoCoord const& lat,
                                  DTEDGeoCoord const& lon) {
    // Positions go in as arc-seconds, unlike the resolution and the angle below, which are given
    // in degrees.
    list.AppendLatLonProp(id, lat.toSeconds(), lon.toSeconds());
  };
  appendPosition(Id::SWCorner, header.swCornerLat(), header.swCornerLon());
  appendPosition(Id::NWCorner, header.nwCornerLat(), header.nwCornerLon());
  appendPosition(Id::NECorner, header.neCornerLat(), header.neCornerLon());
  appendPosition(Id::SECorner, header.seCornerLat(), header.seCornerLon());
  appendPosition(Id::Origin, header.originLat(), header.originLon());
  list.AppendPointProp(Id::XYResolution, header.xResolution() / secondsPerDegree,
                       header.yResolution() / secondsPerDegree);
  // Always arc-seconds and whole metres.
  list.AppendChoices(Id::GroundUnits, {20126, 20127, 20128, 20129}, 20130, 3);
  list.AppendDoubleProp(Id::ZResolution, 1);
  list.AppendChoices(Id::ElevationUnits, {20127, 20128}, 20130, 1);
  list.AppendDoubleProp(Id::Angle, header.angle() / secondsPerDegree);
  list.AppendIntProp(Id::NumColumns, header.numCols());
  list.AppendIntProp(Id::NumRows, header.numRows());
}

void appendQuality(Appender& list, DTEDHeader const& header) {
  list.AppendBoolProp(Id::FullCell, header.isFullCell());
  list.AppendIntProp(Id::DataCoverage, header.dataCoverage());
  list.AppendIntProp(Id::AbsoluteHorizontalAccuracy, header.absoluteHoriAccuracy());
  list.AppendIntProp(Id::AbsoluteVerticalAccuracy, header.absoluteVertAccuracy());
  list.AppendIntProp(Id::RelativeHorizontalAccuracy, header.relativeHoriAccuracy());
  list.AppendIntProp(Id::RelativeVerticalAccuracy, header.relativeVertAccuracy());
  list.AppendBoolProp(Id::SubRegionAccuracy, header.hasSubRegionAccuracy());
  list.AppendIntProp(Id::NumSubRegions, header.numOfSubRegions());
  list.AppendStringProp(Id::VerticalDatum, header.verticalDatum());
  list.AppendStringProp(Id::HorizontalDatum, header.horizontalDatum());
}

}  // namespace

DtedTransparency::DtedTransparency()
    : CodecProperty({.nameText = 20110, .descriptionText = 20111, .isRequired = true},
                    DtedProperty(TransparencyId), KeyColors) {
  // The conversion carries the sign of a negative value into the upper bits: -1 would become
  // 0xFFFFFFFF, not 0x0000FFFF. The key therefore equals a 16-bit sample only when that sample is
  // widened with its sign.
  auto const key = static_cast<unsigned int>(DTEDDataSet::voidElevValue());
  setKeyColors(1, &key);
}

DtedVoidData::DtedVoidData()
    : CodecProperty({.nameText = 20191, .descriptionText = 20192, .isRequired = true},
                    DtedProperty(VoidDataId)) {
  setDataType(ShortType);
  // The braces reject a narrowing conversion at compile time, and the short matches the type
  // declared just above.
  setValue(short{DTEDDataSet::voidElevValue()});
}

DtedSampleFormat::DtedSampleFormat(SampleFormat format)
    : CodecProperty({20108, 20109, CorrelationUsage}, DtedProperty(SampleFormatId),
                    format) {}

DtedCorrelation::DtedCorrelation()
    : CodecProperty({20106, 20107, CorrelationUsage, true}, DtedProperty(CorrelationId)) {
  // createCorrelation() has to supply its resolution in degrees to fit this unit.
  resolutionUnits_ = Degrees;
  verticalUnits_ = Metres;
}

DtedCorrelation* DtedCorrelation::createCorrelation(DTEDDataSet const* dataSet) {
  if (!dataSet || !dataSet->isValid()) return nullptr;
  DTEDHeader const& header = *dataSet->header();
  // The unique_ptr frees the object if a later step throws; release() at the end hands it to the
  // caller.
  auto place = std::make_unique<DtedCorrelation>();
  double west, south, east, north;
  dataSet->rasterBounds(west, south, east, north);
  // The anchor is the south-west corner of the raster bounds, not the origin given in the header.
  place->setInsertionPoint({west / secondsPerDegree, south / secondsPerDegree, 0.0});
  place->setResolution(
      {header.xResolution() / secondsPerDegree, header.yResolution() / secondsPerDegree});
  // Rotation is passed in radians here, though the angle property uses degrees: 5400 seconds are
  // 1.5 degrees, or about 0.0262.
  place->setRotation(header.angle() / secondsPerDegree * std::numbers::pi / 180);
  place->takeDatums(header.horizontalDatum(), header.verticalDatum());
  place->setImageSize({header.numCols(), header.numRows()});
  return place.release();
}

// Translates the datum texts, matched without regard to case, into a description and EPSG codes. A
// text it doesn't recognise leaves the corresponding code as it was.
void DtedCorrelation::takeDatums(char const* horizontal, char const* vertical) {
  using Info = CorrelationCSInfo;
  // An unrecognised horizontal datum still yields a description, which is why the flag is set
  // before the test.
  hasSystemDescription_ = true;
  if (CodecSupport::equalsIgnoringCase(horizontal, "WGS84")) {
    Info::getDescGeo(systemDescription_, Info::WGS84);
    Info::getGeographicEPSG(Info::WGS84, horizontalEpsgCode_);
  } else {
    Info::getDescUnknown(systemDescription_, Info::UnknownDatum);
  }
  // The vertical datum affects only its code and adds nothing to the description.
  if (CodecSupport::equalsIgnoringCase(vertical, "MSL"))
    Info::getVerticalEPSG(Info::MeanSeaLevel, verticalEpsgCode_);
  else if (CodecSupport::equalsIgnoringCase(vertical, "E96"))
    Info::getVerticalEPSG(Info::EGM96, verticalEpsgCode_);
}

DtedPropertySetIterator* DtedPropertySetIterator::createIterator(
    DTEDDataSet const* dataSet) {
  auto properties = std::make_unique<DtedPropertySetIterator>();
  // Without a valid header there is nothing to append, but callers still get a list, never null.
  if (!dataSet || !dataSet->isValid()) return properties.release();
  Appender list(*properties);
  appendIdentity(list, *dataSet->header());
  appendGeometry(list, *dataSet->header());
  appendQuality(list, *dataSet->header());
  list.append(DtedTransparency());
  list.append(DtedVoidData());
  list.append(DtedSampleFormat(DtedSampleFormat::SignedInteger));
  // createCorrelation() can't return null here, because the same validity test has already passed
  // above.
  list.append(*CodecSupport::Property(DtedCorrelation::createCorrelation(dataSet)));
  return properties.release();
}
