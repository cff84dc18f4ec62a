/*
 * Builds DEM files as text and checks what DemFormatCodec makes of them: elevations, reduced
 * picture, placement, properties and refusals. header(), profileHead() and profile() fill the
 * fields of a record, joined() pads and ends the records, and the fixture saves the result as
 * a.dem. Pixels come out profile by profile from south to north, so a row of the frame is a column
 * of the map; scaledRead() turns this north up.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <cfloat>
#include <numeric>

#include "core/file/FileReadDescriptor.h"
#include "core/property/FormatCodecExternalCorrelation.h"
#include "formats/DEM/DEMDataSet.h"
#include "formats/DEM/DemFormatCodec.h"
#include "formats/DEM/DemProperties.h"
#include "tests/support/MemoryStream.h"
#include "tests/support/OpenFrame.h"
#include "tests/support/Rows.h"
#include "tests/support/SessionTest.h"

namespace {

using namespace testsupport;
using testing::ElementsAre;
using testing::HasSubstr;
using Records = std::vector<std::string>;
using Fields = std::vector<std::pair<int, std::string>>;  // offset, text

constexpr float none = FLT_MAX;

// `text` must not be longer than `width`, or the subtraction wraps round.
std::string right(std::string const& text, std::size_t width) {
  return std::string(width - text.size(), ' ') + text;
}
std::string six(int value) { return right(std::to_string(value), 6); }

/// UTM zone 13 in metres, points 30 apart, elevations from 100 to 305.
std::string header(int profiles, Fields const& others = {}) {
  Fields fields = {{0, "Hills"},
                   {150, "     1     1    13"},
                   {528, "     2     2     4"},
                   {738, "0.1D+03"},
                   {762, "305"},
                   {816, "0.300000E+020.300000E+020.100000E+01     1" + six(profiles)}};
  // Later entries overwrite earlier ones, so `others` can replace a default at the same offset.
  // The text must end within the 1024 characters.
  fields.insert(fields.end(), others.begin(), others.end());
  std::string record(1024, ' ');
  for (auto const& [at, text] : fields) record.replace(at, text.size(), text);
  return record;
}

std::string profileHead(int points, std::string const& y = "0", int datum = 0) {
  // Four numbers of 6 and five of 24 characters, so elevations start at offset 144.
  return six(1) + six(1) + six(points) + six(1) + right("15", 24) + right(y, 24) +
         right(std::to_string(datum), 24) + right("0", 24) + right("0", 24);
}

std::string profile(std::vector<int> const& values, std::string const& y = "0",
                    int datum = 0) {
  std::string line = profileHead(std::ssize(values), y, datum);
  for (int const value : values) line += six(value);
  return line;
}

/// Each filled up to `width` and ended.
std::string joined(Records const& records, std::size_t width = 1024,
                   std::string const& end = "") {
  std::string file;
  for (std::string record : records) {
    // Blanks beyond `width` are cut but text is kept, so a width of 0 removes just the trailing
    // blanks.
    record.resize(std::max(width, record.find_last_not_of(' ') + 1), ' ');
    file += record + end;
  }
  return file;
}

class DemReading : public SessionTest {
 protected:
  Orvi::FileSpecifier saved(std::string const& bytes) {
    writeFile(folder_ / "a.dem", bytes);
    return specifier(folder_ / "a.dem");
  }
  Orvi::FileSpecifier small(Fields const& fields) {
    return saved(joined({header(2, fields), profile({1, 2}), profile({3, 4})}));
  }
  int probe(Records const& records) {
    return codec_.isDecodableFile(saved(joined(records)), nullptr);
  }

  DemFormatCodec const codec_{};
};

TEST_F(DemReading, EveryLayoutOfRecordsGivesTheSameElevations) {
  std::pair<int, char const*> const layouts[] = {
      {1024, ""},   {1024, "\n"},   {1024, "\r\n"}, {1024, "\r"},
      {1020, "\n"}, {1020, "\r\n"}, {0, "\n"},      {0, "\r\n"}};
  // A record takes 1020 characters of data: 146 elevations after the head of 144, then 170 in each
  // further record. So 146 and 316 end with a full record, 147 spills one value over, and 3715 is
  // one short of full.
  for (int const points : {146, 147, 170, 316, 3715, 25000})
    for (bool const isHeadAlone : {false, true}) {
      std::vector<float> elevations(2 * points);
      std::iota(elevations.begin(), elevations.end(), -150);
      Records records{header(2)};
      for (int i = 0; i < 2 * points; ++i) {
        if (i % points == 0) records.push_back(profileHead(points));
        if (records.back().size() == 1020 || (isHeadAlone && i % points == 0))
          records.emplace_back();
        records.back() += six(i - 150);
      }
      for (auto const& [width, end] : layouts)
        EXPECT_EQ(OpenFrame(codec_, saved(joined(records, width, end))).pixels<float>(),
                  elevations)
            << points << ' ' << isHeadAlone << ' ' << width;
    }
}

TEST_F(DemReading, ProfilesLieAtTheirNearestRowBetweenVoids) {
  // Spacing is 30, so a start at 59.999 is row 2, and its value is 12 * 0.5 + 100 = 106. Both
  // -9999 and -32767 are voids. A blank field ends a profile, which leaves the 9999 behind it
  // unread.
  auto const file = saved(joined({
      header(3, {{840, "0.500000E+00"}}),
      profile({12, -9999}, "59.999", 100),
      profileHead(4, "0") + "   200 +300         9999",  // ends at its blank field
      profile({-32767, 610, 202}, "0.3D+02"),
  }));
  EXPECT_THAT(
      OpenFrame(codec_, file).pixels<float>(),
      ElementsAre(none, none, 106, none, 100, 150, none, none, none, none, 305, 101));
  // The range of 100 to 305 is spread over 50 to 255, one level for each metre, and voids are 0:
  // 106 becomes 56.
  EXPECT_THAT(OpenFrame(codec_, file, 1).pixels(),
              ElementsAre(0, 0, 56, 0, 50, 100, 0, 0, 0, 0, 255, 51));
  // The first point is the centre of a cell at 15, 0; half a spacing of 30 leads to the corner at
  // 0, -15.
  EXPECT_THAT(placeOf(*OpenFrame(codec_, file).property<DemCorrelation>()),
              ElementsAre(0, -15, 30, 30, DemCorrelation::Metres, 0));
}

TEST_F(DemReading, OverviewIsLowestBelowItsRangeAndWithoutOne) {
  // The elevations 1 to 4 lie below the minimum of 100. A maximum equal to it gives no range, and
  // the last one is FLT_MAX, the mark of a void.
  for (char const* const maximum : {"305", "100", "0.340282346638529D+39"})
    EXPECT_THAT(OpenFrame(codec_, small({{762, maximum}}), 1).pixels(),
                ElementsAre(50, 50, 50, 50));
}

TEST_F(DemReading, PictureIsNorthUpAndSideFilesKnowItsHeight) {
  auto const file = saved(joined({header(2), profile({1, 2, 3}), profile({4, 5, 6})}));
  // The world file puts the centre of the top left cell at 101, 899, so the top edge is 900. Three
  // rows of 2 lead down to 894; counting the two profiles as rows would give 896.
  writeFile(folder_ / "a.dew", "2\n0\n0\n-2\n101\n899\n");
  Orvi::FileReadDescriptor source(file, &codec_);
  auto const bytes = collectRows(std::unique_ptr<Orvi::RowProviderInterface>(
      source.scaledRead(1.0, Orvi::Resample::NearestNeighbor)));
  auto const* const cells = reinterpret_cast<float const*>(bytes.data());
  EXPECT_THAT(std::vector(cells, cells + bytes.size() / 4),
              ElementsAre(3, 6, 2, 5, 1, 4));
  EXPECT_EQ(
      placeOf(
          *OpenFrame(codec_, file).property<Orvi::FormatCodecExternalCorrelation>())[1],
      894);
}

TEST_F(DemReading, ProbeTellsOtherFormatsFromDemsThatCannotBeRead) {
  std::string const two = profile({1, 2});
  EXPECT_EQ(probe({header(2), two, two}), codec_.Decodable);
  for (Fields const& field :
       {Fields{{144, "     5"}}, Fields{{150, "     0"}}, Fields{{528, "      "}}})
    EXPECT_EQ(probe({header(2, field), two, two}), codec_.NotThisFormat);
  // These start like a DEM but cannot make a grid: too few profiles or points, fewer than
  // promised, no spacing, or positions and counts too large. At a spacing of 30, 3D+10 lies a
  // billion rows up.
  Records const unreadable[] = {
      {header(1), two},
      {header(2), profile({1}), profile({1})},
      {header(3), two, two},
      {header(999999, {{852, "999999"}}), two, two},
      {header(2, {{828, "            "}}), two, two},
      {header(2), two, profileHead(0)},
      {header(2), two, profileHead(999999).replace(18, 6, "999999") + six(1)},
      {header(2), two, profile({1, 2}, "1D+300")},
      {header(2), two, profile({1, 2}, "3D+10")},
  };
  for (Records const& records : unreadable)
    EXPECT_EQ(probe(records), codec_.UnsupportedVariant) << &records - unreadable;
}

TEST_F(DemReading, OnlyThePaddingOfTheLastRecordMayBeMissing) {
  std::string const whole = joined({header(2), profile({1, 2})}) + profile({3, 456});
  EXPECT_THAT(OpenFrame(codec_, saved(whole)).pixels<float>(), ElementsAre(1, 2, 3, 456));
  // Without its last character 456 would read as 45, so even one lost digit must be refused.
  // Losing 19 reaches back past both elevations into the head.
  for (std::size_t lost = 1; lost < 20; ++lost)
    EXPECT_EQ(
        codec_.isDecodableFile(saved(whole.substr(0, whole.size() - lost)), nullptr),
        codec_.UnsupportedVariant);
}

TEST_F(DemReading, RowsLostAfterOpeningThrow) {
  OpenFrame const grid(codec_, small({}));
  // The second profile starts at 2048, so the cut falls inside its head, after the file was
  // opened.
  std::filesystem::resize_file(folder_ / "a.dem", 2100);
  EXPECT_LT(grid.pixelsBeforeDamage<float>().size(), 4u);
}

std::vector<int> idsOf(OpenFrame const& grid) {
  std::vector<int> ids;
  for (auto const& property : grid.properties<DemProperty>())
    ids.push_back(property->getDemPropertyId());
  return ids;
}

TEST_F(DemReading, PropertiesAreThoseThatTheHeaderHas) {
  EXPECT_THAT(idsOf(OpenFrame(codec_, small({}))),
              ElementsAre(1, 9, 10, 21, 11, 22, 12, 17, 18, 13, 14, 15, 16, 19, 23, 33,
                          35, 37, 34));
  // Neither the system nor the horizontal datum is one of its choices.
  OpenFrame const overview(codec_, small({{156, "     7"}, {876, "1987"}, {888, " 3 0"}}),
                           1);
  // Compared with the list above, 9 and 10 are gone and 24, 27 and 36 are added.
  EXPECT_THAT(idsOf(overview), ElementsAre(1, 21, 11, 22, 12, 17, 18, 13, 14, 15, 16, 19,
                                           23, 24, 27, 33, 35, 36, 37, 34));
  auto const sets = overview.properties<DemExclusivePropertySet>();
  auto const& datum = sets.back();
  EXPECT_EQ(datum->getProperty(datum->getSelectedIndex())->getName().toUtf8(), "NAVD 88");
  EXPECT_EQ(overview.property<DemDateProperty>()->year(), 1987);
  Orvi::StringBuffer name = datum->getName();
  EXPECT_TRUE(codec_.isSupportedProperty(datum->NamedProperty, &name));
}

TEST_F(DemReading, CoordinateSystemsGetTheirCodes) {
  // A negative zone is south of the equator, hence 32733 and not 32633. A blank datum gives the
  // code 0.
  struct {
    char const *systemAndZone, *datum;
    int code;
    char const* text;
  } const cases[] = {{"     1    13", " 4", 26913, "13"},
                     {"     1   -33", " 3", 32733, "33 south"},
                     {"     0     0", " 2", 4322, "WGS 72"},
                     {"     2   101", " 1", 26729, "Alabama"},
                     {"     1    13", "  ", 0, ""}};
  for (auto const& [system, datum, expected, text] : cases) {
    OpenFrame const grid(codec_, small({{156, system}, {890, datum}}));
    // Starts at -1 so that an untouched code is not taken for the 0 of an unknown system.
    int code = -1;
    grid.property<DemCorrelation>()->getHorizontalEPSGCode(code);
    EXPECT_EQ(code, expected);
    EXPECT_THAT(coordinateSystemOf(*grid.property<DemCorrelation>()), HasSubstr(text));
  }
}

TEST_F(DemReading, CornerIsTakenOutOfAConvertedName) {
  // The corner's degrees, minutes and seconds sit in the name itself: 38 + 15/60 + 30.5/3600 =
  // 38.25847. The EMC at offset 140 does not count as an origin code here.
  DEMDataSet const dem(
      small({{0, "Hills LAT:: 38 15 30.5 N LONG:: 104 45 0 W (SDTS)"}, {140, "EMC"}}));
  EXPECT_STREQ(dem.header()->demName(), "Hills (SDTS)");
  EXPECT_NEAR(dem.header()->seCornerLat().toDegrees(), 38.25847, 1e-5);
  EXPECT_EQ(dem.header()->seCornerLon().toSeconds(), -104.75 * 3600);
  EXPECT_FALSE(dem.header()->hasOriginCode());
  EXPECT_THAT(dem.header()->listing(),
              HasSubstr("SE Corner: -104 45' 0.0000\" lon   38 15' 30.5000\" lat\n"));
}

TEST_F(DemReading, CornerMayHave60Seconds) {
  // -104 1 60.0000 is 104 degrees 2 minutes west, and 38 7 60.0000 is 38 degrees 8 minutes.
  OpenFrame const grid(codec_, small({{109, "-104 160.0000  38 760.0000"}}));
  double latitude = 0, longitude = 0;
  ASSERT_TRUE(grid.property<Orvi::FormatCodecLatLonProperty>()->getArcSeconds(latitude,
                                                                              longitude));
  EXPECT_EQ(latitude, (38 * 60 + 8) * 60);
  EXPECT_EQ(longitude, -(104 * 60 + 2) * 60);
}

TEST_F(DemReading, DataSetIsWrittenBackAsItWas) {
  std::string const names = "-10445 0.0000  381530.50003 N12EMC      2";
  std::string const history = "   202    5119871990I1 3 2 1   1   5 1 2 3 4  -1.25";
  std::string const accuracy =
      "     1     1     2     3     4     0     0     0     0     0";
  DEMDataSet const dem(saved(joined(
      {header(1, {{109, names}, {810, "     1"}, {840, "0.100000E+00"}, {864, history}}),
       profile({12, -9999, -7}, "0", 100), accuracy},
      0, "\r\n")));
  EXPECT_EQ(dem.currentProfile(), nullptr);
  ASSERT_TRUE(dem.nextProfile() && dem.currentProfile()->nextPoint());
  // 12 steps of 0.1 above the local datum of 100.
  EXPECT_FLOAT_EQ(dem.currentProfile()->currentElev(), 101.2f);
  EXPECT_EQ(dem.header()->absoluteRMSESampleSize(), 4);
  EXPECT_EQ(dem.header()->southEdgeMatchFlag(), 4);
  EXPECT_THAT(dem.getProfile(0)->listing(true),
              HasSubstr("101.20 (12)  VOID (no data)  99.30 (-7)  \n"));

  MemoryStream stream;
  stream.open(stream.Write);
  ASSERT_TRUE(dem.writeToFile(&stream));
  std::string const written(stream.bytes().begin(), stream.bytes().end());
  // The lines of varying length come back as records of 1024 without line ends, and the void -9999
  // as -32767.
  ASSERT_EQ(written.size(), 3 * 1024u);
  EXPECT_EQ(written.substr(109, names.size()), names);
  EXPECT_EQ(written.substr(864, history.size()), history);
  EXPECT_EQ(written.substr(1024 + 144, 24), "    12-32767    -7      ");
  EXPECT_EQ(written.substr(2048, accuracy.size()), accuracy);

  stream.open(stream.Read);
  EXPECT_TRUE(DEMHeader(&stream).isValid());
  EXPECT_EQ(DEMProfile(&stream, dem).getElev(2), dem.getProfile(0)->getElev(2));
  // Header and profile each took one record, so the stream stands at the third.
  EXPECT_EQ(stream.seek(0, stream.FromCurrent), 2048);
}

}  // namespace
