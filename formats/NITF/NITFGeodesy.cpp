/*
 * Turns MGRS texts into UTM positions, and geocentric latitudes into geodetic ones. MGRS_To_UTM
 * first has the text split into zone, letters and metres within a square. It then adds the place
 * of that square, found from the zone's column letters and row offset and from the lowest northing
 * of the band. No state is kept between calls, and outputs may be partly written when a call
 * fails.
 */
#include "formats/NITF/NITFGeodesy.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <string_view>

#include "formats/common/CodecSupport.h"
#include "formats/common/text/FixedFields.h"

using FixedFields::isDigit;
using FixedFields::isLetter;

namespace NITFUtil {

namespace {

constexpr long letter(char name) { return name - 'A'; }

constexpr double squareMetres = 100'000;
/// After so many metres the row letters start again.
constexpr double cycleMetres = 2'000'000;

struct Band {
  char name;
  int minNorthing;  // in squares
};

// Southern bands count down from 10,000 km at the equator, so M starts at 91 squares while N
// starts at 0. A, B, Y and Z are absent, which makes their lookup fail.
constexpr Band bands[] = {{'C', 11}, {'D', 20}, {'E', 28}, {'F', 37}, {'G', 46},
                          {'H', 55}, {'J', 64}, {'K', 73}, {'L', 82}, {'M', 91},
                          {'N', 0},  {'P', 8},  {'Q', 17}, {'R', 26}, {'S', 35},
                          {'T', 44}, {'U', 53}, {'V', 62}, {'W', 70}, {'X', 79}};

std::string_view takeRun(std::string_view& text, bool (*belongs)(char)) {
  auto const run = text.substr(0, std::ranges::find_if_not(text, belongs) - text.begin());
  text.remove_prefix(run.size());
  return run;
}

/// Its place among the letters that are used: I and O look like digits.
long withoutIAndO(long number) {
  // J (9) becomes 8 and P (15) becomes 13.
  return number - (number > letter('I')) - (number > letter('O'));
}

}  // namespace

long Break_MGRS_String(char const* text, long* zone, long* letters, double* easting,
                       double* northing, long* precision) {
  std::string_view rest = text;
  takeRun(rest, [](char c) { return c == ' '; });
  std::string_view const zoneDigits = takeRun(rest, isDigit);
  std::string_view const names = takeRun(rest, isLetter);
  std::string_view const digits = takeRun(rest, isDigit);
  if (zoneDigits.size() > 2) return 1;
  *zone = CodecSupport::intOf(zoneDigits);
  if (!zoneDigits.empty() && (*zone < 1 || *zone > 60)) return 1;
  if (names.size() != 3 || names.find_first_of("IOio") != names.npos) return 1;
  for (char const name : names) *letters++ = name >= 'a' ? name - 'a' : letter(name);
  // No more than five digits each way, which also keeps `half` within the six entries of `metres`.
  if (digits.size() > 10 || digits.size() % 2 != 0) return 1;

  std::size_t const half = digits.size() / 2;
  // Fewer digits mean coarser units: "0544" has a half of 2, so it gives 5,000 m and 44,000 m.
  constexpr double metres[] = {1e5, 1e4, 1e3, 1e2, 1e1, 1};
  *precision = static_cast<long>(half);
  *easting = CodecSupport::intOf(digits.substr(0, half)) * metres[half];
  *northing = CodecSupport::intOf(digits.substr(half)) * metres[half];
  return 0;
}

void Get_Grid_Values(long zone, long* lowestLetter, long* highestLetter,
                     double* patternOffset) {
  constexpr std::string_view columns[] = {"SZ", "AH", "JR"};
  // Adding 3 keeps the index in range for a negative zone too.
  std::string_view const range = columns[(zone % 3 + 3) % 3];
  *lowestLetter = letter(range[0]);
  *highestLetter = letter(range[1]);
  *patternOffset = zone % 2 == 0 ? 1'500'000 : 0;
}

long Get_Latitude_Band_Min_Northing(long bandLetter, double* minNorthing) {
  auto const band = std::ranges::find(bands, bandLetter + 'A', &Band::name);
  if (band == std::end(bands)) return 1;
  *minNorthing = band->minNorthing * squareMetres;
  return 0;
}

bool MGRS_To_UTM(char const* text, long* zone, char* hemisphere, double* easting,
                 double* northing) {
  long letters[3];
  long precision = 0;
  if (Break_MGRS_String(text, zone, letters, easting, northing, &precision) != 0 ||
      *zone == 0)
    return false;
  auto const [band, column, row] = letters;
  // Around Svalbard their neighbours are wider.
  if (band == letter('X') && (*zone == 32 || *zone == 34 || *zone == 36)) return false;
  *hemisphere = band >= letter('N') ? 'N' : 'S';

  // For 33UXP0500444996, X is the sixth column from S, which makes 600,000 + 5,004 m east. P gives
  // 1,300,000 m, and two more cycles reach the 5,300,000 m at which band U starts, so the northing
  // is 5,344,996 m.
  long lowest = 0, highest = 0;
  double patternOffset = 0, minNorthing = 0;
  Get_Grid_Values(*zone, &lowest, &highest, &patternOffset);
  if (column < lowest || column > highest || row > letter('V') ||
      Get_Latitude_Band_Min_Northing(band, &minNorthing) != 0)
    return false;

  *easting += (withoutIAndO(column) - withoutIAndO(lowest) + 1) * squareMetres;
  // The first square of that row letter that isn't south of the band.
  double const inCycle = withoutIAndO(row) * squareMetres + patternOffset;
  *northing += inCycle + std::ceil((minNorthing - inCycle) / cycleMetres) * cycleMetres;
  return true;
}

double WGS84_Geocentric_Latitude_To_Geodetic_Latitude(double latitude) {
  constexpr double a = 6378137.0;
  constexpr double b = 6356752.3142;
  using std::numbers::pi;
  // 45 degrees become about 45.19.
  return std::atan((a * a) / (b * b) * std::tan(latitude * pi / 180)) * 180 / pi;
}

}  // namespace NITFUtil
