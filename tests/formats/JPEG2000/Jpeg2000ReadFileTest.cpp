/*
 * Checks how the JPEG 2000 codec reads pictures and finds where they lie on the map. A test stores
 * bytes as a.jp2 or names a sample, opens it through codec_, and compares rows with values
 * computed by pattern. Places come back as a correlation property, taken from boxes inside the
 * file or from a world file beside it. Where reading must fail, the type number of the
 * FormatCodecException is compared.
 */
#include "formats/JPEG2000/Jpeg2000ReadFile.h"

#include <gtest/gtest.h>

#include <cmath>

#include "core/file/FileReadDescriptor.h"
#include "formats/JPEG2000/Jpeg2000FormatCodec.h"
#include "formats/JPEG2000/Jpeg2000Properties.h"
#include "tests/formats/JPEG2000/Jp2TestFiles.h"
#include "tests/support/Rows.h"
#include "tests/support/SessionTest.h"
#include "tests/support/TableFinder.h"
#include "tests/support/Thrown.h"

namespace {

using namespace jp2test;
using namespace Orvi;
using testsupport::specifier;
using Correlation = FormatCodecCorrelation;
using Rows = std::unique_ptr<SubSamplingRowIteratorInterface>;

template <typename Call>
int failureOf(Call call) {
  return testsupport::typeThrownBy<FormatCodecException>(call);
}

// frame_ holds the picture under test. A test has to call open before rows or correlation, since
// both dereference frame_.
class Jpeg2000Reading : public testsupport::SessionTest {
 protected:
  // The name is the same at each call, so a later call overwrites the earlier picture, and an
  // a.j2w in the folder belongs to whatever was stored last.
  FileSpecifier stored(Bytes const& bytes) {
    testsupport::writeFile(folder_ / "a.jp2", bytes);
    return specifier(folder_ / "a.jp2");
  }
  // The file object is destroyed when this returns while frame_ lives on, so a frame has to go on
  // reading without it. The pictures opened here have one frame, hence nothing at index 1.
  void open(Bytes const& bytes) {
    std::unique_ptr<ReadImageFileInterface> const file(
        codec_.open(stored(bytes), nullptr));
    EXPECT_EQ(file->getFrame(1), nullptr);
    frame_.reset(file->getFrame(0));
  }
  Rows rows() {
    return Rows(dynamic_cast<SubSamplingRowIteratorInterface*>(frame_->getRowIterator()));
  }
  CodecSupport::Property correlation() {
    return CodecSupport::Property(frame_->getProperty(Correlation::CorrelationProperty));
  }

  Jpeg2000FormatCodec const codec_{};
  std::unique_ptr<ReadImageFileFrameInterface> frame_;
};

// Reads the row at which the iterator stands. Callers step on themselves with incrementRowPointer.
Bytes rowOf(RowIteratorInterface& rows) {
  DataBuffer row(rows.rowBytes());
  rows.getRow(&row);
  return {row.dataPtr(), row.dataPtr() + row.numBytes()};
}

// Both ends are included: coloursOf(0, 30, 39) gives ten pixels, or 40 bytes. The fourth byte of a
// pixel is the filler 255, whatever the file's fourth band holds.
Bytes coloursOf(int y, int left, int right) {
  Bytes pixels;
  for (int x = left; x <= right; ++x)
    for (int band = 0; band < 4; ++band)
      pixels.push_back(band < 3 ? pattern(x, y, band) : 255);
  return pixels;
}

TEST_F(Jpeg2000Reading, AFourthBandIsLeftOutOfRegions) {
  open(bytesOf("tiles.j2k"));
  EXPECT_EQ(frame_->bitsUsedPerPixel(), 24);
  Rows const region = rows();
  // Rows come before columns here. The region is cut to the picture: rows -5 to 1 become 0 and 1,
  // columns 30 to 10000 become 30 to 39.
  region->setStart(-5, 30);
  region->setEnd(1, 10000);
  ASSERT_TRUE(region->beginReadingRows());
  EXPECT_EQ(region->numRows(), 2);
  EXPECT_EQ(rowOf(*region), coloursOf(0, 30, 39));
  region->incrementRowPointer();
  EXPECT_EQ(rowOf(*region), coloursOf(1, 30, 39));
  // Both rows of the region have been read by now, so one more read has to fail.
  EXPECT_EQ(failureOf([&] { rowOf(*region); }), 8);

  // The start moves to row 2 while the end was last set to row 1, and a scaled size is asked for
  // as well.
  region->setStart(2, 0);
  region->setScaledSize({3, 3});
  EXPECT_EQ(failureOf([&] { region->beginReadingRows(); }), 6);
}

TEST_F(Jpeg2000Reading, RowsOfOneFrameKeepTheirOwnPlaceAndWidth) {
  open(bytesOf("rgb.j2k"));
  Rows const narrow = rows(), wide = rows();
  narrow->setStart(10, 38);
  narrow->beginReadingRows();
  wide->beginReadingRows();
  // Row 10 is skipped without being read, so narrow stands at row 11 while wide is still at row 0.
  narrow->incrementRowPointer();
  EXPECT_EQ(rowOf(*narrow), coloursOf(11, 38, 39));
  EXPECT_EQ(rowOf(*wide), coloursOf(0, 0, 39));
}

TEST_F(Jpeg2000Reading, OffersEverySizeThatIsSmallerBothWays) {
  open(bytesOf("signed.j2k"));
  auto& frame = dynamic_cast<SubSamplingInterface&>(*frame_);
  Size nearest, toRead;
  // A height of 30 is not smaller than the picture's, so the full size has to be read. With 29
  // both sides are smaller, and exactly the size asked for is offered.
  ASSERT_TRUE(frame.getAvailableResolution({40, 30}, {13, 30}, nearest, toRead));
  EXPECT_EQ(toRead, Size(40, 30));
  frame.getAvailableResolution({40, 30}, {13, 29}, nearest, toRead);
  EXPECT_EQ(nearest, Size(13, 29));

  FileReadDescriptor file(specifier(pathOf("signed.j2k")), &codec_);
  std::unique_ptr<RowProviderInterface> small(file.scaledRead(0.4, Resample::Cubic));
  ASSERT_EQ(small->size(), Size(16, 12));
  // The last small pixel is (15, 11). Its centre lies at 15.5 * 2.5 - 0.5 = 38.25 across and 11.5
  // * 2.5 - 0.5 = 28.25 down, so it is compared with pixel (38, 28), with some room for the
  // interpolation.
  EXPECT_NEAR(testsupport::collectRows(std::move(small)).back(), pattern(38, 28, 0), 4);
}

TEST_F(Jpeg2000Reading, TellsWhyThereIsNoPicture) {
  EXPECT_EQ(codec_.isDecodableFile(specifier(pathOf("two-bands.j2k")), nullptr), 0);
  EXPECT_EQ(failureOf([&] { open(bytesOf("two-bands.j2k")); }), 7);
  // The first byte of a colr box is its method: 2 announces a profile, 1 a numbered colour space.
  // The profile box stands first, so the refusal has to come from the second box.
  Bytes const profile = box("colr", {2, 0, 0, 0, 0, 0, 0});
  for (std::uint8_t const cmykOrLab : {12, 14})
    EXPECT_EQ(
        failureOf([&] {
          open(wrapped("tiles.j2k",
                       joined({profile, box("colr", {1, 0, 0, 0, 0, 0, cmykOrLab})})));
        }),
        7);

  Bytes cut = bytesOf("rgb.j2k");
  // With 450 bytes the picture still opens and the failure comes with the first row. With 50
  // bytes, further down, opening itself fails.
  cut.resize(450);
  open(cut);
  Rows const all = rows();
  all->beginReadingRows();
  DataBuffer row(all->rowBytes());
  // The row is filled with 7 beforehand, so that the zeros counted below must have been written by
  // the failing getRow.
  std::fill_n(row.dataPtr(), row.numBytes(), 7);
  EXPECT_EQ(failureOf([&] { all->getRow(&row); }), 8);
  EXPECT_EQ(std::count(row.dataPtr(), row.dataPtr() + row.numBytes(), 0), row.numBytes());

  cut.resize(50);
  EXPECT_EQ(codec_.isDecodableFile(stored(cut), nullptr), 2);
  EXPECT_EQ(failureOf([&] { open(cut); }), 8);
}

TEST_F(Jpeg2000Reading, ACopyShowsWhatWasWrittenOverTheFile) {
  testsupport::TableFinder own;  // else it isn't copied, but opened by its name
  FileReadDescriptor const file(stored(bytesOf("4-bits.j2k")), &codec_, &own);
  stored(bytesOf("signed.j2k"));
  // Sets a time far from that of the first write, since two writes in quick succession could carry
  // the same one and the change might go unnoticed.
  std::filesystem::last_write_time(folder_ / "a.jp2", {});
  Bytes const pixels = testsupport::collectRows(
      std::unique_ptr<RowProviderInterface>(FileReadDescriptor(file).read()));
  EXPECT_EQ(pixels.back(), pattern(39, 29, 0));
}

// Puts the grid into an xml box nested in two asoc boxes. The origin is the centre of the first
// pixel, so the expected corners lie half a cell further out.
Bytes withGrid(std::string const& system, std::string const& origin,
               std::string const& first, std::string const& second) {
  std::string const xml = "<a><gml:RectifiedGrid><gml:origin><gml:Point srsName='" +
                          system + "'>" + origin +
                          "</gml:Point></gml:origin><gml:offsetVector>" + first +
                          "</gml:offsetVector><gml:offsetVector>" + second +
                          "</gml:offsetVector></gml:RectifiedGrid></a>";
  return wrapped("signed.j2k", {},
                 box("asoc", box("asoc", box("xml ", {xml.begin(), xml.end()}))));
}

struct PlaceCase {
  char const* name;
  std::function<Bytes()> bytes;
  double left, bottom, cellX, cellY, rotation;
  Correlation::Units units;
  char const* system;
  int numProperties;
};

class Jpeg2000Places : public Jpeg2000Reading,
                       public testing::WithParamInterface<PlaceCase> {};

TEST_P(Jpeg2000Places, AreTheLowerLeftCorner) {
  PlaceCase const& expected = GetParam();
  open(expected.bytes());
  auto const property = correlation();
  // A place from a box has this type. One from a world file does not, which the world file test
  // below relies on.
  auto const* const own = dynamic_cast<Jpeg2000Correlation*>(property.get());
  ASSERT_TRUE(own);
  Jp2GeoReference const place = own->place();
  EXPECT_NEAR(place.lowerLeft.x, expected.left, 1e-9);
  EXPECT_NEAR(place.lowerLeft.y, expected.bottom, 1e-9);
  EXPECT_EQ(place.cell, Vector2d(expected.cellX, expected.cellY));
  EXPECT_NEAR(place.rotation, expected.rotation, 1e-12);
  EXPECT_EQ(place.units, expected.units);
  StringBuffer system;
  own->getCoordinateSystemDescription(system);
  EXPECT_EQ(system.toUtf8(), expected.system);
  std::unique_ptr<CodecSupport::PropertyList> const list(
      frame_->newPropertySetIterator());
  EXPECT_EQ(list->numProperties(), expected.numProperties);
}

INSTANTIATE_TEST_SUITE_P(
    Jpeg2000, Jpeg2000Places,
    testing::Values(
        PlaceCase{"Degrees", [] { return bytesOf("degrees.jp2"); }, 10, 35, 0.25, 0.5, 0,
                  Correlation::Degrees, "WGS84 / GEODETIC", 3},
        PlaceCase{"TurnedInSurveyFeet", [] { return bytesOf("turned-feet.jp2"); }, 1090,
                  1880, 5, 5, std::atan2(3, 4), Correlation::Feet,
                  "EPSG:4269 / EPSG:2263", 3},
        PlaceCase{"GmlProjected",
                  [] {
                    // Left is 105 - 10 / 2 = 100. The top is 990 + 20 / 2 = 1000, and 30 rows of
                    // 20 below it the bottom is 400.
                    return withGrid("urn:ogc:def:crs:EPSG::32632",
                                    "<gml:pos>105 990</gml:pos>", "10 0", "0 -20");
                  },
                  100, 400, 10, 20, 0, Correlation::Metres, "WGS84 / EPSG:32632", 3},
        PlaceCase{"GmlLatitudeAndRowsFirst",
                  [] {
                    // Latitude comes first here, and the first vector steps down the rows: the top
                    // is 49.75 + 0.25 = 50, the bottom 50 - 30 * 0.5 = 35, the left 10.125 - 0.125
                    // = 10.
                    return withGrid("urn:ogc:def:crs:EPSG:6.6:4258",
                                    "<gml:pos>49.75 10.125</gml:pos>", "-0.5 0",
                                    "0 0.25");
                  },
                  10, 35, 0.25, 0.5, 0, Correlation::Degrees, "EPSG:4258 / GEODETIC", 3},
        PlaceCase{"GmlOfNoKnownSystem",
                  [] {
                    return withGrid("plan7", "<gml:coordinates>1,59</gml:coordinates>",
                                    "2 0", "0 -2");
                  },
                  0, 0, 2, 2, 0, Correlation::NoUnits, "", 1}),
    [](auto const& info) { return info.param.name; });

TEST_F(Jpeg2000Reading, AWorldFileCountsOnlyWithoutABoxThatIsUnderstood) {
  testsupport::writeFile(folder_ / "a.j2w", "2\n0\n0\n-2\n1\n59\n");
  Bytes const uuid(Jp2Boxes::geoTiffUuid.begin(), Jp2Boxes::geoTiffUuid.end());
  // The first grid is turned by 45 degrees, the second has rows that run upwards, and the third
  // box holds a TIFF header that breaks off. None gives a place, so the world file has to step in.
  for (Bytes const& bytes :
       {withGrid("", "<pos>0 0</pos>", "1 1", "1 -1"),
        withGrid("", "<pos>0 0</pos>", "1 0", "0 1"),
        wrapped("signed.j2k", {}, box("uuid", joined({uuid, {'I', 'I', 42, 0, 99}})))}) {
    open(bytes);
    ASSERT_TRUE(correlation());
    EXPECT_FALSE(dynamic_cast<Jpeg2000Correlation*>(correlation().get()));
  }
  // a.j2w is still there, but the box of this picture is understood and wins.
  open(bytesOf("degrees.jp2"));
  EXPECT_TRUE(dynamic_cast<Jpeg2000Correlation*>(correlation().get()));
}

}  // namespace
