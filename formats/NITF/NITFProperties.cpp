/*
 * Turns header text and metadata lists into the values that the properties hold. Date texts are
 * cut up by dateTimeOf, while use00aOf and stdidcOf look up their fields by name in a char** list
 * through intIn, doubleIn and textIn. The conversions run while a property is constructed, and the
 * results are copies, so the text or list isn't needed for them afterwards.
 */
#include "formats/NITF/NITFProperties.h"

#include <string_view>

#include "formats/common/text/AsciiText.h"
#include "formats/NITF/NITFUtil.h"

using CodecSupport::intOf;
using NITFUtil::StringListGetValue;

namespace {

/// 0 for what is no month.
int monthOf(std::string_view name) {
  constexpr std::string_view months[] = {"JAN", "FEB", "MAR", "APR", "MAY", "JUN",
                                         "JUL", "AUG", "SEP", "OCT", "NOV", "DEC"};
  // "MAR" is at place 2 and gives 3; a name that isn't found gives -1 + 1 = 0.
  return CodecSupport::placeAmong(months, name).value_or(-1) + 1;
}

NITFDateTimeProperty::Fields dateTimeOf(std::string_view text) {
  constexpr int firstYearOfCentury19 = 60;
  // Keeps each substr below within the text, the last of them starting at 12.
  if (text.size() < 14) return {};
  auto const at = [text](int position) { return intOf(text.substr(position, 2)); };
  // The Z at place 8 tells the older layout, where the newer one has the first digit of the hour:
  // "26143000ZMAY98" gives day 26, 14:30:00, month 5 and year 98 of century 19.
  if (text[8] != 'Z') return {at(0), at(2), at(4), at(6), at(8), at(10), at(12)};
  // Two digits of year from 60 to 99 count as 19xx, 00 to 59 as 20xx.
  return {.century = at(12) >= firstYearOfCentury19 ? 19 : 20,
          .year = at(12),
          .month = monthOf(text.substr(9, 3)),
          .day = at(0),
          .hour = at(2),
          .minute = at(4),
          .second = at(6)};
}

int intIn(char** list, char const* name) { return intOf(StringListGetValue(list, name)); }

double doubleIn(char** list, char const* name) {
  return CodecSupport::doubleOf(StringListGetValue(list, name));
}

// Longer values are cut at `width`, shorter ones aren't padded. The result owns its characters.
std::string textIn(char** list, char const* name, std::size_t width) {
  return std::string(StringListGetValue(list, name)).substr(0, width);
}

NITFUSE00AInfo use00aOf(char** list) {
  // The names must come in the order in which NITFUSE00AInfo declares them, as C++ demands of
  // designated initializers.
  return {.angleToNorth = intIn(list, "NITF_USE00A_ANGLE_TO_NORTH"),
          .meanGroundSampleDistance = doubleIn(list, "NITF_USE00A_MEAN_GSD"),
          .dynamicRange = intIn(list, "NITF_USE00A_DYNAMIC_RANGE"),
          .obliquityAngle = doubleIn(list, "NITF_USE00A_OBL_ANG"),
          .rollAngle = doubleIn(list, "NITF_USE00A_ROLL_ANG"),
          .numReferenceLines = intIn(list, "NITF_USE00A_N_REF"),
          .revolutionNumber = intIn(list, "NITF_USE00A_REV_NUM"),
          .numSegments = intIn(list, "NITF_USE00A_N_SEG"),
          .maxLinesPerSegment = intIn(list, "NITF_USE00A_MAX_LP_SEG"),
          .sunElevation = doubleIn(list, "NITF_USE00A_SUN_EL"),
          .sunAzimuth = doubleIn(list, "NITF_USE00A_SUN_AZ")};
}

NITFSTDIDCInfo stdidcOf(char** list) {
  return {.acquisitionDate = textIn(list, "NITF_STDIDC_ACQUISITION_DATE", 14),
          .mission = textIn(list, "NITF_STDIDC_MISSION", 14),
          .pass = textIn(list, "NITF_STDIDC_PASS", 2),
          .operationNumber = intIn(list, "NITF_STDIDC_OP_NUM"),
          .startSegment = textIn(list, "NITF_STDIDC_START_SEGMENT", 2),
          .reprocessingNumber = intIn(list, "NITF_STDIDC_REPRO_NUM"),
          .replay = textIn(list, "NITF_STDIDC_REPLAY_REGEN", 3),
          .startColumn = intIn(list, "NITF_STDIDC_START_COLUMN"),
          .startRow = intIn(list, "NITF_STDIDC_START_ROW"),
          .endSegment = textIn(list, "NITF_STDIDC_END_SEGMENT", 2),
          .endColumn = intIn(list, "NITF_STDIDC_END_COLUMN"),
          .endRow = intIn(list, "NITF_STDIDC_END_ROW"),
          .country = textIn(list, "NITF_STDIDC_COUNTRY", 2),
          .worldAeronauticalChart = intIn(list, "NITF_STDIDC_WAC"),
          .location = textIn(list, "NITF_STDIDC_LOCATION", 11)};
}

}  // namespace

NITFDateTimeProperty::NITFDateTimeProperty(Orvi::StringBuffer const& text,
                                           NITFPropertyFacts const& facts)
    : NITFPropertyOf(facts), fields_(dateTimeOf(text.toUtf8())) {}

NITFLatLonProperty::NITFLatLonProperty(int latitudeDegrees, unsigned int latitudeMinutes,
                                       double latitudeSeconds, int longitudeDegrees,
                                       unsigned int longitudeMinutes,
                                       double longitudeSeconds,
                                       NITFPropertyFacts const& facts)
    : NITFPropertyOf(facts) {
  // The setter is called in the body, once the base exists, as NITFPropertyOf is given nothing but
  // the facts.
  setDegreesMinutesSeconds(latitudeDegrees, latitudeMinutes, latitudeSeconds,
                           longitudeDegrees, longitudeMinutes, longitudeSeconds);
}

NITFUSE00AProperty::NITFUSE00AProperty(char** metadata)
    : NITFExtensionProperty(USE00A, use00aOf(metadata)) {}

NITFSTDIDCProperty::NITFSTDIDCProperty(char** metadata)
    : NITFExtensionProperty(STDIDC, stdidcOf(metadata)) {}
