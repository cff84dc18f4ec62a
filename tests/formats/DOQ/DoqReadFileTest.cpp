/*
 * Writes DOQ photos with headers of keyword records and checks what DoqFormatCodec reads from
 * them: pixels, placements and descriptive items. headerOf() joins a test's own records with
 * defaults, and the fixture's open() saves them with pixels as photo.doq and opens that file.
 * probe() judges whatever file was saved last, so it has to follow open().
 */
#include <gtest/gtest.h>

#include "core/codec/FormatCodecException.h"
#include "formats/common/geo/CorrelationCSInfo.h"
#include "formats/DOQ/DoqFormatCodec.h"
#include "formats/DOQ/DoqProperties.h"
#include "tests/support/OpenFrame.h"
#include "tests/support/Rows.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/Thrown.h"

namespace {

using namespace testsupport;
using Info = CorrelationCSInfo;
using Records = std::vector<std::string>;

Records operator+(Records first, Records const& second) {
  first.insert(first.end(), second.begin(), second.end());
  return first;
}

Records const grey{"BAND_ORGANIZATION \"SINGLE FILE\"", "BAND_CONTENT BLACK&WHITE"};
Records const rgb{"BAND_CONTENT RED", "BAND_CONTENT GREEN", "BAND_CONTENT BLUE"};
Records const place{"HORIZONTAL_RESOLUTION 2.0", "HORIZONTAL_UNITS METERS",
                    "XY_ORIGIN 500000.0 4000000.0  upper left"};

/// Of 7 columns and 5 rows of 8 bits, unless the records say otherwise. Fillers stay
/// short.
std::string headerOf(Records const& records, std::string const& lineEnd = "\n") {
  std::string text;
  // The defaults follow `records`, whose values win because the first of two equal keywords
  // counts, as with SAMPLES_AND_LINES.
  for (std::string record :
       Records{"BEGIN_USGS_DOQ_HEADER"} + records +
           Records{"RASTER_ORDER LEFT_RIGHT/TOP_BOTTOM", "BITS_PER_PIXEL 8",
                   "SAMPLES_AND_LINES 7 5", "END_USGS_HEADER"}) {
    // 78 characters, the asterisk and a one-character line end make 80 in all, on which
    // HeaderNeedsWholeRecordsAndItsKeywords counts. Records that start with a blank keep their
    // length.
    if (record[0] != ' ') record.resize(78, ' ');
    text += record + '*' + lineEnd;
  }
  return text;
}

template <typename Property>
std::unique_ptr<Property> owned(Property* property) {
  // Frames and properties hand out plain pointers that the caller must delete.
  return std::unique_ptr<Property>(property);
}

std::string textOf(Orvi::FormatCodecStringProperty* property) {
  Orvi::StringBuffer text;
  // Takes ownership of `property`; null and a property without a value both give "none".
  return property && owned(property)->getValue(text) ? text.toUtf8() : "none";
}

class Doq : public testing::Test {
 protected:
  // The default of 105 bytes is enough for 7 by 5 pixels of three bytes.
  OpenFrame open(std::string const& header, Bytes const& pixels = Bytes(105)) {
    writeFile(path_, header + std::string(pixels.begin(), pixels.end()));
    return {codec_, path_};
  }
  int probe() { return codec_.isDecodableFile(specifier(path_), nullptr); }

  TemporaryFolder const folder_;
  std::filesystem::path const path_ = folder_ / "photo.doq";
  DoqFormatCodec const codec_{};
};

TEST_F(Doq, FirstPixelsMayLookLikeLineEnds) {
  Bytes pixels = randomBytes(35, 1);
  // 10 and 13 are the line ends themselves, so a reader that skipped line ends after the last
  // record would lose pixels here.
  std::ranges::copy(Bytes{10, 13, 10}, pixels.begin());
  for (char const* lineEnd : {"\n", "\r", "\r\n"}) {
    OpenFrame const image =
        open(headerOf(grey + Records{"   ", std::string(78, ' ')}, lineEnd), pixels);
    ASSERT_TRUE(image.frame);
    EXPECT_EQ(std::pair(image.rows, image.columns), std::pair(5, 7));
    EXPECT_EQ(image.pixels(), pixels);
    image.expectRegionsOfTheWhole();
  }
}

TEST_F(Doq, ColorsAreOpaque) {
  Bytes const stored = randomBytes(105, 2);
  Bytes expected(140, 255);
  // Three stored bytes become four: byte 5, the last of the second pixel, goes to 6, and 7 keeps
  // its 255.
  for (int i = 0; i < 105; ++i) expected[i / 3 * 4 + i % 3] = stored[i];
  OpenFrame const image =
      open(headerOf(rgb + Records{"BAND_ORGANIZATION BIP", "BITS_PER_PIXEL 24"}), stored);
  EXPECT_EQ(image.frame->bitsUsedPerPixel(), 32);
  EXPECT_EQ(image.pixels(), expected);
  image.expectRegionsOfTheWhole();
}

TEST_F(Doq, ValuesMayBeInSmallLetters) {
  // The unit in small letters comes first and wins over the METERS in `place`.
  OpenFrame const image =
      open(headerOf(Records{"BAND_ORGANIZATION \"single file\"",
                            "BAND_CONTENT black&white", "HORIZONTAL_UNITS meters"} +
                    place),
           Bytes(35, 7));
  EXPECT_EQ(image.pixels(), Bytes(35, 7));
  EXPECT_EQ(placeOf(*image.property<DoqCorrelation>())[4], DoqCorrelation::Metres);
}

TEST_F(Doq, OtherLayoutsHavePropertiesButNoRows) {
  // Interleaved by line or by band, no organization at all, 16 bits, and SINGLE FILE without
  // quotes: the frame still opens with its placement, but getRowIterator() returns null.
  for (Records const& records :
       {rgb + Records{"BAND_ORGANIZATION BIL"}, rgb + Records{"BAND_ORGANIZATION BSQ"},
        rgb, grey + Records{"BITS_PER_PIXEL 16"},
        Records{"BAND_ORGANIZATION SINGLE FILE"} + grey}) {
    OpenFrame const image = open(headerOf(records + place));
    ASSERT_TRUE(image.frame);
    EXPECT_FALSE(owned(image.frame->getRowIterator()));
    EXPECT_TRUE(image.property<DoqCorrelation>());
  }
}

TEST_F(Doq, HeaderNeedsWholeRecordsAndItsKeywords) {
  // Five records of 80 characters. Taking out a whole one removes a needed keyword; taking out a
  // single blank makes a record too short. Neither may give a frame.
  std::string const whole = headerOf({});
  for (std::size_t record = 0; record < 5; ++record) {
    EXPECT_FALSE(open(std::string(whole).erase(80 * record, 80)).frame) << record;
    EXPECT_EQ(probe(), 2);
    EXPECT_FALSE(open(std::string(whole).erase(80 * record + 70, 1)).frame) << record;
  }
  // Twenty bytes after the header suffice to open the frame, although 7 by 5 pixels need 35.
  EXPECT_FALSE(open(whole, Bytes(19)).frame);
  EXPECT_TRUE(open(whole, Bytes(20)).properties().empty());
  EXPECT_EQ(probe(), 0);
}

TEST_F(Doq, ImpossibleSizesGiveNoFrame) {
  // Zero, negative and absent numbers come first. A row of 600000000 pixels fits a signed 32-bit
  // count with three bytes each, but not with the four of the output, 2400000000.
  for (std::string const size :
       {"0 5", "7 -1", "7", "600000000 1", "400000000 2000000000"})
    EXPECT_FALSE(open(headerOf(rgb + Records{"BAND_ORGANIZATION BIP",
                                             "SAMPLES_AND_LINES " + size}))
                     .frame)
        << size;
}

TEST_F(Doq, RowThatIsCutOffIsClearedAndCorrupt) {
  OpenFrame const image =
      open(headerOf(grey + Records{"SAMPLES_AND_LINES 7000 8000"}), Bytes(6999, 1));
  EXPECT_EQ(probe(), 0);
  auto const rows = owned(image.frame->getRowIterator());
  Orvi::DataBuffer row(7000);
  rows->beginReadingRows();
  EXPECT_EQ(typeThrownBy<Orvi::FormatCodecException>([&] { rows->getRow(&row); }), 8);
  EXPECT_EQ(Bytes(row.dataPtr(), row.dataPtr() + 7000), Bytes(7000));
}

TEST_F(Doq, ReadsBeyondFourGigabytes) {
  // 200000 times 25000 is 5000000000 bytes, more than 32 bits can address. The last two pixels are
  // the ones marked and read back.
  std::string const header = headerOf(grey + Records{"SAMPLES_AND_LINES 200000 25000"});
  open(header);
  extendFile(path_, header.size() + 5'000'000'000, "ab");
  EXPECT_EQ(OpenFrame(codec_, path_).pixels(24999, 199998, 24999, 199999),
            (Bytes{'a', 'b'}));
}

TEST_F(Doq, CorrelationsAreTheHeadersThenThoseOfSideFiles) {
  // The centre of the top left pixel is 0.5, 9.5, so the edges are 0 and 10; five rows of 1 lead
  // down to the 5 expected below.
  writeFile(folder_ / "photo.dqw", "1\n0\n0\n-1\n0.5\n9.5\n");
  OpenFrame const image = open(
      headerOf(grey + place +
               Records{"SECONDARY_XY_ORIGIN 1 20", "HORIZONTAL_DATUM nad83",
                       "SECONDARY_HORIZONTAL_DATUM \"Puerto Rico Datum\"",
                       "HORIZONTAL_COORDINATE_SYSTEM SPCS", "COORDINATE_ZONE 3701"}));
  auto const places = image.properties<Orvi::FormatCodecCorrelation>();
  ASSERT_EQ(places.size(), 2u);
  // The header gives the upper left corner, placements the lower left: 4000000 - 5 * 2 = 3999990,
  // and 20 - 10 = 10 for the second origin.
  EXPECT_EQ(placeOf(*places[0]), (std::vector<double>{500000, 3999990, 2, 2, 4, 0}));
  EXPECT_EQ(coordinateSystemOf(*places[0]),
            Info::description(Info::NAD83, Info::StatePlane, 3701).toUtf8());
  EXPECT_EQ(placeOf(*places[1]), (std::vector<double>{0, 5, 1, 1, 0, 0}));

  auto const both = image.property<DoqCorrelationSet>();
  // The set has both origins of the header; the side file is not among them.
  ASSERT_EQ(both->getNumProperties(), 2);
  auto const& second = *both->getCorrelation(1);
  EXPECT_EQ(second.getName(), CodecSupport::codecText(16189));
  EXPECT_EQ(placeOf(second), (std::vector<double>{1, 10, 2, 2, 4, 0}));
  EXPECT_EQ(coordinateSystemOf(second),
            Info::description(Info::PuertoRico, Info::StatePlane, 3701).toUtf8());
}

TEST_F(Doq, OneOriginGivesOneCorrelation) {
  // The feet stand before the METERS of `place` and count; the unit then comes out as 0. Without a
  // second origin there is no set.
  OpenFrame const image = open(headerOf(Records{"HORIZONTAL_UNITS feet"} + place));
  EXPECT_EQ(image.properties().size(), 1u);
  EXPECT_EQ(placeOf(*image.property<DoqCorrelation>())[4], 0);
  EXPECT_EQ(coordinateSystemOf(*image.property<DoqCorrelation>()), "none");
}

// Values may be followed by remarks, and repeated keywords make list entries: the date after the
// second SOURCE_IMAGE_ID is found under that one's index.
Records const items{"QUADRANGLE_NAME \"NORFOLK SOUTH\"   3.45 or 7.5-min. name",
                    "WEST_LONGITUDE -76 22 30.000  signed deg min sec",
                    "EAST_LONGITUDE -76 18 45.000",
                    "NORTH_LATITUDE 36 52 30.000",
                    "SOUTH_LATITUDE 36 48 45.000",
                    "PRODUCTION_DATE 1997  6 26",
                    "HORIZONTAL_DATUM NAD83",
                    "HORIZONTAL_COORDINATE_SYSTEM UTM",
                    "COORDINATE_ZONE 18",
                    "SECONDARY_HORIZONTAL_DATUM NAD27",
                    "SECONDARY_XY_ORIGIN 10 11",
                    "NATION US  nation code",
                    "STATE VA",
                    "STATES NC",
                    "NW_QUAD_CORNER_XY 1 2",
                    "NE_QUAD_CORNER_XY 3 4",
                    "SE_QUAD_CORNER_XY 5 6",
                    "SW_QUAD_CORNER_XY 7 8",
                    "SECONDARY_NW_QUAD_XY 12 13",
                    "SECONDARY_NE_QUAD_XY 14 15",
                    "SECONDARY_SE_QUAD_XY 16 17",
                    "SECONDARY_SW_QUAD_XY 18 19",
                    "RMSE_XY 1.20",
                    "IMAGE_SOURCE FILM",
                    "SOURCE_IMAGE_ID \"NAPP 1\"",
                    "SOURCE_IMAGE_ID \"NAPP 2\"",
                    "SOURCE_IMAGE_DATE 1994 3 22",
                    "SOURCE_DEM_DATE 1990 1 2",
                    "AGENCY A",
                    "PRODUCER B",
                    "PRODUCTION_SYSTEM C",
                    "STANDARD_VERSION 1996 12",
                    "METADATA_DATE 1997 10 18"};

TEST_F(Doq, ItemsComeInTheirOrderAndAreFoundByName) {
  OpenFrame const image = open(headerOf(items + place));
  std::vector<int> all, required;
  for (auto const& property : image.properties()) {
    auto const* const item = dynamic_cast<DoqProperty const*>(property.get());
    // Identifiers of general properties are negated to keep them apart from the DOQ numbers.
    all.push_back(item ? item->getDoqPropertyId() : -property->getIdentifier());
    if (property->isRequired()) required.push_back(all.back());
    Orvi::StringBuffer name = property->getName();
    EXPECT_FALSE(name.isZero() || property->getDescription().isZero());
    EXPECT_TRUE(owned(image.frame->getProperty(name)));
    // By name the codec supports its own items, not the general ones.
    EXPECT_EQ(codec_.isSupportedProperty(DoqQuadrangle::NamedProperty, &name),
              item != nullptr);
  }
  // This is neither the order of the header nor that of the numbers.
  EXPECT_EQ(
      all, (std::vector{5, 4, 7, 1, 10, 11, 12, 14, 9, 13, 16, 17, 2, 8, -7, -16, 3, 6}));
  EXPECT_EQ(required, (std::vector{1, 16, 17, 2, 3, 6}));
}

TEST_F(Doq, CompoundItemsHandOutTheirMembers) {
  OpenFrame const image = open(headerOf(items + place));
  auto const quadrangle = image.property<DoqQuadrangle>();
  EXPECT_EQ(textOf(quadrangle->quadrangleName()), "NORFOLK SOUTH");
  EXPECT_EQ(textOf(quadrangle->quadrant()), "none");
  EXPECT_EQ(owned(quadrangle->productionDate())->day(), 26);
  double latitude = 0, longitude = 0;
  owned(quadrangle->northwestLatLon())->getDecimalDegrees(latitude, longitude);
  // 36 52 30 is 36 + 52/60 + 30/3600 = 36.875; west is negative.
  EXPECT_EQ(std::pair(latitude, longitude), std::pair(36.875, -76.375));

  auto const states = image.property<DoqStateList>();
  EXPECT_EQ(textOf(states->state(1)), "NC");
  // Indices outside the list give null, so nothing is left to delete.
  EXPECT_FALSE(states->state(-1) || states->state(2));
  EXPECT_EQ(textOf(image.property<DoqNationList>()->nation(0)), "US");

  auto const sources = image.property<DoqImageIdList>();
  EXPECT_EQ(textOf(sources->imageId(1)), "NAPP 2");
  EXPECT_EQ(owned(sources->imageDate(1))->year(), 1994);

  // The corner numbers in `items` rise in the order of this loop, so a swapped corner or datum
  // shows at once.
  std::vector<double> coordinates;
  for (auto const& datum : image.properties<DoqDatum>())
    for (auto* const point : {datum->origin(), datum->NWCorner(), datum->NECorner(),
                              datum->SECorner(), datum->SWCorner()}) {
      double x = 0, y = 0;
      owned(point)->getPoint(x, y);
      coordinates.insert(coordinates.end(), {x, y});
    }
  EXPECT_EQ(coordinates, (std::vector<double>{5e5, 4e6, 1,  2,  3,  4,  5,  6,  7,  8,
                                              10,  11,  12, 13, 14, 15, 16, 17, 18, 19}));
}

TEST_F(Doq, ItemsThatLackAValueAreLeftOut) {
  // These records come before the good ones and count first: later values do not make up for a
  // longitude without seconds or a date that is no date.
  OpenFrame const image = open(headerOf(
      Records{"STATE \"\"", "WEST_LONGITUDE -77 7", "SOURCE_IMAGE_DATE soon"} + items));
  EXPECT_FALSE(image.property<DoqStateList>() || image.property<DoqQuadrangle>() ||
               image.property<DoqImageIdList>());
  // `items` has no XY_ORIGIN without `place`, so just the secondary datum remains.
  EXPECT_EQ(image.properties<DoqDatum>().size(), 1u);
}

}  // namespace
