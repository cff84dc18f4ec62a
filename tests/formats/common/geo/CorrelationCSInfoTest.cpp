/*
 * Checks the translation between EPSG codes and the datum, system and zone they stand for, in both
 * directions, and the text built to describe them. Failed lookups are tested along with the hits,
 * because they must overwrite their output arguments with "unknown" values. Descriptions come from
 * a string provider that is registered for the whole process, so the test that sets it has to
 * clear it again. The last test covers the formatter with numbered inserts.
 */
#include <gtest/gtest.h>

#include "formats/common/geo/CorrelationCSInfo.h"
#include "formats/common/text/FormatString.h"
#include "formats/common/text/OrviResourceFinder.h"
#include "tests/support/NumberedTexts.h"

namespace {

using Info = CorrelationCSInfo;

// An epsg of -1 expects the lookup to fail, and is also the value that it must then store.
struct LookUp {
  Info::ReferenceDatum datum;
  Info::ReferenceSystem system;
  int zone;
  Info::UTM_Hemisphere hemisphere;
  int epsg;
};

// The geographic entry with zone 7 shows that the zone does not matter there. UTM without a
// hemisphere is taken as north, so zone 33 gives 32633, while South gives 32733.
TEST(CoordinateSystems, AreFoundInTableOrder) {
  for (LookUp const& wanted : {
           LookUp{Info::NAD83, Info::Geographic, 0, Info::UnspecifiedHemisphere, 4269},
           LookUp{Info::NAD27, Info::Geographic, 7, Info::UnspecifiedHemisphere, 4267},
           LookUp{Info::UnknownDatum, Info::UnknownSystem, -1,
                  Info::UnspecifiedHemisphere, -1},
           LookUp{Info::WGS84, Info::UTM, 33, Info::UnspecifiedHemisphere, 32633},
           LookUp{Info::WGS84, Info::UTM, 33, Info::South, 32733},
           LookUp{Info::NAD27, Info::UTM, 2, Info::North, -1},
           LookUp{Info::PuertoRico, Info::UTM, 20, Info::North, 3920},
           LookUp{Info::NAD27, Info::StatePlane, 4100, Info::UnspecifiedHemisphere,
                  32036},
           LookUp{Info::NAD83, Info::StatePlane, 1601, Info::UnspecifiedHemisphere,
                  26979},
           LookUp{Info::NAD83, Info::StatePlane, 5200, Info::UnspecifiedHemisphere,
                  32161},
           LookUp{Info::NAD27, Info::StatePlane, 4904, Info::UnspecifiedHemisphere,
                  32058},
           LookUp{Info::OldHawaiian, Info::StatePlane, 5103, Info::UnspecifiedHemisphere,
                  3563},
       }) {
    // Starts as 0, so that -1 after a failed lookup must have been written by it.
    int epsg = 0;
    EXPECT_EQ(Info::getHorizontalEPSG(wanted.datum, wanted.system, wanted.zone,
                                      wanted.hemisphere, epsg),
              wanted.epsg != -1);
    EXPECT_EQ(epsg, wanted.epsg);
  }
}

TEST(CoordinateSystems, AreFoundByCode) {
  Info::ReferenceDatum datum;
  Info::ReferenceSystem system;
  int zone;
  // Code 2204 leads to zone 4100, for which the lookup by zone above gives 32036. The two
  // directions are therefore not exact inverses.
  EXPECT_TRUE(Info::getHorizontalEPSGInfo(2204, datum, system, zone));
  EXPECT_TRUE(datum == Info::NAD27 && system == Info::StatePlane && zone == 4100);
  EXPECT_TRUE(Info::getHorizontalEPSGInfo(26982, datum, system, zone));
  EXPECT_EQ(zone, 1702);
  // The variables still hold the previous hit, so this shows that a failure resets them.
  EXPECT_FALSE(Info::getHorizontalEPSGInfo(1, datum, system, zone));
  EXPECT_TRUE(datum == Info::UnknownDatum && system == Info::UnknownSystem && zone == -1);
  Info::StatePlaneZone statePlane;
  EXPECT_TRUE(Info::getStatePlaneEPSGInfo(32036, datum, statePlane));
  // This is the value of the zone's enumerator, not a zone number such as 4100.
  EXPECT_EQ(statePlane, 111);
  // 4326 is the geographic system WGS 84, a known code but no state plane zone.
  EXPECT_FALSE(Info::getStatePlaneEPSGInfo(4326, datum, statePlane));
  EXPECT_EQ(datum, Info::UnknownDatum);
  Info::VerticalDatum vertical;
  EXPECT_TRUE(Info::getVerticalEPSGInfo(5773, vertical));
  EXPECT_EQ(vertical, Info::EGM96);
}

TEST(CoordinateSystems, HaveNames) {
  testsupport::NumberedTexts const texts;
  // Registers the address of a local object, which is why the last line of the test replaces it
  // with null before that object goes away.
  OrviResourceFinder::registerPropertyStringProvider(&texts);
  Orvi::StringBuffer text;
  Info::getDescStatePlane(text, Info::NAD83, static_cast<Info::StatePlaneZone>(107));
  EXPECT_EQ(text.toUtf8(), "text 15112 text 15506");
  Info::getDescGeo(text, static_cast<Info::ReferenceDatum>(9));
  // The second description replaces the first in the same buffer instead of being appended.
  EXPECT_EQ(text.toUtf8(), "text 15110 text 15300");
  OrviResourceFinder::registerPropertyStringProvider(nullptr);
}

TEST(FormatString, FillsOnlyHarmlessInserts) {
  FormatString format;
  Orvi::StringBuffer text;
  EXPECT_FALSE(format.getString(text));
  // Insert 1 occurs twice and is filled both times, while %1!n! stays as literal text. The text
  // for insert 2 looks like an insert itself, but is not expanded again.
  format.setFormat(Orvi::AsciiStringBuffer("%2!s! zone %1!d! %1!n! %1!d!"));
  EXPECT_TRUE(format.substituteVariable(1, -3));
  EXPECT_TRUE(format.substituteVariable(2, "%1!d!"));
  // The format has no insert 3, so there is nothing to replace.
  EXPECT_FALSE(format.substituteVariable(3, 1));
  format.getString(text);
  EXPECT_EQ(text.toUtf8(), "%1!d! zone -3 %1!n! -3");
}

}  // namespace
