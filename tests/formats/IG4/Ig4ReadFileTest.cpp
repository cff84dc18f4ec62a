/*
 * Builds small drawing files in memory, opens them through Ig4FormatCodec and checks the rows,
 * sizes and properties that come out. The packed codes begin at position 4, so strips of two bytes
 * stand at 4, 6 and 8. A strip table gives the rows in a strip and these positions, and entry 1
 * tells where the last strip ends. Each test adds the directory last and then either probes the
 * bytes or opens them.
 */
#include <gtest/gtest.h>

#include "formats/IG4/Ig4Properties.h"
#include "tests/support/BitonalRows.h"
#include "tests/support/CodecFileTest.h"
#include "tests/support/DrawingFile.h"
#include "tests/support/OpenFrame.h"

using namespace testsupport;

namespace {

constexpr int ig4 = 5;

// Strips of two bytes, for rows of 8 pixels.
std::string const twoRows = "001 0111 10 1  111 000";  // 2 white, 3 black
// The row takes 9 of the 16 bits. The 7 zeros behind it code no second row, so that one comes out
// white.
std::string const oneRow = "001 1100 10  0000000";     // 5 white, 3 black
std::string const badCode = "0000000 111111111";

DrawingFile withStrips(int rows, std::string const& codes) {
  return DrawingFile(rows, 8).data(packBits(codes, true));
}

using Ig4Reading = CodecFileTest<Ig4FormatCodec>;

// The answer is 0 for a file that is taken and 2 for one that isn't. Three lost bytes at the start
// change nothing, but a fourth does, and so does one flipped bit in the directory.
TEST_F(Ig4Reading, ProbeAsksOnlyForTheDirectory) {
  Bytes file = DrawingFile(0, 0).withDirectory(ig4);
  file.erase(file.begin(), file.begin() + 3);
  EXPECT_EQ(probe(file), 0);
  EXPECT_EQ(probe(Bytes(file.begin() + 1, file.end())), 2);
  file[16] ^= 1;
  EXPECT_EQ(probe(file), 2);
  EXPECT_EQ(probe(DrawingFile(1, 1).withDirectory(2)), 2);
}

TEST_F(Ig4Reading, EachStripStartsAfreshAndAShortOneEndsInWhite) {
  // The high half of a position doesn't count.
  auto const read = open(withStrips(5, twoRows + oneRow + twoRows)
                             .entry(1, 10)
                             .stripTable(2, {4, 6 + (1LL << 32), 8})
                             .withDirectory(ig4));
  // The second pass must give the same rows from the same frame. Five rows leave only one for the
  // third strip, although its codes hold two.
  for (int time = 0; time < 2; ++time) {
    BitonalRows const rows(read);
    EXPECT_EQ(rows.bytes, (Bytes{0x38, 0x38, 0x07, 0, 0x38}));
    EXPECT_TRUE(rows.errors.empty());
  }
}

TEST_F(Ig4Reading, BadCodeThrowsAndSpoilsOnlyItsStrip) {
  BitonalRows const rows(open(withStrips(6, twoRows + badCode + twoRows)
                                  .stripTable(2, {4, 6, 8})
                                  .entry(1, 10)
                                  .withDirectory(ig4)));
  // Both rows of the second strip stay 0 and each reports an error, first the decoder's own and
  // then 8.
  EXPECT_EQ(rows.bytes, (Bytes{0x38, 0x38, 0, 0, 0x38, 0x38}));
  EXPECT_EQ(rows.errors, (std::vector{BitonalRows::otherError, 8}));
}

TEST_F(Ig4Reading, RowBeforeABadCodeCanBeReadAgain) {
  // The codes take 10 + 16 + 6 = 32 bits, so this single strip runs from 4 to 8.
  auto const read = open(withStrips(2, "001 0111 10 1 " + badCode + "000000")
                             .stripTable(2, {4})
                             .entry(1, 8)
                             .withDirectory(ig4));
  auto const rows = read.rowIterator();
  Orvi::DataBuffer row(1);
  for (int time = 0; time < 2; ++time) {
    // Starting over must work even after the second row has thrown.
    rows->beginReadingRows();
    rows->getRow(&row);
    EXPECT_EQ(*row.dataPtr(), 0x38);
    rows->incrementRowPointer();
    EXPECT_TRUE(thrownBy([&] { rows->getRow(&row); }));
  }
}

TEST_F(Ig4Reading, UnsoundStripsGiveASizeButNoRows) {
  auto const file = [] { return withStrips(4, twoRows + twoRows); };
  // The first pair fixes the type of the list, and the braces behind it convert to that. A sound
  // file has two rows to a strip, strips at 4 and 6 and an end at 8; each case leaves out or
  // spoils one of these. With one row to a strip, two strips cover just 2 of the 4 rows.
  for (auto const& [name, damaged] : {
           std::pair("no table", file().entry(1, 8)),
           {"no end", file().stripTable(2, {4, 6})},
           {"cut table", file().entry(1, 8).entry(3)},
           {"no strips", file().entry(1, 8).stripTable(2, {})},
           {"257 strips",
            file().entry(1, 8).stripTable(2, std::vector<std::int64_t>(257))},
           {"strips of no rows", file().entry(1, 8).stripTable(0, {4, 6})},
           {"too few rows", file().entry(1, 8).stripTable(1, {4, 6})},
           {"negative", file().entry(1, 8).stripTable(2, {-1, 6})},
           {"backwards", file().entry(1, 8).stripTable(2, {6, 4})},
           {"behind the end", file().entry(1, 5).stripTable(2, {4, 6})},
           {"beyond the file", file().entry(1, 9999).stripTable(2, {4, 6})},
       }) {
    OpenFrame const read = open(damaged.withDirectory(ig4));
    EXPECT_EQ(read.rows, 4) << name;
    EXPECT_EQ(typeThrownBy<Orvi::FormatCodecException>([&] { read.rowIterator(); }), 8)
        << name;
  }
}

TEST_F(Ig4Reading, AllHeadersAndEditsComeBeforeTheWorldFile) {
  // Pixels of 3 units with the centre of the first at 1.5, 58.5, so that 20 rows reach from 60
  // down to 0.
  writeFile(folder_ / "picture.i4w", "3\n0\n0\n-3\n1.5\n58.5\n");
  // The bit at 40 lies in the high half of the value and drops out, which leaves 168, the size of
  // the data.
  OpenFrame const read = open(DrawingFile(20, 10)
                                  .rasterHeader({.quarterTurns = 1})
                                  .rasterHeader({.pixelSize = 0})
                                  .entry(5, (1LL << 40) + 168, 1)
                                  .data(Bytes(168))
                                  .withDirectory(ig4));

  auto const places = read.properties<Orvi::FormatCodecCorrelation>();
  ASSERT_EQ(places.size(), 3u);
  // The headers come first and in their order. A pixel size of 0 turns into 1 in the second.
  EXPECT_EQ(placeOf(*places[0]), (std::vector<double>{100, 200, 2, 2, 6, 0}));
  EXPECT_EQ(placeOf(*places[1]), (std::vector<double>{100, 200, 1, 1, 6, 0}));
  EXPECT_EQ(read.properties<Ig4Density>().size(), 2u);
  EXPECT_EQ(read.property<Ig4ForegroundColor>()->getColor().pixelType,
            Orvi::DataModelAttributes::PixelBitonal);

  auto const edits = read.property<Ig4RasterEdits>();
  ASSERT_TRUE(edits && edits->getNumProperties() == 1);
  auto const& edit = dynamic_cast<Ig4RectangleEdit&>(*edits->getProperty(0));
  EXPECT_EQ(edit.getIg4PropertyId(), 3);
  EXPECT_EQ(edit.getLevel(), -1);
}

}  // namespace
