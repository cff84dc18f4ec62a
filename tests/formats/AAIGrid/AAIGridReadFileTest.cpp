/*
 * Writes small ASCII grids to disk and checks what the codec makes of them: cell type, cells,
 * no-data key, position and the answer of the probe. The tests put a text together from a shared
 * header, and open() saves it and hands codec and file to an OpenFrame, through which frame,
 * pixels and properties are read. Two tests go past the codec and ask AAIGridFile for single rows
 * out of order.
 */
#include <gmock/gmock.h>

#include <bit>
#include <cfloat>
#include <climits>
#include <cmath>
#include <cstdlib>
#include <random>

#include "formats/AAIGrid/AAIGridFile.h"
#include "formats/AAIGrid/AAIGridFormatCodec.h"
#include "formats/AAIGrid/AAIGridProperties.h"
#include "tests/support/OpenFrame.h"
#include "tests/support/SessionTest.h"

namespace {

using namespace testsupport;
using testing::ElementsAre;

std::string const corner = "xllcorner 10\nyllcorner 20\ncellsize 0.5\n";
std::string const twoByTwo = "ncols 2\nnrows 2\n" + corner;

class AAIGridReading : public SessionTest {
 protected:
  // Overwrites the same a.asc on each call, so a test works with one text at a time.
  Orvi::FileSpecifier saved(std::string const& text) {
    writeFile(folder_ / "a.asc", text);
    return specifier(folder_ / "a.asc");
  }
  OpenFrame open(std::string const& text) { return {codec_, saved(text)}; }

  // Not const, because one test switches on the guessing of units.
  AAIGridFormatCodec codec_;
};

// The no-data value has no say in the choice of type: -9.5 marks four cells here, yet the grid
// stays int and shows them as -9. A word such as "none" reads as 0, "7e" as 7, and a comma behind
// a number is dropped.
TEST_F(AAIGridReading, WholeNumbersAreFoundInAnyLayout) {
  std::pair<char const*, std::vector<int>> const cases[] = {
      {"1 2\n3 4\n", {1, 2, 3, 4}},
      {"1\r\n-2\t+3\v4", {1, -2, 3, 4}},
      {"\n  NODATA_VALUE -9.999e3\n\nbyteorder LSB\n -9.999e3 2 none 4",
       {-9999, 2, 0, 4}},
      {"nodata_value -9.5\n-9.5 -9.5 -9.5 -9.5", {-9, -9, -9, -9}},
      {"2147483647 -2147483648 7e 00000000001", {INT_MAX, INT_MIN, 7, 1}},
      {"1, 2,\n3, 4", {1, 2, 3, 4}},
  };
  for (auto const& [text, cells] : cases) {
    OpenFrame const grid = open(twoByTwo + text);
    ASSERT_TRUE(grid.frame) << text;
    EXPECT_EQ(grid.frame->dataType(), Orvi::DataModelAttributes::DataSigned) << text;
    EXPECT_EQ(grid.pixels<int>(), cells);
  }
  // Three cells fill one row of two. The second row is short and fails as a whole, so the 3 is not
  // delivered.
  EXPECT_THAT(open(twoByTwo + "1 2 3").pixelsBeforeDamage<int>(), ElementsAre(1, 2));
}

// A fraction, an exponent or a number beyond INT_MAX in one cell is enough. Text behind the last
// cell is ignored, even when it has digits in it.
TEST_F(AAIGridReading, OneCellThatIsNoIntMakesAllFloats) {
  std::pair<char const*, std::vector<float>> const cases[] = {
      {"-9999 7 8 3.5", {-9999, 7, 8, 3.5}},
      {"1 1e5 2 3", {1, 1e5, 2, 3}},
      {"1 2 2147483648 3", {1, 2, 2147483648.0f, 3}},
      {"NaN -inf 1e999 -.5E-999", {NAN, -INFINITY, INFINITY, 0}},
      {"NODATA_value -3.4028235e38\n1 2 3 -3.4028235e38", {1, 2, 3, -FLT_MAX}},
      {"-1.#IND 1.#QNAN0 -1.#INF00 3", {NAN, NAN, -INFINITY, 3}},
      {"NODATA_value null\nnull 0\n3 4", {NAN, 0, 3, 4}},
      {"1 2 3 4.5\nby hand, 2,5", {1, 2, 3, 4.5}},
  };
  for (auto const& [text, cells] : cases)
    EXPECT_THAT(open(twoByTwo + text).pixels<float>(),
                testing::Pointwise(testing::NanSensitiveFloatEq(), cells))
        << text;
}

TEST_F(AAIGridReading, KeyHasTheBitsOfCellsWithoutData) {
  for (std::string const value : {"-nan", "-0.1", "-9999"}) {
    OpenFrame const grid =
        open(twoByTwo + "NODATA_value " + value + "\n1.5 2 3 " + value);
    unsigned int key = 0;
    float noData = 0;
    ASSERT_TRUE(grid.property<AAIGridTransparencyProperty>()->getKeyColors(&key));
    ASSERT_TRUE(grid.property<AAIGridVoidDataProperty>()->getValue(noData));
    // Bits are compared because a NaN is unequal to itself and -0.1 has no exact float.
    EXPECT_EQ(grid.pixels<unsigned int>().at(3), key);
    EXPECT_EQ(std::bit_cast<unsigned int>(noData), key);
  }
}

TEST_F(AAIGridReading, LongFileIsReadInAnyOrderAsStrtodDoes) {
  constexpr int edge = 200;
  std::mt19937_64 random(1);
  std::string text = "ncols 200\nnrows 200\n" + corner;
  std::vector<float> cells;
  for (int i = 0; i < edge * edge; ++i) {
    // The random shift varies the length from one digit to twenty; the point may then land before,
    // between or behind them.
    std::string token = std::to_string(random() >> random() % 64);
    token.insert(random() % (token.size() + 1), 1, '.');
    cells.push_back(static_cast<float>(std::strtod(token.c_str(), nullptr)));
    // Line breaks come every 77 cells and so don't match the rows of 200.
    text += token + (i % 77 ? " " : "\n");
  }
  AAIGridFile grid(saved(text));
  std::vector<float> read(cells.size());
  // 77 and 200 share no factor, so the steps 150, 27, 104 and so on reach each row once, forwards
  // and backwards.
  for (int i = 0, row = 150; i < edge; ++i, row = (row + 77) % edge)
    ASSERT_TRUE(grid.getLine(row, &read[row * edge]));
  EXPECT_EQ(read, cells);
}

TEST_F(AAIGridReading, TokenThatIsTooLongEndsTheRows) {
  // At 498 characters the last token is still a number; one more and its row is lost, which leaves
  // the two cells of the first row.
  EXPECT_EQ(open(twoByTwo + "1 2 3 " + std::string(498, '0')).pixels<int>().size(), 4u);
  EXPECT_EQ(
      open(twoByTwo + "1 2 3 " + std::string(499, '0')).pixelsBeforeDamage<int>().size(),
      2u);
}

TEST_F(AAIGridReading, UnusableGridHasNoFrame) {
  // The probe accepts these texts, and only opening them shows the trouble. A good value further
  // down doesn't make up for a bad one: "cellsize 0" is followed by "cellsize 0.5" and still gives
  // no frame.
  for (std::string const& text : {
           twoByTwo + "xllcenter 1\nyllcenter 1\n1 2 3 4",
           twoByTwo + "NODATA_value 0\n0 0 0",
           "ncols 0\nnrows 2\n" + corner + "1 2 3 4",
           "ncols 2000000000\nnrows 2000000000\n" + corner + "1 2 3 4",
           "ncols 2\nnrows 50\n" + corner + "1 2 3 4",
           corner + "ncols 2\nnrows",
           "xllcorner 10,5\n" + twoByTwo + "1 2 3 4",
           "cellsize 0\n" + twoByTwo + "1 2 3 4",
           twoByTwo + "1 2 3 412,75",
       }) {
    EXPECT_EQ(codec_.isDecodableFile(saved(text), nullptr), codec_.Decodable);
    EXPECT_EQ(open(text).frame, nullptr) << text;
  }
  EXPECT_EQ(codec_.isDecodableFile(
                saved("ncols 1 nrows 1 cellsize 1 xllcorner 1 yllcenter 1"), nullptr),
            codec_.NotThisFormat);
}

TEST_F(AAIGridReading, RowWithADecimalCommaAndThoseBehindItFail) {
  std::string const text = "ncols 2\nnrows 3\n" + corner + "1.5 2\n3 412,75\n5 6";
  EXPECT_THAT(open(text).pixelsBeforeDamage<float>(), ElementsAre(1.5, 2));
  float row[2];
  // Row 2 is well formed, but it fails even when asked for first, since it lies behind the damaged
  // row.
  EXPECT_FALSE(AAIGridFile(saved(text)).getLine(2, row));
}

TEST_F(AAIGridReading, UnitsAreGuessedOnlyWhenAskedFor) {
  using Place = AAIGridCorrelationProperty;
  auto const placeAt = [&](std::string const& x) {
    return placeOf(
        *open("ncols 2\nnrows 1\ncellsize 0.5\nyllcenter 20\nxllcenter " + x + "\n1 2")
             .property<Place>());
  };
  // The header gives the centre of the corner cell, the property its outer corner: 179.25 - 0.5 /
  // 2 = 179 and 20 - 0.25 = 19.75.
  EXPECT_THAT(placeAt("179.25"), ElementsAre(179, 19.75, 0.5, 0.5, Place::NoUnits, 0));
  EXPECT_FALSE(codec_.enableCorrelationUnitsHeuristic(true));
  // Two columns of 0.5 from 179 end exactly at 180, which still passes for degrees. Starting at
  // 179.26 they end at 180.01, which doesn't.
  EXPECT_EQ(placeAt("179.25")[4], Place::Degrees);
  EXPECT_EQ(placeAt("179.26")[4], Place::NoUnits);
}

}  // namespace
