/*
 * Translates between EPSG codes and datum, system and zone, and builds readable descriptions of
 * them. Everything rests on constant tables made at compile time from the list of state-plane
 * zones and some ranges of UTM codes. Look-ups in both directions scan these tables from the front
 * and take the first match, so the order of the rows is part of the behaviour. The descriptions
 * join a datum text and a system text, whose resource numbers are computed from the enum values.
 */
#include "formats/common/geo/CorrelationCSInfo.h"

#include <array>
#include <string>

#include "formats/common/CodecSupport.h"
#include "formats/common/text/FormatString.h"

namespace {

using Info = CorrelationCSInfo;

/// A state-plane zone by its USGS number, and its EPSG codes on NAD27 and NAD83, 0 for
/// none. The row number is the zone's StatePlaneZone, less one.
struct Zone {
  // 16 bits are enough: the largest code in the table is 32161.
  std::int16_t usgsNumber;
  std::int16_t nad27, nad83;
};

// The order is fixed: a row's place gives its StatePlaneZone and the number of its name text.
// Moving or inserting a row would shift both for all rows behind it. Zones 1702 and 1703 share
// their codes, so 26782 is read back as 1702.
constexpr Zone zones[] = {
    {101, 26729, 26929},  {102, 26730, 26930},  {5001, 26731, 26931},
    {5002, 26732, 26932}, {5003, 26733, 26933}, {5004, 26734, 26934},
    {5005, 26735, 26935}, {5006, 26736, 26936}, {5007, 26737, 26937},
    {5008, 26738, 26938}, {5009, 26739, 26939}, {5010, 26740, 26940},
    {201, 26748, 26948},  {202, 26749, 26949},  {203, 26750, 26950},
    {301, 26751, 26951},  {302, 26752, 26952},  {401, 26741, 26941},
    {402, 26742, 26942},  {403, 26743, 26943},  {404, 26744, 26944},
    {405, 26745, 26945},  {406, 26746, 26946},  {407, 26747, 0},
    {501, 26753, 26953},  {502, 26754, 26954},  {503, 26755, 26955},
    {600, 26756, 26956},  {700, 26757, 26957},  {901, 26758, 26958},
    {902, 26759, 26959},  {903, 26760, 26960},  {1001, 26766, 26966},
    {1002, 26767, 26967}, {5101, 0, 26961},     {5102, 0, 26962},
    {5103, 0, 26963},     {5104, 0, 26964},     {5105, 0, 26965},
    {1101, 26768, 26968}, {1102, 26769, 26969}, {1103, 26770, 26970},
    {1201, 26771, 26971}, {1202, 26772, 26972}, {1301, 26773, 26973},
    {1302, 26774, 26974}, {1401, 26775, 26975}, {1402, 26776, 26976},
    {1501, 26777, 26977}, {1502, 26778, 26978}, {1601, 26779, 26979},
    {1602, 26780, 26980}, {1701, 26781, 26981}, {1702, 26782, 26982},
    {1703, 26782, 26982}, {1801, 26783, 26983}, {1802, 26784, 26984},
    {1900, 26785, 26985}, {2001, 26786, 26986}, {2002, 26787, 26987},
    {2101, 26801, 0},     {2102, 26802, 0},     {2103, 26803, 0},
    {2111, 26811, 26988}, {2112, 26812, 26989}, {2113, 26813, 26990},
    {2201, 26791, 26991}, {2202, 26792, 26992}, {2203, 26793, 26993},
    {2301, 26794, 26994}, {2302, 26795, 26995}, {2401, 26796, 26996},
    {2402, 26797, 26997}, {2403, 26798, 26998}, {2501, 32001, 0},
    {2502, 32002, 0},     {2503, 32003, 0},     {2500, 0, 32100},
    {2601, 32005, 0},     {2602, 32006, 0},     {2600, 0, 32104},
    {2701, 32007, 32107}, {2702, 32008, 32108}, {2703, 32009, 32109},
    {2800, 32010, 32110}, {2900, 32011, 32111}, {3001, 32012, 32112},
    {3002, 32013, 32113}, {3003, 32014, 32114}, {3101, 32015, 32115},
    {3102, 32016, 32116}, {3103, 32017, 32117}, {3104, 32018, 32118},
    {3200, 32019, 32119}, {3301, 32020, 32120}, {3302, 32021, 32121},
    {3401, 32022, 32122}, {3402, 32023, 32123}, {3501, 32024, 32124},
    {3502, 32025, 32125}, {3601, 32026, 32126}, {3602, 32027, 32127},
    {3701, 32028, 32128}, {3702, 32029, 32129}, {3800, 32030, 32130},
    {3901, 32031, 0},     {3902, 32033, 0},     {3900, 0, 32133},
    {4001, 32034, 32134}, {4002, 32035, 32135}, {4100, 32036, 32136},
    {4201, 32037, 32137}, {4202, 32038, 32138}, {4203, 32039, 32139},
    {4204, 32040, 32140}, {4205, 32041, 32141}, {4301, 32042, 32142},
    {4302, 32043, 32143}, {4303, 32044, 32144}, {4400, 32045, 32145},
    {4501, 32046, 32146}, {4502, 32047, 32147}, {4601, 32048, 32148},
    {4602, 32049, 32149}, {4701, 32050, 32150}, {4702, 32051, 32151},
    {4801, 32052, 32152}, {4802, 32053, 32153}, {4803, 32054, 32154},
    {4901, 32055, 32155}, {4902, 32056, 32156}, {4903, 32057, 32157},
    {4904, 32058, 32158}, {5201, 0, 0},         {5202, 0, 0},
    {5200, 0, 32161},     {5300, 0, 0},         {5400, 0, 0},
};
// statePlaneResIDLookup takes this number as its upper limit, so table and constant have to grow
// together.
static_assert(std::size(zones) == Info::numStatePlaneZones);

constexpr auto horizontalRows = [] {
  // The 551 rows are 10 geographic, 282 UTM and 258 state-plane ones and the closing row. A change
  // to the zones or ranges changes this sum.
  std::array<Info::HorizontalRow, 551> rows{};
  std::size_t count = 0;
  auto const add = [&](int epsg, Info::ReferenceDatum datum, Info::ReferenceSystem system,
                       int zone, Info::UTM_Hemisphere hemisphere) {
    rows[count++] = {epsg, datum, system, zone, hemisphere};
  };
  auto const addGeographic = [&](int epsg, Info::ReferenceDatum datum) {
    add(epsg, datum, Info::Geographic, 0, Info::UnspecifiedHemisphere);
  };
  // UTM codes run in step with the zones: 32600 + 33 gives 32633 for zone 33 north on WGS 84.
  auto const addUtm = [&](int epsgOfZone0, Info::ReferenceDatum datum, int first,
                          int last, Info::UTM_Hemisphere hemisphere) {
    for (int zone = first; zone <= last; ++zone)
      add(epsgOfZone0 + zone, datum, Info::UTM, zone, hemisphere);
  };
  // A 0 in the zone table means no code on that datum and adds no row. North is only a filler
  // here, since look-ups ignore the hemisphere of state-plane rows.
  auto const addStatePlane = [&](int epsg, Info::ReferenceDatum datum, int usgsNumber) {
    if (epsg != 0) add(epsg, datum, Info::StatePlane, usgsNumber, Info::North);
  };

  // The first row of a datum is the one that look-ups give.
  addGeographic(4135, Info::OldHawaiian);
  addGeographic(4139, Info::PuertoRico);
  // Three geographic codes stand for NAD83. This one is the answer for the datum, while 4152 and
  // 4617 are only recognised when read.
  addGeographic(4269, Info::NAD83);
  addGeographic(4152, Info::NAD83);
  addGeographic(4267, Info::NAD27);
  addGeographic(4322, Info::WGS72);
  addGeographic(4326, Info::WGS84);
  addGeographic(4608, Info::NAD27);
  addGeographic(4609, Info::NAD27);
  addGeographic(4617, Info::NAD83);

  addUtm(26700, Info::NAD27, 3, 22, Info::North);
  addUtm(26900, Info::NAD83, 3, 23, Info::North);
  // North comes before south, so a look-up without a hemisphere gives the northern code.
  addUtm(32200, Info::WGS72, 1, 60, Info::North);
  addUtm(32300, Info::WGS72, 1, 60, Info::South);
  addUtm(32600, Info::WGS84, 1, 60, Info::North);
  addUtm(32700, Info::WGS84, 1, 60, Info::South);

  for (Zone const& zone : zones) {
    addStatePlane(zone.nad27, Info::NAD27, zone.usgsNumber);
    // A second code for the same zone. Coming after 32036, it is understood when read but never
    // given as an answer.
    if (zone.usgsNumber == 4100) addStatePlane(2204, Info::NAD27, 4100);
    // These zones have codes on the old Hawaiian datum too: 5103 gets 3563.
    if (zone.usgsNumber >= 5101 && zone.usgsNumber <= 5105)
      addStatePlane(3561 + zone.usgsNumber - 5101, Info::OldHawaiian, zone.usgsNumber);
  }
  addUtm(3900, Info::PuertoRico, 20, 20, Info::North);
  addStatePlane(3991, Info::PuertoRico, 5201);
  addStatePlane(3992, Info::PuertoRico, 5202);
  addStatePlane(2155, Info::PuertoRico, 5300);
  for (Zone const& zone : zones) {
    addStatePlane(zone.nad83, Info::NAD83, zone.usgsNumber);
    // As with 2204 above, 26979 stays the answer for zone 1601, and 2205 is only recognised.
    if (zone.usgsNumber == 1601) addStatePlane(2205, Info::NAD83, 1601);
  }
  // The closing row ends the table for callers of getHorizontalEPSGMap. A look-up of code -1 lands
  // on it and reads only unknown terms, so it fails like any other unknown code.
  add(-1, Info::UnknownDatum, Info::UnknownSystem, -1, Info::UnspecifiedHemisphere);
  // Too few rows would leave empty ones, too many don't compile.
  if (count != rows.size()) throw "rows are missing";
  return rows;
}();

// The closing row pairs -1 with NoVerticalDatum, so asking for either finds it and fails.
constexpr Info::VerticalRow verticalRows[] = {{5100, Info::MeanSeaLevel},
                                              {5102, Info::NGVD1929},
                                              {5103, Info::NAVD1988},
                                              {5773, Info::EGM96},
                                              {-1, Info::NoVerticalDatum}};

// Zone values start at 1, as 0 is NoStatePlaneZone: the first row pairs 101 with zone 1. The extra
// last row pairs -1 with no zone.
constexpr auto statePlaneRows = [] {
  std::array<Info::StatePlaneRow, Info::numStatePlaneZones + 1> rows{};
  for (std::size_t i = 0; i < std::size(zones); ++i)
    rows[i] = {zones[i].usgsNumber, static_cast<Info::StatePlaneZone>(i + 1)};
  rows.back() = {-1, Info::NoStatePlaneZone};
  return rows;
}();

/// The first row that matches, or null.
template <typename Rows, typename Matches>
auto const* firstRow(Rows const& rows, Matches matches) {
  // Among several matching rows the earliest wins.
  for (auto const& row : rows)
    if (matches(row)) return &row;
  // Both returns have to give the same type for `auto`, which a bare nullptr would not.
  return static_cast<decltype(&*std::begin(rows))>(nullptr);
}

// No row and a row with code -1 count alike as not found.
bool answerCode(Info::HorizontalRow const* row, int& epsg) {
  epsg = row ? row->epsg : -1;
  return epsg != -1;
}

Info::HorizontalRow const* rowOf(int epsg) {
  return firstRow(horizontalRows, [&](auto const& row) { return row.epsg == epsg; });
}

// The gaps in the numbering matter: datum names follow UnknownDatumText, at 15111 to 15116, and
// zone names run from 15400 to 15537, each number computed from an enum value.
enum Text : unsigned int {
  UnknownDatumText = 15110,
  GeographicText = 15300,
  UnknownSystemText = 15301,
  OtherZoneText = 15302,
  UtmZoneText = 15303,
  UtmNorthText = 15304,
  UtmSouthText = 15305,
  StatePlaneNumberText = 15306,
  FirstStatePlaneNameText = 15400,
};

// If there is no name for the datum, `text` keeps what it held before.
void describe(Orvi::StringBuffer& text, Info::ReferenceDatum datum,
              Orvi::StringBuffer const& system) {
  Orvi::StringBuffer const name = CodecSupport::codecText(Info::datumResIDLookup(datum));
  if (!name.isZero()) Info::joinStrings(name, system, text);
}

// The text loaded is a pattern whose variable 1 takes the zone. `text` serves first as that
// pattern and then as the result.
Orvi::StringBuffer withZone(unsigned int textNumber, int zone) {
  Orvi::StringBuffer text = CodecSupport::codecText(textNumber);
  FormatString format;
  format.setFormat(text);
  format.substituteVariable(1, zone);
  format.getString(text);
  return text;
}

}  // namespace

// The pointer leads to a constant table that lives as long as the program; the caller doesn't free
// it. The count is 551.
Info::HorizontalRow const* Info::getHorizontalEPSGMap(int& count) {
  count = static_cast<int>(std::size(horizontalRows));
  return std::data(horizontalRows);
}

Info::VerticalRow const* Info::getVerticalEPSGMap(int& count) {
  count = static_cast<int>(std::size(verticalRows));
  return std::data(verticalRows);
}

// The count is 139, one more than numStatePlaneZones.
Info::StatePlaneRow const* Info::getStatePlaneZoneMap(int& count) {
  count = static_cast<int>(std::size(statePlaneRows));
  return std::data(statePlaneRows);
}

// NAD83 gives 4269 and WGS84 gives 4326.
bool Info::getGeographicEPSG(ReferenceDatum datum, int& epsg) {
  return getHorizontalEPSG(datum, Geographic, 0, UnspecifiedHemisphere, epsg);
}

// WGS84, UTM and zone 33 give 32733 for South, but 32633 for North or an unspecified hemisphere.
// NAD27, StatePlane and 4100 give 32036, the first of two fitting rows.
bool Info::getHorizontalEPSG(ReferenceDatum datum, ReferenceSystem system, int zone,
                             UTM_Hemisphere hemisphere, int& epsg) {
  return answerCode(firstRow(horizontalRows,
                             [&](HorizontalRow const& row) {
                               if (row.datum != datum || row.system != system)
                                 return false;
                               // Zone and hemisphere are ignored for geographic systems, so
                               // callers may pass anything there.
                               if (system == Geographic) return true;
                               // Keeps an unknown system from matching the closing row.
                               if (system != UTM && system != StatePlane) return false;
                               return row.zone == zone &&
                                      (system == StatePlane ||
                                       row.hemisphere == hemisphere ||
                                       hemisphere == UnspecifiedHemisphere);
                             }),
                    epsg);
}

bool Info::getUTM_EPSG(ReferenceDatum datum, int zone, UTM_Hemisphere hemisphere,
                       int& epsg) {
  return getHorizontalEPSG(datum, UTM, zone, hemisphere, epsg);
}

// Goes by way of the USGS number: zone 1 becomes 101, which gives 26729 on NAD27.
bool Info::getStatePlaneEPSG(ReferenceDatum datum, StatePlaneZone zone, int& epsg) {
  int usgsNumber;
  // The answer needn't be checked: a zone that isn't found gives -1, which no state-plane row
  // carries, so the next look-up fails as well.
  getStatePlaneUSGSNumFromEnum(zone, usgsNumber);
  return getHorizontalEPSG(datum, StatePlane, usgsNumber, UnspecifiedHemisphere, epsg);
}

// Zone 3 gives 5001, the third row of the zone table.
bool Info::getStatePlaneUSGSNumFromEnum(StatePlaneZone zone, int& usgsNumber) {
  auto const* row =
      firstRow(statePlaneRows, [&](auto const& r) { return r.zone == zone; });
  usgsNumber = row ? row->usgsNumber : -1;
  return usgsNumber != -1;
}

bool Info::getVerticalEPSG(VerticalDatum datum, int& epsg) {
  auto const* row =
      firstRow(verticalRows, [&](auto const& r) { return r.datum == datum; });
  epsg = row ? row->epsg : -1;
  return epsg != -1;
}

// The row's system isn't looked at, so a projected code gives its datum too: 32633 yields WGS84.
bool Info::getGeographicEPSGInfo(int epsg, ReferenceDatum& datum) {
  auto const* row = rowOf(epsg);
  datum = row ? row->datum : UnknownDatum;
  return datum != UnknownDatum;
}

// Geographic rows have zone 0, not -1, and so pass the last test: 4326 gives WGS84, Geographic and
// 0.
bool Info::getHorizontalEPSGInfo(int epsg, ReferenceDatum& datum, ReferenceSystem& system,
                                 int& zone) {
  auto const* row = rowOf(epsg);
  datum = row ? row->datum : UnknownDatum;
  system = row ? row->system : UnknownSystem;
  zone = row ? row->zone : -1;
  return datum != UnknownDatum && system != UnknownSystem && zone != -1;
}

// 32733 gives WGS84, zone 33 and South.
bool Info::getUTM_EPSGInfo(int epsg, ReferenceDatum& datum, int& zone,
                           UTM_Hemisphere& hemisphere) {
  auto const* row = rowOf(epsg);
  datum = row ? row->datum : UnknownDatum;
  zone = row ? row->zone : -1;
  hemisphere = row ? row->hemisphere : UnspecifiedHemisphere;
  return datum != UnknownDatum && zone != -1;
}

// 26930 leads to NAD83 and USGS number 102, which is zone 2. On failure both results are reset, so
// that a datum is never given without its zone.
bool Info::getStatePlaneEPSGInfo(int epsg, ReferenceDatum& datum, StatePlaneZone& zone) {
  auto const* row = rowOf(epsg);
  datum = row ? row->datum : UnknownDatum;
  // This also turns away geographic and UTM codes: their zones, 0 to 60, lie below the smallest
  // USGS number, 101.
  if (getStatePlaneEnumFromUSGSNum(row ? row->zone : -1, zone) && datum != UnknownDatum)
    return true;
  datum = UnknownDatum;
  zone = NoStatePlaneZone;
  return false;
}

// -1 finds the closing row and fails through its NoStatePlaneZone.
bool Info::getStatePlaneEnumFromUSGSNum(int usgsNumber, StatePlaneZone& zone) {
  auto const* row =
      firstRow(statePlaneRows, [&](auto const& r) { return r.usgsNumber == usgsNumber; });
  zone = row ? row->zone : NoStatePlaneZone;
  return zone != NoStatePlaneZone;
}

bool Info::getVerticalEPSGInfo(int epsg, VerticalDatum& datum) {
  auto const* row = firstRow(verticalRows, [&](auto const& r) { return r.epsg == epsg; });
  datum = row ? row->datum : NoVerticalDatum;
  return datum != NoVerticalDatum;
}

void Info::getDescGeo(Orvi::StringBuffer& text, ReferenceDatum datum) {
  describe(text, datum, CodecSupport::codecText(GeographicText));
}

void Info::getDescUnknown(Orvi::StringBuffer& text, ReferenceDatum datum) {
  describe(text, datum, CodecSupport::codecText(UnknownSystemText));
}

// `zone` goes into the text as it is, so for state-plane systems it is the USGS number, not a
// StatePlaneZone.
void Info::getDescZoneNum(Orvi::StringBuffer& text, ReferenceDatum datum,
                          ReferenceSystem system, int zone) {
  describe(text, datum,
           withZone(system == UTM          ? UtmZoneText
                    : system == StatePlane ? StatePlaneNumberText
                                           : OtherZoneText,
                    zone));
}

// With an unspecified hemisphere the text names the zone alone.
void Info::getDescUTM_NS(Orvi::StringBuffer& text, ReferenceDatum datum, int zone,
                         UTM_Hemisphere hemisphere) {
  describe(text, datum,
           withZone(hemisphere == North   ? UtmNorthText
                    : hemisphere == South ? UtmSouthText
                                          : UtmZoneText,
                    zone));
}

// Unlike getDescZoneNum this gives the zone's name, not its number. A zone out of range is
// described as an unknown system.
void Info::getDescStatePlane(Orvi::StringBuffer& text, ReferenceDatum datum,
                             StatePlaneZone zone) {
  describe(text, datum, CodecSupport::codecText(statePlaneResIDLookup(zone)));
}

Orvi::StringBuffer Info::description(ReferenceDatum datum, ReferenceSystem system,
                                     std::optional<int> zone) {
  Orvi::StringBuffer text;
  // A geographic system needs no zone, and one passed in is ignored. UTM or state plane without a
  // zone falls through to the text for unknown systems.
  if (system == Geographic)
    getDescGeo(text, datum);
  else if (zone && (system == UTM || system == StatePlane))
    getDescZoneNum(text, datum, system, *zone);
  else
    getDescUnknown(text, datum);
  return text;
}

unsigned int Info::datumResIDLookup(ReferenceDatum datum) {
  // Relies on the datums being numbered without gaps from NAD27 to PuertoRico. NAD83 gives 15112,
  // and anything outside gives 15110.
  bool const known = datum >= NAD27 && datum <= PuertoRico;
  return UnknownDatumText + (known ? static_cast<unsigned int>(datum) : 0);
}

unsigned int Info::statePlaneResIDLookup(StatePlaneZone zone) {
  int const number = zone;
  if (number < 1 || number > numStatePlaneZones) return UnknownSystemText;
  // Zone 1 gives 15400 and zone 138 gives 15537.
  return FirstStatePlaneNameText - 1 + static_cast<unsigned int>(number);
}

void Info::joinStrings(Orvi::StringBuffer const& first, Orvi::StringBuffer const& second,
                       Orvi::StringBuffer& joined) {
  // The whole string is built before it is assigned, so `joined` may be the same object as `first`
  // or `second`.
  joined = Orvi::StringBuffer::fromWide(first.toWide() + L' ' + second.toWide());
}
