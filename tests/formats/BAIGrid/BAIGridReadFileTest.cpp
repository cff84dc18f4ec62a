/*
 * Builds binary grid coverages byte by byte, as a folder of .adf files, and checks how the codec
 * decodes them. A test fills in a Coverage, saved() turns it into header, bounds, statistics, tile
 * records and tile index, and open() reads the folder back through an OpenFrame. The files stay in
 * the folder between calls, so a test can cut one or add a projection, colour or metadata file and
 * open it again. The last fixture builds on the first and looks at palettes and labels.
 */
#include <gmock/gmock.h>

#include <array>
#include <cfloat>
#include <cmath>

#include "formats/BAIGrid/BAIGridFormatCodec.h"
#include "formats/BAIGrid/BAIGridProperties.h"
#include "tests/support/OpenFrame.h"
#include "tests/support/SessionTest.h"

namespace {

using namespace testsupport;
using CodecSupport::storeBig;
using testing::ElementsAre;
using testing::HasSubstr;
using Cells = std::vector<int>;

// What an int cell without data reads as: one above the smallest int.
constexpr int none = -2147483647;

/// Tiles of 2 x 2 cells.
struct Coverage {
  std::vector<Bytes> tiles = {{0, 1, 7}};  // records without their size; empty for none
  // Not stored as counts: saved() turns them into bounds, from which the codec has to work them
  // out again. Hence fractions and NAN are possible.
  double columns = 2, rows = 2;
  // Wide enough to keep the cells int; a range within 0 to 254 makes them bytes.
  double minimum = -1e9, maximum = 1e9;
  // Type 1 holds ints and type 2 floats; plain = 1 marks int tiles that aren't compressed.
  int cellType = 1, plain = 0;
  int tilesPerRow = 1, tilesPerColumn = 2, tileWidth = 2;
};

class BAIGridReading : public SessionTest {
 protected:
  // Overwrites the five .adf files and leaves others in the folder alone, such as prj.adf or a
  // .clr file.
  Orvi::FileSpecifier saved(Coverage const& coverage) {
    std::filesystem::create_directory(own_);
    Bytes header{'G', 'R', 'I', 'D', '1', '.', '2'};
    header.resize(308);
    // Numbers are stored with the high byte first, at fixed places in a header of 308 bytes. The
    // last pair sets the tile height, which is 2 throughout.
    for (auto const& [at, value] : {std::pair{16, coverage.cellType},
                                    {20, coverage.plain},
                                    {288, coverage.tilesPerRow},
                                    {292, coverage.tilesPerColumn},
                                    {296, coverage.tileWidth},
                                    {304, 2}})
      storeBig<int>(&header[at], value);
    storeBig<double>(&header[256], 30);
    storeBig<double>(&header[264], 10);
    writeFile(own_ / "hdr.adf", header);
    // Left, bottom, right and top, with cells 30 wide and 10 high: two columns and two rows end at
    // 160 and 220.
    saveDoubles("dblbnd.adf",
                {100, 200, 100 + 30 * coverage.columns, 200 + 10 * coverage.rows});
    saveDoubles("sta.adf", {coverage.minimum, coverage.maximum, 3, 4});
    saveTiles(coverage.tiles);
    return specifier(own_ / "hdr.adf");
  }
  OpenFrame open(Coverage const& coverage) { return {codec_, saved(coverage)}; }
  void cut(char const* name, int lost) {
    std::filesystem::resize_file(own_ / name,
                                 std::filesystem::file_size(own_ / name) - lost);
  }

  BAIGridFormatCodec const codec_{};
  std::filesystem::path const own_ = folder_ / "soil";

 private:
  void saveDoubles(char const* name, std::array<double, 4> const& values) {
    Bytes bytes(32);
    for (int i = 0; i < 4; ++i) storeBig<double>(&bytes[8 * i], values[i]);
    writeFile(own_ / name, bytes);
  }
  // Places and sizes count words of two bytes. The tile {0, 1, 7} takes two words, the second
  // filled up with a zero. Its record starts at byte 100, so the index says 50 and 2, and the next
  // one starts at 106, which is 53. An empty tile gets an entry of size 0.
  void saveTiles(std::vector<Bytes> const& tiles) {
    Bytes records{0, 0, 0x27, 0x0A, 0xFF, 0xFF};
    records.resize(100);
    Bytes index = records;
    for (Bytes const& tile : tiles) {
      std::size_t const words = (tile.size() + 1) / 2, start = records.size();
      index.resize(index.size() + 8);
      storeBig<std::uint64_t>(&index[index.size() - 8],
                              std::uint64_t{start / 2} << 32 | words);
      records.resize(start + 2 + 2 * words);
      storeBig<std::uint16_t>(&records[start], words);
      std::ranges::copy(tile, records.begin() + start + 2);
    }
    // The index states its own length in words: 108 bytes with one tile give 54.
    storeBig<int>(&index[24], index.size() / 2);
    writeFile(own_ / "w001001.adf", records);
    writeFile(own_ / "w001001x.adf", index);
  }
};

// A tile starts with its form, the number of bytes of its minimum and the signed minimum, to which
// the stored values are added. With minimum -2 the bits 1001 give -1, -2, -2, -1. In the forms
// with runs of no data, a count of 0xFE means 256 - 254 = 2 cells without data. Cells that the
// codes don't reach have no data either, and that is no damage here.
TEST_F(BAIGridReading, EveryFormOfTileIsDecoded) {
  std::pair<Bytes, Cells> const cases[] = {
      {{0x00, 3, 0x80, 0, 0}, Cells(4, -8388608)},
      {{0x01, 1, 0xFE, 0x90}, {-1, -2, -2, -1}},
      {{0x04, 2, 0xFF, 0xFE, 0x12, 0xF0}, {-1, 0, 13, -2}},
      {{0x08, 4, 0, 1, 0, 0, 1, 2, 3, 255}, {65537, 65538, 65539, 65791}},
      {{0x10, 1, 0x9C, 0, 1, 1, 0, 0, 0, 255, 255}, {-99, 156, -100, 65435}},
      {{0x20, 0, 0, 0, 0, 1, 1, 0, 0, 0, 255, 255, 255, 255, 0, 0, 0, 0},
       {1, 1 << 24, -1, 0}},
      // One white and one black; no white and two black.
      {{0xFF, 1, 5, 0x1D, 0x00, 0x35, 0xC0}, {5, 6, 6, 6}},
      {{0xCF, 0, 1, 1, 2, 0xFE, 1, 0, 3}, {258, none, none, 3}},
      {{0xD7, 1, 10, 0xFF, 2, 1, 2, 128, 1, 3}, {none, 11, 12, none}},
      {{0xDF, 1, 10, 1, 0xFE, 1}, {10, none, none, 10}},
      {{0xE0, 0, 3, 0, 1, 0, 0, 1, 255, 255, 255, 255}, {65536, 65536, 65536, -1}},
      {{0xF0, 0, 1, 255, 255, 3, 0, 1}, {65535, 1, 1, 1}},
      {{0xF8, 0, 3, 200, 2, 1}, {200, 200, 200, none}},  // a run that is too long
      {{0xFC, 1, 1, 2, 5, 2}, {6, 6, none, none}},       // a run without its value
      {{0xCF, 0, 3, 0, 1, 0}, {1, none, none, none}},
      {{}, Cells(4, none)},
  };
  for (auto const& [tile, cells] : cases) EXPECT_EQ(open({{tile}}).pixels<int>(), cells);
}

TEST_F(BAIGridReading, TilesWithoutCompressionHaveNoHead) {
  // Read as ints or as floats, the same bytes give 0x3F800000 or 1. The 17th byte is surplus and
  // has to be ignored.
  Bytes const tile{0x3F, 0x80, 0, 0, 0, 0, 0, 0, 0xC0, 0, 0, 0, 0, 0, 0, 0};
  EXPECT_THAT(open({.tiles = {tile}, .plain = 1}).pixels<int>(),
              ElementsAre(0x3F800000, 0, -0x40000000, 0));
  // The third row needs a second tile, which the index doesn't have, so its cells have no data.
  EXPECT_THAT(open({.tiles = {tile}, .rows = 3, .cellType = 2}).pixels<float>(),
              ElementsAre(1, 0, -2, 0, -FLT_MAX, -FLT_MAX));
}

// 3.4 columns and 2.6 rows both round to 3. The tiles lie row by row, three to a row, so the
// third, filled with 9, falls outside the grid and the fifth gives the corner cell.
TEST_F(BAIGridReading, StatisticsChooseTheCellsAndWhatExceedsThemHasNoData) {
  // The index has room for a third tile in each row.
  Coverage coverage{
      .tiles = {{8, 0, 1, 2, 3, 4}, {0, 2, 1, 44}, {0, 1, 9}, {}, {0, 3, 1, 0, 0}},
      .columns = 3.4,
      .rows = 2.6,
      .minimum = 0,
      .maximum = 254,
      .tilesPerRow = 3};
  // Up to 254 the cells fit into bytes, with 255 left over for no data; 300 and 65536 don't fit
  // and become 255.
  EXPECT_THAT(open(coverage).pixels(), ElementsAre(1, 2, 255, 3, 4, 255, 255, 255, 255));
  EXPECT_TRUE(open(coverage).properties<BAIGridVoidDataProperty>().empty());
  coverage.maximum = 255;
  OpenFrame const grid = open(coverage);
  // A maximum of 255 takes that spare value away, so the cells become 16 bits wide. Now 300 fits,
  // though it is above the maximum, while 65536 still has no place.
  EXPECT_THAT(grid.pixels<std::int16_t>(),
              ElementsAre(1, 2, 300, 3, 4, 300, -32768, -32768, -32768));
  short noData = 0;
  unsigned short key = 0;
  grid.property<BAIGridVoidDataProperty>()->getValue(noData);
  grid.property<BAIGridTransparencyProperty>()->getKeyColors(&key);
  EXPECT_EQ(noData, -32768);
  EXPECT_EQ(key, 0x8000);
}

// Two tiles lie one above the other. The upper one must still deliver its four cells, and the
// lower one must throw in the frame, while getLine() on the dataset fills the line with no data.
TEST_F(BAIGridReading, RowsOfADamagedTileThrow) {
  Bytes const good{0, 1, 7};
  auto const expectDamage = [&] {
    EXPECT_EQ(OpenFrame(codec_, own_).pixelsBeforeDamage<int>(), Cells(4, 7));
    Cells line(2);
    BAIGridDataset(specifier(own_)).getLine(2, line.data());
    EXPECT_EQ(line, Cells(2, none));
  };
  // In turn: a minimum of five bytes, a minimum that is missing, two cells of four, one row of
  // two, and bits that fit no run code.
  for (Bytes const& tile :
       {Bytes{0, 5, 0, 0, 0, 0, 0}, Bytes{8, 4}, Bytes{8, 0, 1, 2},
        Bytes{0xFF, 0, 0x1D, 0x00}, Bytes{0xFF, 0, 0, 0x80, 0, 0x80}}) {
    saved({.tiles = {good, tile}, .rows = 4});
    expectDamage();
  }
  for (char const* const name : {"w001001.adf", "w001001x.adf"}) {
    saved({.tiles = {good, good}, .rows = 4});
    // For the records the lost byte is mere filling, but the tile counts as damaged all the same.
    cut(name, 1);
    expectDamage();
  }
}

TEST_F(BAIGridReading, UnusableCoverageHasNoFrame) {
  // Three columns need more than the one tile of width 2, and five rows more than two tiles of
  // height 2. 0.4 rows round to none. The last case has enough tiles, but 10^14 cells.
  Coverage const cases[] = {
      {.columns = 3},
      {.rows = 5},
      {.columns = NAN},
      {.rows = 0.4},
      {.cellType = 3},
      {.tileWidth = 0},
      {.tileWidth = 1 << 30},
      {.columns = 1e5, .rows = 1e9, .tilesPerRow = 1 << 30, .tilesPerColumn = 1 << 30},
  };
  for (Coverage const& coverage : cases) {
    OpenFrame const grid = open(coverage);
    EXPECT_EQ(grid.frame, nullptr) << &coverage - cases;
    EXPECT_EQ(grid.file->numFilesInClosureSet(), 0);
  }
}

TEST_F(BAIGridReading, ProbeWantsTheFolderOrOneOfItsFiles) {
  saved({});
  // The case of the name doesn't matter, and any file of the coverage will do in place of the
  // folder.
  EXPECT_EQ(codec_.isDecodableFile(specifier(own_ / "W001001.ADF"), nullptr),
            codec_.Decodable);
  EXPECT_EQ(codec_.isDecodableFile(specifier(own_ / "a.tif"), nullptr),
            codec_.NotThisFormat);
  cut("sta.adf", 1);
  EXPECT_EQ(codec_.isDecodableFile(specifier(own_), nullptr), codec_.NotThisFormat);
}

TEST_F(BAIGridReading, ProjectionFileNamesSystemAndUnits) {
  using Place = BAIGridCorrelationProperty;
  EXPECT_FALSE(open({}).property<Place>()->hasCoordinateSystemDescription());
  // Line ends, tabs and spaces separate the words alike, and the last key lacks its value.
  writeFile(own_ / "prj.adf",
            "projection utm\r\nZone\t13 Datum NAD27 Units METERS Xshift");
  OpenFrame const grid = open({});
  EXPECT_THAT(placeOf(*grid.property<Place>()),
              ElementsAre(100, 200, 30, 10, Place::Metres, 0));
  EXPECT_THAT(coordinateSystemOf(*grid.property<Place>()),
              testing::AllOf(HasSubstr("27"), HasSubstr("UTM"), HasSubstr("13")));
  // The five .adf files come first; counted from zero, the projection file is member 5.
  EXPECT_EQ(grid.file->getClosureSetMember(5).path(), own_ / "prj.adf");
}

class BAIGridColours : public BAIGridReading {
 protected:
  // The range 0 to 9 gives byte cells, which can have a palette.
  OpenFrame classes() { return open({.minimum = 0, .maximum = 9}); }
  Bytes firstEntries() {
    Bytes entries(6);
    classes().frame->getPaletteEntries(2, entries.data());
    return entries;
  }
};

TEST_F(BAIGridColours, NearestAndBestNamedFileIsTaken) {
  std::array<unsigned char, 256> alphas{};
  ASSERT_TRUE(
      classes().property<BAIGridTransparencyProperty>()->getGrayAlphas(alphas.data()));
  // With no colours found the picture is grey, and just the no-data value 255 is transparent.
  EXPECT_EQ(std::pair(alphas[0], alphas[255]),
            (std::pair<std::uint8_t, std::uint8_t>(255, 0)));
  writeFile(own_ / "Metadata.xml", "");
  writeFile(own_ / "x.Clr", "1 9 9 9");
  // Of each colour the low byte counts, so 256, 257 and -1 become 0, 1 and 255. Neither the line
  // with # nor the one with tabs sets entry 0. The file beside the folder is taken although x.Clr
  // lies within, as an ending in mixed case isn't found.
  writeFile(folder_ / "b.clr", "1 256 257 -1 dry\r\n#0 1 1 1\n300 1 2 3\n0\t1\t1\t1\n");
  EXPECT_THAT(firstEntries(), ElementsAre(0, 0, 0, 0, 1, 255));
  writeFile(own_ / "c.CLR", "0 1 1 1");
  writeFile(own_ / "d.clr", "0 2 2 2");
  // A file in the folder goes before one beside it, and c.CLR before d.clr. One with the name of
  // the folder, soil.clr, goes before both.
  EXPECT_EQ(firstEntries()[0], 1);
  writeFile(own_ / "soil.clr", "0 3 3 3");
  EXPECT_EQ(firstEntries()[0], 3);
  EXPECT_TRUE(
      classes().property<BAIGridTransparencyProperty>()->getPaletteAlphas(alphas.data()));
}

TEST_F(BAIGridColours, DocumentGivesColoursAndLabels) {
  // The outer element is never closed, and the document is still used. Colours are fractions here:
  // 0.5 * 255 gives 127, and values outside 0 to 1 are limited to 0 or 255.
  writeFile(
      folder_ / "Metadata.xml",
      "<broken><eainfo><detailed><attr/><attr/><attr><attrdomv>"
      "<edom><edomv>2</edomv><edomvd>Sand <![CDATA[&]]> <!-- -->clay</edomvd></edom>"
      "<edom><edomv>2</edomv><edomvd>Again</edomvd></edom><edom><edomv>10</edomv></edom>"
      "</attrdomv></attr></detailed><overview><eaover>Colours\r\n"
      "0 0.5 -0.2 1.700000000\r\n1 1 0 0.2</eaover></overview></eainfo>");
  EXPECT_THAT(firstEntries(), ElementsAre(127, 0, 255, 255, 0, 51));
  OpenFrame const grid = classes();
  auto const labels = grid.property<BAIGridInclusivePropertySet>();
  ASSERT_EQ(labels->getNumProperties(), 2);
  auto const& second = dynamic_cast<BAIGridStringProperty&>(*labels->getProperty(1));
  Orvi::StringBuffer text;
  second.getValue(text);
  // The first entry for 2 stands, not "Again". Its text is joined from plain text, a CDATA section
  // and what follows the comment.
  EXPECT_EQ(second.getName().toUtf8() + text.toUtf8(), "2Sand & clay");
}

}  // namespace
