// Headers and profiles as text for people.

#include <charconv>
#include <initializer_list>

#include "formats/common/CodecSupport.h"
#include "formats/DEM/DEMDataSet.h"

using std::string;
using std::to_string;

namespace {

string twoDecimals(double value) { return CodecSupport::formatFixed(value, 2); }

/// As printf's "%g".
string shortest(double value) {
  // Six significant digits with sign, point and exponent, such as "-1.23457e-308", take far fewer
  // than 32 characters, so the result's error code needs no check. to_chars writes no terminating
  // zero, so the string is built from the two pointers.
  char text[32];
  return {text,
          std::to_chars(text, std::end(text), value, std::chars_format::general, 6).ptr};
}

/// The name of a code, of those from `first` on.
string nameOf(int code, int first, std::initializer_list<char const*> names,
              string const& otherwise) {
  // The distance from `first` picks the name. With `first` at 1, code 2 gives the second name;
  // code 0, or one past the last name, gives `otherwise`.
  return code >= first && code < first + std::ssize(names) ? names.begin()[code - first]
                                                           : otherwise;
}

// The line end is part of the result, so callers put this last on a line and add none. A number
// that is no unit passes through the cast and comes out as "unknown".
string unitsLine(int units) {
  return DEMHeader::showUnits(static_cast<DEMHeader::Units>(units), true);
}

// Longitude comes first, as x comes before y in the other positions, and the line end is included.
string lonLatLine(DEMGeoCoord const& longitude, DEMGeoCoord const& latitude) {
  return longitude.toString() + " lon   " + latitude.toString() + " lat\n";
}

string identityLines(DEMHeader const& header) {
  string text = string(header.demName()) + '\n' + header.freeText() + '\n';
  // Optional fields are asked for first and leave no line behind when the header lacks them.
  if (header.hasSECornerLatLon())
    text += "SE Corner: " + lonLatLine(header.seCornerLon(), header.seCornerLat());
  if (header.hasSectionIndicator())
    text += string("Section indicator: ") + header.sectionIndicator() + '\n';
  if (header.hasOriginCode())
    text += string("Origin code: ") + header.originCode() + '\n';
  if (header.hasLevelIndicator())
    text += "DEM Level: DEM-" + to_string(header.levelIndicator()) + '\n';
  // Any pattern other than Regular is listed as Random.
  return text + (header.elevPattern() == DEMHeader::Regular ? "Regular" : "Random") +
         " elevation pattern\n";
}

string geometryLines(DEMHeader const& header) {
  // Kept as a number so that a code beyond the three named ones can still be shown.
  int const system = header.groundRefSystem();
  // Both strings end their line themselves, which is why the texts below join them without a '\n'
  // in between.
  string const ground = unitsLine(header.groundUnits());
  string const height = unitsLine(header.elevUnits());
  string text = "Ground reference system: " +
                nameOf(system, 0, {"geographic (lat/lon)", "UTM", "State Plane"},
                       CodecSupport::formatFixed(system, 0, 2)) +
                '\n';
  // A geographic system has no zone to show; its zone is 0 by convention.
  if (system != DEMHeader::Geographic)
    text +=
        "Ground reference system zone: " + to_string(header.groundRefSystemZone()) + '\n';
  text += "Horizontal units: " + ground + "Elevation units: " + height;
  text += "Number of boundary sides: " + to_string(header.numSides()) + "\nCorners:\n";
  // The labels must stay in the header's corner order, 0 to 3, clockwise from the south-west.
  // DemCorrelation::describe() fills the corners in the same order.
  for (int corner = 0; char const* const label : {"SW  ", "NW  ", "NE  ", "SE  "})
    text += label + header.showPosition(header.cornerPoint(corner++));
  text += "Min. elevation: " + twoDecimals(header.minElevation()) + ' ' + height;
  text += "Max. elevation: " + twoDecimals(header.maxElevation()) + ' ' + height;
  text += header.hasAccuracyInfo() ? "Has" : "Does not have";
  text += " accuracy code in Record Type C\n";
  // Resolutions can be small fractions: with two decimals, 0.001 would read as 0.00.
  text += "Horizontal resolution: x = " + shortest(header.xResolution()) +
          ", y = " + shortest(header.yResolution()) + ' ' + ground;
  text += "Vertical resolution: " + shortest(header.zResolution()) + ' ' + height;
  return text + "DEM Size: " + to_string(header.numRows()) + " rows, " +
         to_string(header.numCols()) + " cols\n";
}

string historyLines(DEMHeader const& header) {
  // Datum codes count from 1, so horizontal code 3 is "WGS 84", while 9 becomes "unknown (9)".
  auto const datum = [](int code, std::initializer_list<char const*> names) {
    return nameOf(code, 1, names, "unknown (" + to_string(code) + ')') + '\n';
  };
  string text;
  if (header.hasSourceDate())
    text += "Source date: " + to_string(header.sourceDate()) + '\n';
  if (header.hasRevisionDate())
    text += "Revision date: " + to_string(header.revisionDate()) + '\n';
  // Unlike the dates and the percentage, this flag and the two datums get a line even when absent.
  // Its codes count from 0, so 3 is the last one with a name and 4 is an "illegal value".
  text += header.hasSuspectVoidFlag()
              ? "Suspect/Void flag: " +
                    nameOf(header.suspectVoidFlag(), 0,
                           {"no suspect or void areas", "suspect areas", "void areas",
                            "suspect and void areas"},
                           "illegal value") +
                    '\n'
              : "Does not have suspect/void flag\n";
  text += header.hasVerticalDatum()
              ? "Vertical datum: " + datum(header.verticalDatum(),
                                           {"local mean sea level", "NGVD 29", "NAVD 88"})
              : "Does not have vertical datum info\n";
  text += header.hasHorizontalDatum()
              ? "Horizontal datum: " + datum(header.horizontalDatum(),
                                             {"NAD 27", "WGS 72", "WGS 84", "NAD 83",
                                              "Old Hawaii Datum", "Puerto Rico Datum"})
              : "Does not have horizontal datum info\n";
  if (header.hasPercentVoid())
    text += "Percent void: " + to_string(header.percentVoid()) + '\n';
  return text;
}

}  // namespace

// The result points to a string literal, so it stays valid and must not be freed. Values outside
// the enumeration match no case and reach the last return.
char const* DEMHeader::showUnits(Units units, bool newline) {
  switch (units) {
    case Radians:
      return newline ? "radians\n" : "radians";
    case Feet:
      return newline ? "feet\n" : "feet";
    case Metres:
      return newline ? "meters\n" : "meters";
    case ArcSeconds:
      return newline ? "arc-seconds\n" : "arc-seconds";
  }
  return newline ? "unknown\n" : "unknown";
}

// Only geographic positions in arc-seconds are shown as longitude and latitude, x being the
// longitude. Geographic ones in other units appear as two plain numbers.
string DEMHeader::showPosition(DEMXYCoord const& position) const {
  if (refSystem_ == Geographic && groundUnits_ == ArcSeconds)
    return lonLatLine({position.x, true}, {position.y, true});
  return twoDecimals(position.x) + "   " + twoDecimals(position.y) + '\n';
}

string DEMHeader::listing() const {
  if (!isValid_) return "DEM Header is not valid";
  return identityLines(*this) + geometryLines(*this) + historyLines(*this);
}

string DEMProfile::listing(bool withElevations) const {
  // Must come before any use of header(), which needs the data set to have one; read() makes no
  // profile valid without it.
  if (!isValid_) return "DEM Profile is not valid";
  string text = "Profile: row " + to_string(rowId_) + ", col " + to_string(colId_) + '\n';
  text +=
      "Number of: rows " + to_string(numRows_) + ", cols " + to_string(numCols_) + '\n';
  text += "First coord: " + header().showPosition(firstCoord_);
  text += "Local datum elevation: " + twoDecimals(localDatum_) + '\n';
  text += "Min. elevation: " + twoDecimals(minElevation_) + '\n';
  text += "Max. elevation: " + twoDecimals(maxElevation_) + '\n';
  if (!withElevations) return text;
  text += "Elevations:\n";
  // Each elevation is followed by the number a file would store for it. With a local datum of 100
  // and a step of 0.5, 103.5 is shown as "103.50 (7)". Points past the end of a profile that
  // stopped early, or whose elevations weren't kept, are listed as void.
  for (int i = 0; i < numPoints(); ++i)
    text += isVoid(i)
                ? "VOID (no data)  "
                : twoDecimals(getElev(i)) + " (" +
                      to_string(storedValue(getElev(i), header().zResolution())) + ")  ";
  return text + '\n';
}
