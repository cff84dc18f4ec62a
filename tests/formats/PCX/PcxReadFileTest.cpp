/*
 * Describes small PCX pictures as plain values, turns them into file bytes in memory, and compares
 * what the codec makes of them with pixels, palettes, probe answers and failures written out by
 * hand. The values go through fileOf, which lays out the 128-byte header and appends the image
 * data exactly as given, so a case controls each run, padding byte and missing byte. Tests that
 * need a header the description can't express patch single bytes of the result.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "core/base/DataBuffer.h"
#include "core/codec/FormatCodecException.h"
#include "core/codec/RowIteratorInterface.h"
#include "formats/PCX/PcxFormatCodec.h"
#include "tests/support/CodecFileTest.h"
#include "tests/support/MemoryStream.h"
#include "tests/support/Thrown.h"

using namespace testsupport;
using Orvi::DataModelAttributes;

namespace {

struct Picture {
  std::uint8_t bits, planes, columns, rows, bytesPerLine;
  Bytes data = {};
  bool saysGrey = false;
  std::uint8_t encoding = 1;
  Bytes palette = {};
};

// Both ends of the window are inclusive: 3 columns from column 10 end at 12, which is 9 + 3. With
// 0 columns the end lies before the start, and one of the impossible headers relies on that.
Bytes fileOf(Picture const& picture) {
  // The window starts at column 10 and row 20.
  Bytes header{10, 5, picture.encoding, picture.bits, 10, 0, 20, 0};
  // This must come before the fields below, which index past the first eight bytes. It also zeroes
  // what isn't set, such as the high bytes of the window's end.
  header.resize(128);
  header[8] = 9 + picture.columns;
  header[10] = 19 + picture.rows;
  std::ranges::copy(picture.palette, &header[16]);
  header[65] = picture.planes;
  header[66] = picture.bytesPerLine;
  header[68] = picture.saysGrey ? 2 : 1;
  return joined({header, picture.data});
}

using PcxReading = CodecFileTest<PcxFormatCodec>;

struct PixelCase {
  char const* name;
  Bytes file;
  Bytes pixels;
};

class PcxPixels : public PcxReading, public testing::WithParamInterface<PixelCase> {};

TEST_P(PcxPixels, AreDelivered) {
  Bytes const& file = GetParam().file;
  EXPECT_EQ(open(file).pixels(), GetParam().pixels);
  expectToSurviveDamage(file);
}

// A byte from 0xC0 up is a run whose low six bits count. In the first case 1, 2, 3 are followed by
// the padding 9, then 0xC2 4 gives 4, 4 and 0xC1 0xC5 gives a single 0xC5. With bits, 0x0F 0x40
// becomes 0xF0 0xBF, and clearing the six bits beyond column 10 leaves 0x80. With four planes,
// 0xA0 0x20 0x20 0x60 read downwards gives 1, 8 and 15; grey stretches these by 17. A run of nine
// fills the last two colors of its row, and its rest is dropped.
INSTANTIATE_TEST_SUITE_P(
    Pcx, PcxPixels,
    testing::Values(
        PixelCase{"PaddingIsConsumedAndMayLackAtTheEnd",
                  fileOf({8, 1, 3, 2, 4, {1, 2, 3, 9, 0xC2, 4, 0xC1, 0xC5}}),
                  {1, 2, 3, 4, 4, 0xC5}},
        PixelCase{"PlainLinesHaveNoRuns",
                  fileOf({8, 1, 1, 2, 2, {0xC2, 9, 0xC3}, false, 0}),
                  {0xC2, 0xC3}},
        PixelCase{
            "ARunCrossesLines", fileOf({8, 1, 1, 4, 2, {0xC5, 7, 9, 8}}), {7, 7, 7, 8}},
        PixelCase{"BitsAreComplementedButNotTheirPadding",
                  fileOf({1, 1, 10, 1, 2, {0x0F, 0x40}}),
                  {0xF0, 0x80}},
        PixelCase{"Nibbles", fileOf({4, 1, 3, 1, 2, {0x8F, 0x10}}), {8, 15, 1}},
        PixelCase{
            "GreyNibbles", fileOf({4, 1, 3, 1, 2, {0x8F, 0x10}, true}), {136, 255, 17}},
        PixelCase{"TheFirstPlaneIsTheLowestBit",
                  fileOf({1, 4, 3, 1, 1, {0xA0, 0x20, 0x20, 0x60}}),
                  {1, 8, 15}},
        PixelCase{"FourGreyPlanes",
                  fileOf({1, 4, 3, 1, 1, {0xA0, 0x20, 0x20, 0x60}, true}),
                  {17, 136, 255}},
        PixelCase{
            "TwoGreyPlanes", fileOf({1, 2, 3, 1, 1, {0xA0, 0x60}, true}), {85, 170, 255}},
        PixelCase{"EightPlanes", fileOf({1, 8, 1, 1, 1, {0, 0xC7, 0x80}}), {254}},
        PixelCase{"ARunCrossesColorsButNotRows",
                  fileOf({8, 3, 1, 2, 1, {1, 0xC9, 2, 3, 4, 5}}),
                  {1, 2, 2, 255, 3, 4, 5, 255}}),
    byName);

TEST_F(PcxReading, TheEntriesOfBitsChangePlacesWithThem) {
  auto const entriesFor = [&](Bytes const& stored) {
    return open(fileOf({1, 1, 1, 1, 1, {0}, false, 1, stored})).palette();
  };
  EXPECT_EQ(entriesFor({}), (Bytes{255, 255, 255, 0, 0, 0}));
  EXPECT_EQ(entriesFor({1, 2, 3, 4, 5, 6}), (Bytes{4, 5, 6, 1, 2, 3}));
  // Two equal entries couldn't be told apart, so the one delivered first is lowered by one.
  EXPECT_EQ(entriesFor({10, 20, 30, 10, 20, 30}), (Bytes{9, 19, 29, 10, 20, 30}));
}

TEST_F(PcxReading, BytesHaveTheEndPaletteOrElseTheHeadersAndGreys) {
  Bytes ramp, colors(768, 9);
  for (int i = 0; i < 768; ++i) ramp.push_back(i / 3);
  // After the pixel 5 comes 99 where the marker 12 usually stands, and the palette is still
  // expected to be found.
  auto const withEnd = [](Bytes const& palette, bool saysGrey) {
    return fileOf({8, 1, 1, 1, 1, joined({{5, 99}, palette}), saysGrey});
  };
  EXPECT_EQ(open(withEnd(colors, false)).palette(), colors);
  EXPECT_EQ(open(withEnd(colors, true)).pixels(), Bytes{9});
  EXPECT_EQ(open(withEnd(ramp, false)).frame->dataModel(),
            DataModelAttributes::TypeRgbGray);

  // With 3 as its version the file's end palette is passed over. The header's 16 entries are zero
  // here, and the greys go on from entry 16.
  Bytes old = withEnd(colors, false);
  old[1] = 3;
  std::fill_n(ramp.begin(), 48, 0);
  EXPECT_EQ(open(old).palette(), ramp);
  EXPECT_EQ(open(fileOf({8, 1, 1, 1, 1, {5}})).palette(), ramp);
}

TEST_F(PcxReading, TheProbeAndTheFrameAgreeOnLayouts) {
  struct {
    std::uint8_t bits, planes;
    int answer;
  } const cases[] = {{1, 2, 0}, {2, 1, 1}, {2, 2, 1},  {1, 3, 1},
                     {4, 2, 1}, {8, 4, 1}, {24, 1, 1}, {0, 0, 1}};
  for (auto const [bits, planes, answer] : cases) {
    // Sixteen bytes cover the largest case, four planes of four bytes, so a refusal comes from the
    // layout and not from lacking data.
    Bytes const file = fileOf({bits, planes, 1, 1, 4, Bytes(16)});
    EXPECT_EQ(probe(file), answer) << +bits << " by " << +planes;
    EXPECT_EQ(open(file).frame != nullptr, answer == 0);
  }
  Bytes file = fileOf({8, 1, 1, 1, 1});
  EXPECT_EQ(probe(Bytes(file.begin(), file.end() - 1)), 2);
  file[1] = 4;
  EXPECT_EQ(probe(file), 2);
}

TEST_F(PcxReading, ImpossibleHeadersHaveNoFrame) {
  Bytes huge = fileOf({8, 1, 1, 1, 255});
  // These are high bytes. The window becomes 65281 columns by 65281 rows with 65535 bytes a line,
  // so the line is long enough and the size alone is refused.
  huge[9] = huge[11] = huge[67] = 255;
  for (Bytes const& file :
       {fileOf({8, 1, 3, 1, 2}), fileOf({8, 1, 0, 1, 2}), fileOf({8, 1, 1, 0, 2}),
        fileOf({8, 1, 1, 1, 1, {0}, false, 2}), huge})
    EXPECT_FALSE(open(file).frame);
}

TEST_F(PcxReading, FromTheRowThatLacksAPixelAllAreClearedAndFail) {
  // Rows three and four can't be filled: the third has its 5, but then a run without its value.
  MemoryStream stream(fileOf({8, 1, 2, 4, 2, {1, 2, 3, 4, 5, 0xC1}}));
  OpenFrame const cut(codec_.openImage(&stream));
  EXPECT_EQ(cut.pixelsBeforeDamage(), (Bytes{1, 2, 3, 4}));

  auto const rows = cut.rowIterator();
  Orvi::DataBuffer row(2);
  rows->beginReadingRows();
  rows->incrementRowPointer();
  for (int time = 0; time < 2; ++time) {
    rows->getRow(&row);
    EXPECT_EQ(row.dataPtr()[1], 4);
  }
  // The 5 that was there is cleared too, and the row after the damaged one fails in the same way.
  for (int missing = 0; missing < 2; ++missing) {
    rows->incrementRowPointer();
    EXPECT_EQ(typeThrownBy<Orvi::FormatCodecException>([&] { rows->getRow(&row); }), 8);
    EXPECT_EQ(Bytes(row.dataPtr(), row.dataPtr() + 2), Bytes(2));
  }
  EXPECT_EQ(stream.timesClosed(), 0);
}

TEST_F(PcxReading, AFileThatIsCutInItsPaletteFailsAtItsLastRow) {
  // The last line lacks its padding, which is no damage.
  Bytes file = fileOf(
      {8, 1, 100, 2, 104, joined({Bytes(104, 1), Bytes(100, 2), {12}, Bytes(768, 9)})});
  EXPECT_EQ(open(file).pixels(), joined({Bytes(100, 1), Bytes(100, 2)}));
  file.resize(file.size() - 50);
  EXPECT_EQ(open(file).pixelsBeforeDamage(), Bytes(100, 1));
}

TEST_F(PcxReading, HasThePlaceOfItsWorldFile) {
  EXPECT_EQ(placeBesideWorldFile(fileOf({8, 1, 1, 1, 1, {0}})), 99);
}

}  // namespace
