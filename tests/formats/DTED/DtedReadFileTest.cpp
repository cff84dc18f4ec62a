/*
 * Builds a tiny DTED elevation file in memory, saves it in the test's folder and reads it back
 * through the codec as pixels, properties, listings and companion files. The builder lays fields
 * over a blank header of fixed length, so a case alters one field by giving its offset and new
 * bytes. The expected numbers follow from those fields and change with them.
 */
#include <gmock/gmock.h>

#include "core/base/DataBuffer.h"
#include "core/property/FormatCodecExternalCorrelation.h"
#include "formats/DTED/DTEDDataSet.h"
#include "formats/DTED/DtedFormatCodec.h"
#include "formats/DTED/DtedProperties.h"
#include "tests/support/OpenFrame.h"
#include "tests/support/SessionTest.h"

namespace {

using namespace testsupport;
using namespace std::string_literals;
using testing::DoubleEq;
using testing::ElementsAre;
using testing::HasSubstr;

// Offsets count from the start of the UHL block, so labels put before it shift the whole file but
// not these numbers.
constexpr int dsi = 80, acc = dsi + 648;

/// Two lines of three points, 6 and 3 seconds apart, a little south-west of 0, 0.
std::string cell(int at = 0, std::string const& change = "") {
  // Later entries overwrite earlier ones, so the change goes last: "1" at dsi + 63 turns DTED0
  // into DTED1. The default empty change replaces nothing.
  std::pair<int, std::string> const fields[] = {
      {0, "UHL1"},
      {dsi, "dsiU"},
      {dsi + 59, "DTED0"},
      {dsi + 90, "9805"},
      {dsi + 141, "E96wgs84"},
      {dsi + 185, "001500.0S0003000.0W001500S0003000W"},
      {dsi + 273, "003000600003000200"},
      {acc, "ACC0012NA  "},
      {at, change}};
  // The header takes 728 + 2700 = 3428 bytes. Fields replace as many bytes as they bring, so the
  // records stay in place.
  std::string file(acc + 2700, ' ');
  for (auto const& [place, text] : fields) file.replace(place, text.size(), text);
  // The s suffix keeps the zero bytes, at which a plain literal would end. The top bit is the
  // sign: 80 01 is -1 and 80 00 is 0. The closing "sum." is not the real sum of the record.
  for (auto const& points : {"\x00\x01\x80\x01\x7F\xFF"s, "\xFF\xFF\x80\x00\x01\x00"s})
    file += "\xAA\0\0\1\0\2\0\3"s + points + "sum.";
  return file;
}

class DtedReading : public SessionTest {
 protected:
  Orvi::FileSpecifier saved(std::string const& bytes) {
    // The name is the same for each call, so a later file replaces the earlier one.
    writeFile(folder_ / "n.dt0", bytes);
    return specifier(folder_ / "n.dt0");
  }

  DtedFormatCodec const codec_{};
};

TEST_F(DtedReading, RecordsAfterTapeLabelsAreRowsOfSignAndMagnitude) {
  // Both labels are 80 bytes long, which moves the header and the records by 160.
  OpenFrame const grid(codec_, saved("VOL" + std::string(77, ' ') + "hdr" +
                                     std::string(77, ' ') + cell()));
  EXPECT_THAT(grid.pixels<std::int16_t>(), ElementsAre(1, -1, 32767, -32767, 0, 256));
  int rows = 0, columns = 0;
  grid.frame->dimensions(rows, columns);
  EXPECT_EQ(std::pair(rows, columns), std::pair(2, 3));
  EXPECT_EQ(grid.frame->dataOrientation(), Orvi::OrientationTurnedRight);
}

TEST_F(DtedReading, CutRecordThrows) {
  std::string file = cell();
  // Only the last of the second record's closing bytes is lost. Its points are all there, yet just
  // the first row may come out.
  file.pop_back();
  EXPECT_THAT(OpenFrame(codec_, saved(file)).pixelsBeforeDamage<std::int16_t>(),
              ElementsAre(1, -1, 32767));
}

TEST_F(DtedReading, RowAfterTheLastThrows) {
  OpenFrame const grid(codec_, saved(cell()));
  auto const rows = grid.rowIterator();
  Orvi::DataBuffer row(rows->rowBytes());
  rows->beginReadingRows();
  for (int i = 0; i < rows->numRows(); ++i) rows->incrementRowPointer();
  EXPECT_EQ(typeThrownBy<Orvi::FormatCodecException>([&] { rows->getRow(&row); }), 8);
}

TEST_F(DtedReading, DamagedHeaderIsNotThisFormat) {
  // In turn: a wrong first block, a blanked accuracy block, no points per line, a negative number
  // of lines, and a header one byte short.
  for (std::string const& file :
       {cell(0, "UHX"), cell(acc, "   "), cell(dsi + 281, "0000"),
        cell(dsi + 285, "-002"), cell().substr(0, acc + 2699)}) {
    EXPECT_EQ(codec_.isDecodableFile(saved(file), nullptr), codec_.NotThisFormat);
    EXPECT_EQ(OpenFrame(codec_, saved(file)).frame, nullptr);
  }
}

TEST_F(DtedReading, CellAndItsWorldFileAreInTheirPlace) {
  // Here 899 is the centre of the top row, so its upper edge is 900. Upright the picture is three
  // points high, which gives the lower edge 900 - 3 * 2 = 894 expected below.
  writeFile(folder_ / "n.dtw", "2\n0\n0\n-2\n101\n899\n");
  OpenFrame const grid(codec_, saved(cell()));
  auto const place = grid.property<DtedCorrelation>();
  // The origin is the centre of a point, so the corner lies half a cell further out: -1800 - 6 / 2
  // = -1803 seconds east and -900 - 3 / 2 = -901.5 north.
  EXPECT_THAT(placeOf(*place),
              ElementsAre(DoubleEq(-1803.0 / 3600), DoubleEq(-901.5 / 3600),
                          DoubleEq(6.0 / 3600), DoubleEq(3.0 / 3600), place->Degrees, 0));
  int horizontal = 0, vertical = 0;
  place->getHorizontalEPSGCode(horizontal);
  place->getVerticalEPSGCode(vertical);
  EXPECT_EQ(std::pair(horizontal, vertical), std::pair(4326, 5773));
  EXPECT_EQ(placeOf(*grid.property<Orvi::FormatCodecExternalCorrelation>())[1], 894);
}

TEST_F(DtedReading, HeaderIsShownAsProperties) {
  OpenFrame const grid(codec_, saved(cell()));
  EXPECT_EQ(grid.properties<DtedProperty>().size(), 40u);
  auto const date = grid.property<DtedDateProperty>();
  // The field 9805 has no day, which is told as -1.
  EXPECT_THAT((std::vector{date->year(), date->month(), date->day()}),
              ElementsAre(98, 5, -1));
  EXPECT_FALSE(date->hasDay());
  auto const corner = grid.property<DtedLatLonProperty>();
  double latitude = 0, longitude = 0;
  corner->getDecimalDegrees(latitude, longitude);
  EXPECT_EQ(std::pair(latitude, longitude), std::pair(-0.25, -0.5));
  EXPECT_EQ(corner->getIdentifier(), corner->NamedProperty);
  Orvi::StringBuffer name = corner->getName();
  EXPECT_EQ(name.toUtf8(), "South-west corner");
  // A named property is recognised by its name as well, so the name goes with the identifier.
  EXPECT_TRUE(codec_.isSupportedProperty(corner->NamedProperty, &name));
}

TEST_F(DtedReading, ListingsHaveWhatTheFileTells) {
  // The text ends right before the field at dsi + 141. The 1 after the B is the amendment, and the
  // last four digits, 0005, are year 0 and month 5.
  DTEDDataSet const dataSet(saved(cell(dsi + 126, "PRF89020B120005")));
  EXPECT_THAT(dataSet.header()->listing(),
              HasSubstr("Product Specification = PRF89020B \nAmendment Number = 1 \n"
                        "Date of Product Specification = 0 5 -1 \n"));
  EXPECT_THAT(dataSet.header()->listing(),
              HasSubstr("Number of Longitude lines = 2 \nAbsolute Hori Accuracy = 12 \n"
                        "Number Of SubRegions = 0 \n"));
  // Profiles count from 0, so this is the second record. Its origin comes from the bytes 0 2 0 3
  // at the record's head, and -32767 is listed as void.
  EXPECT_EQ(
      dataSet.getProfile(1)->listing(true),
      "Profile1 : (OriginX = 2, OriginY = 3) \nElevations:\nVOID (no data)  0 256 \n");
}

TEST_F(DtedReading, OnlyLevelZeroHasCompanions) {
  writeFile(folder_ / "n.max", "");
  writeFile(folder_ / "n.avg", "");
  // The file is still called n.dt0, so the level must come from the header and not from the
  // extension.
  EXPECT_EQ(OpenFrame(codec_, saved(cell(dsi + 63, "1"))).file->numFilesInClosureSet(),
            1);
  OpenFrame const grid(codec_, saved(cell()));
  ASSERT_EQ(grid.file->numFilesInClosureSet(), 3);
  // The maximum comes last although it was written first, so the order doesn't follow the writing.
  EXPECT_EQ(grid.file->getClosureSetMember(2).path(), folder_ / "n.max");
}

}  // namespace
