#include "formats/DOQ/DoqPropertySetIterator.h"

#include <memory>
#include <optional>
#include <vector>

#include "formats/common/geo/CorrelationCSInfo.h"
#include "formats/common/text/AsciiText.h"
#include "formats/DOQ/DoqHeader.h"
#include "formats/DOQ/DoqProperties.h"

using Orvi::StringBuffer;

namespace {

using Codec = DoqFormatCodec;
using CountGetter = bool (DoqHeader::*)(int&);
using DateGetter = bool (DoqHeader::*)(int&, int&, int&);
using PointGetter = bool (DoqHeader::*)(double&, double&);
using TextGetter = bool (DoqHeader::*)(StringBuffer&);
using TextsGetter = bool (DoqHeader::*)(StringBuffer**, int);

/// The header tells the image's place in two datums.
struct DatumItems {
  Codec::DoqPropertyId id;
  DoqLocal::Text correlationName;
  TextGetter name;
  std::array<PointGetter, 5> points;  // the origin, then the corners
};

constexpr DatumItems primary{
    Codec::PrimaryDatum,
    DoqLocal::PrimaryCorrelationText,
    &DoqHeader::getPrimaryDatumName,
    {&DoqHeader::getPrimaryOrigin, &DoqHeader::getPrimaryNWCorner,
     &DoqHeader::getPrimaryNECorner, &DoqHeader::getPrimarySECorner,
     &DoqHeader::getPrimarySWCorner}};
constexpr DatumItems secondary{
    Codec::SecondaryDatum,
    DoqLocal::SecondaryCorrelationText,
    &DoqHeader::getSecondaryDatumName,
    {&DoqHeader::getSecondaryOrigin, &DoqHeader::getSecondaryNWCorner,
     &DoqHeader::getSecondaryNECorner, &DoqHeader::getSecondarySECorner,
     &DoqHeader::getSecondarySWCorner}};

// In the order of CorrelationCSInfo's numbers, from 1.
constexpr std::string_view datumNames[] = {
    "NAD27", "NAD83", "WGS72", "WGS84", "Old Hawaii Datum", "Puerto Rico Datum"};
constexpr std::string_view systemNames[] = {"Geographic", "UTM", "SPCS"};

template <typename Code>
Code codeOf(std::span<std::string_view const> names, StringBuffer const& name) {
  return static_cast<Code>(CodecSupport::placeAmong(names, name.toUtf8()).value_or(-1) +
                           1);
}

/// Appends a property when the header has all its values.
class ListBuilder {
 public:
  ListBuilder(FormatStreamIo* stream, DoqPropertySetIterator& list)
      : header_(stream), list_(list) {}

  void appendAll() {
    if (auto const states = texts(&DoqHeader::getNumStates, &DoqHeader::getStates);
        !states.empty())
      append(DoqStateList(states));
    if (auto const nations = texts(&DoqHeader::getNumNations, &DoqHeader::getNations);
        !nations.empty())
      append(DoqNationList(nations));
    appendText(Codec::ImageSource, &DoqHeader::getImageSource);
    appendQuadrangle();
    appendText(Codec::Agency, &DoqHeader::getAgency);
    appendText(Codec::Producer, &DoqHeader::getProducer);
    appendText(Codec::ProductionSystem, &DoqHeader::getProductionSystem);
    appendDate(Codec::MetadataDate, &DoqHeader::getMetadataDate);
    appendDate(Codec::SourceDEMDate, &DoqHeader::getSourceDEMDate);
    if (int year = 0, month = 0; header_.getStandardVersion(year, month))
      append(DoqDateProperty(Codec::StandardVersion, year, month));
    appendText(Codec::CoordinateSystem, &DoqHeader::getCoordinateSystem);
    if (int zone = 0; header_.getCoordinateZone(zone))
      append(DoqIntProperty(Codec::CoordinateZone, zone));
    appendDatum(primary);
    appendSourceImages();
    appendCorrelations();
    appendDatum(secondary);
    if (double error = 0; header_.getAccuracy(error))
      append(DoqDoubleProperty(Codec::Accuracy, error));
  }

 private:
  void append(Orvi::FormatCodecPropertyInterface const& property) {
    list_.appendProperty(&property);
  }

  /// None when a record of the keyword has no value.
  std::vector<StringBuffer> texts(CountGetter getCount, TextsGetter getTexts) {
    int count = 0;
    (header_.*getCount)(count);
    std::vector<StringBuffer*> slots(count);
    bool const isWhole = (header_.*getTexts)(slots.data(), count);
    std::vector<std::unique_ptr<StringBuffer>> const owned(slots.begin(), slots.end());
    std::vector<StringBuffer> values;
    if (isWhole)
      for (auto const& text : owned) values.push_back(*text);
    return values;
  }

  void appendText(Codec::DoqPropertyId id, TextGetter get) {
    if (StringBuffer text; (header_.*get)(text)) append(DoqStringProperty(id, text));
  }

  void appendDate(Codec::DoqPropertyId id, DateGetter get) {
    if (DoqHeader::ImageDate date{}; (header_.*get)(date.year, date.month, date.day))
      append(DoqDateProperty(id, date));
  }

  void appendQuadrangle() {
    StringBuffer name, quadrant;
    DoqInternalLatLong::Angle north, south, east, west;
    DoqHeader::ImageDate date{};
    header_.getQuadrant(quadrant);
    if (header_.getQuadrangleName(name) &&
        header_.getNorthLatitude(north.degrees, north.minutes, north.seconds) &&
        header_.getSouthLatitude(south.degrees, south.minutes, south.seconds) &&
        header_.getEastLongitude(east.degrees, east.minutes, east.seconds) &&
        header_.getWestLongitude(west.degrees, west.minutes, west.seconds) &&
        header_.getProductionDate(date.year, date.month, date.day))
      append(DoqQuadrangle(name, quadrant, {DoqLocal::NorthwestText, north, west},
                           {DoqLocal::SoutheastText, south, east}, date));
  }

  void appendDatum(DatumItems const& items) {
    StringBuffer name;
    if (!(header_.*items.name)(name)) return;
    DoqInternalDatum::Points points;
    for (std::size_t i = 0; i < points.size(); ++i)
      if (!(header_.*items.points[i])(points[i].x, points[i].y)) return;
    append(DoqInternalDatum(items.id, name, points));
  }

  void appendSourceImages() {
    auto const identifiers =
        texts(&DoqHeader::getNumSourceImageIds, &DoqHeader::getSourceImageId);
    int count = 0;
    if (identifiers.empty() || !header_.getNumSourceImageDates(count)) return;
    std::vector<DoqHeader::ImageDate> dates(count);
    if (header_.getSourceImageDate(dates.data(), count))
      append(DoqInternalImageIdList(identifiers, dates));
  }

  void appendCorrelations() {
    auto first = correlation(primary);
    if (!first) return;
    append(*first);
    auto second = correlation(secondary);
    if (!second) return;
    DoqCorrelationSet both;
    both.appendProperty(&*first);
    both.appendProperty(&*second);
    append(both);
  }

  std::optional<DoqCorrelation> correlation(DatumItems const& items) {
    double resolution = 0, left = 0, top = 0;
    int rows = 0, columns = 0;
    StringBuffer units;
    if (!header_.getResolution(resolution) || !header_.getResolutionUnits(units) ||
        !(header_.*items.points[0])(left, top) || !header_.getImageSize(rows, columns))
      return std::nullopt;
    DoqCorrelation place(items.correlationName);
    place.setInsertionPoint({left, top - rows * resolution, 0.0});
    place.setResolution({resolution, resolution});
    if (CodecSupport::equalsIgnoringCase(units.toUtf8(), "METERS"))
      place.setResolutionUnits(DoqCorrelation::Metres);

    StringBuffer datum, system;
    int zone = 0;
    if ((header_.*items.name)(datum) && header_.getCoordinateSystem(system) &&
        header_.getCoordinateZone(zone))
      place.setCoordinateSystemDescription(CorrelationCSInfo::description(
          codeOf<CorrelationCSInfo::ReferenceDatum>(datumNames, datum),
          codeOf<CorrelationCSInfo::ReferenceSystem>(systemNames, system), zone));
    return place;
  }

  DoqHeader header_;
  DoqPropertySetIterator& list_;
};

}  // namespace

DoqPropertySetIterator* DoqPropertySetIterator::createIterator(FormatStreamIo* stream) {
  auto list = std::make_unique<DoqPropertySetIterator>();
  ListBuilder(stream, *list).appendAll();
  return list.release();
}
