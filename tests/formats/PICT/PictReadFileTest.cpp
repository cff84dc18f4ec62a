/*
 * Builds PICT files from big-endian words and checks how the codec turns their copy operations
 * into pixels, which files it recognises or refuses, and how one color is combined with another by
 * mode. Helpers for rectangles, pixel maps and copies return plain bytes, and fileOf strings them
 * together behind the header and version and closes them with the end operation. The pixel cases
 * then go through both the probe and the opened frame, so that the two have to agree.
 */
#include <gtest/gtest.h>

#include "formats/PICT/PictFormatCodec.h"
#include "formats/PICT/Transfer.h"
#include "tests/support/CodecFileTest.h"

using namespace testsupport;

namespace {

// The high byte goes first, and push_back keeps just the low eight bits of what it is given, so
// 0x2FF becomes 2, 255.
Bytes words(std::initializer_list<int> values) {
  Bytes bytes;
  for (int const value : values) {
    bytes.push_back(value >> 8);
    bytes.push_back(value);
  }
  return bytes;
}

/// Pictures begin at row 20 and column 10.
Bytes rect(int width, int height = 1, int left = 0, int top = 0) {
  // The order is top, left, bottom, right, with the last two exclusive: rect(3) is 20, 10, 21, 13.
  return words({20 + top, 10 + left, 20 + top + height, 10 + left + width});
}

Bytes fileOf(Bytes const& frame, std::vector<Bytes> const& operations) {
  // These 514 bytes are the free 512-byte header and the picture's 16-bit size, left at 0.
  Bytes file = joined({Bytes(514), frame, words({0x11, 0x2FF})});
  // In this version operations begin at even offsets, so one of odd length gets a zero behind it.
  for (Bytes const& each : operations)
    file = joined({file, each, Bytes(each.size() % 2)});
  return joined({file, words({0xFF})});
}

/// Short files aren't recognised.
Bytes lengthened(Bytes file, std::size_t bytes = 1025) {
  // This would also cut a longer file, so the pictures passed in must be shorter than the length
  // asked for.
  file.resize(bytes);
  return file;
}

Bytes pixMap(Bytes const& bounds, int bits, int components, int packType = 0) {
  return joined({bounds, words({0, packType}), Bytes(14), words({bits, components, bits}),
                 Bytes(12)});
}

/// Its entries are out of order: 0 is (4, 5, 6) and 1 is (1, 2, 3).
Bytes const table = words({0, 0, 0, 1, 1, 0x1FF, 0x200, 0x300, 0, 0x400, 0x500, 0x600});

Bytes indexed(Bytes const& place, int bits, int rowBytes, Bytes const& rows,
              int mode = 0) {
  // The high bit of the row length marks a pixel map with a color table. Bounds, source and
  // destination are the same rectangle, so pixels are copied one to one.
  return joined({words({0x98, 0x8000 | rowBytes}), pixMap(place, bits, 1), table, place,
                 place, words({mode}), rows});
}

Bytes direct(Bytes const& place, int bits, int components, Bytes const& rows,
             int mode = 0, int packType = 0) {
  // The row length is left at 0 here, so the expected rows can come just from the bounds and the
  // depth.
  return joined({words({0x9A, 0, 0, 0}), pixMap(place, bits, components, packType), place,
                 place, words({mode}), rows});
}

Bytes bitmap(Bytes const& bounds, Bytes const& source, Bytes const& destination,
             Bytes const& rows, int mode = 0) {
  // The three rectangles are separate so that a case can copy a part to another place. A row is
  // one byte, which limits the bounds to 8 columns.
  return joined({words({0x90, 1}), bounds, source, destination, words({mode}), rows});
}

Bytes const oneBit = bitmap(rect(1), rect(1), rect(1), {0x80});

using PictReading = CodecFileTest<PictFormatCodec>;

struct PixelCase {
  char const* name;
  Bytes frame;
  // Refused cases miss by little. In ARowTooLong the flag 0xF8 repeats 9 times into a row of 8,
  // and in ALiteralTooShort the flag 1 announces two bytes where the row's count leaves one.
  std::vector<Bytes> operations;
  Bytes pixels;  // none: it isn't supported
};

class PictPixels : public PictReading, public testing::WithParamInterface<PixelCase> {};

TEST_P(PictPixels, AreDelivered) {
  Bytes const file = lengthened(fileOf(GetParam().frame, GetParam().operations));
  EXPECT_EQ(probe(file), GetParam().pixels.empty() ? 1 : 0);
  OpenFrame const frame = open(file);
  EXPECT_EQ(!frame.frame, GetParam().pixels.empty());
  EXPECT_EQ(frame.pixels(), GetParam().pixels);
}

// Rows under 8 bytes aren't packed: 0x6C is 01 10 11 00, hence 1, 2, 3. Otherwise a flag above 127
// repeats the next unit 257 - flag times, so 0xF7 gives ten bytes, nine pixels and a padding byte,
// and 0xFE gives three 16-bit colors. In the case with a mode, half of red 0x400 and half of white
// make 0x81FF, or 129; green has weight 0 and stays 255; blue 0x600 weighted by 0xFFFF / 0x10000
// falls just short and gives 5. The later operation color must not change that.
PixelCase const pixelCases[] = {
    {"ShortRowsAreUnpacked", rect(3), {indexed(rect(3), 2, 2, {0x6C, 0xFF})}, {1, 2, 3}},
    {"PaddingIsDroppedAndWhatLacksIs0",
     rect(9, 2),
     {indexed(rect(9, 2), 8, 10, {2, 0xF7, 1, 3, 1, 2, 3})},
     joined({Bytes(9, 1), {2, 3}, Bytes(7)})},
    {"Flag128Repeats129Times",
     rect(130),
     {indexed(rect(130), 8, 130, {2, 0x80, 1})},
     joined({Bytes(129, 1), {0}})},
    {"WideRowsCountInWords",
     rect(2),
     {indexed(rect(2), 4, 252, {0, 2, 0xFF, 0x12})},
     {1, 2}},
    {"APartOfABitmapIsPlaced",
     rect(3, 2),
     {bitmap(rect(8, 3), rect(2, 1, 1, 2), rect(2, 9, 1, 1), {0xFF, 0xFF, 0xA0})},
     {0, 0, 0, 0, 0, 1}},
    {"NarrowColorsCountInBytes",
     rect(2),
     {direct(rect(2), 32, 3, {7, 5, 1, 2, 3, 4, 5, 6})},
     {1, 3, 5, 255, 2, 4, 6, 255}},
    {"OrInWordsAndAlphaIsPassedOver",
     rect(2),
     {direct(rect(2), 32, 4, {0, 9, 7, 9, 9, 1, 2, 3, 4, 5, 6})},
     {1, 3, 5, 255, 2, 4, 6, 255}},
    {"RunsOfTwoBytes",
     rect(4),
     {direct(rect(4), 16, 3, {6, 0xFE, 0x7C, 1, 0, 3, 0xE0})},
     {248, 0, 8, 255, 248, 0, 8, 255, 248, 0, 8, 255, 0, 248, 0, 255}},
    {"TwoCopiesMakeColorsOnWhite",
     rect(4),
     {indexed(rect(2), 8, 2, {1, 7}), direct(rect(1, 1, 2), 8, 1, {9})},
     {1, 2, 3, 255, 0, 0, 0, 255, 9, 9, 9, 255, 255, 255, 255, 255}},
    {"AModeMakesColorsOfOneCopy",
     rect(1),
     {words({0x1F, 0x8000, 0, 0xFFFF}), indexed(rect(1), 8, 1, {0}, 32 | 0x40),
      words({0x1F, 0, 0, 0})},
     {129, 255, 5, 255}},
    {"DrawingsTextsAndPatternsAreSkipped",
     rect(1),
     {words({0x0C00}),
      Bytes(24, 0x9B),
      words({0x01, 4, 0x9B}),
      words({0x1E}),
      {0, 0x28, 0, 0, 0, 0, 2, 0, 0x9B},
      words({0xA1, 0x9B, 2, 0x9B}),
      words({0x8200, 0, 2, 0x9B}),
      words({0x12, 2}),
      Bytes(14, 0x9B),
      joined({words({0x13, 1}),
              Bytes(8),
              words({0x8001}),
              pixMap(rect(1), 1, 1),
              table,
              {0}}),
      joined({words({0x91, 1}), rect(1), rect(1), rect(1), words({0, 4, 0}), {0x80}})},
     {1}},
    {"NoCopy", rect(1), {}, {}},
    {"NothingMovesSideways", rect(2), {bitmap(rect(1), rect(1), rect(1, 1, 1), {0})}, {}},
    {"ACopyOutside", rect(1), {bitmap(rect(1), rect(1), rect(1, 1, 0, 5), {0})}, {}},
    {"ARowTooLong", rect(8), {indexed(rect(8), 8, 8, {2, 0xF8, 1})}, {}},
    {"ALiteralTooShort", rect(8), {indexed(rect(8), 8, 8, {2, 1, 1})}, {}},
    {"ColorsWithARegion", rect(1), {oneBit, words({0x9B, 0})}, {}},
    {"ColorsThatArentPacked", rect(2), {direct(rect(2), 32, 3, Bytes(8), 0, 1)}, {}},
    {"AHugeFrame", rect(9000, 9000), {oneBit}, {}},
    {"AHugeCopy", rect(1), {direct(rect(60000, 60000), 32, 3, {})}, {}},
};

INSTANTIATE_TEST_SUITE_P(Pict, PictPixels, testing::ValuesIn(pixelCases), byName);

// A single plain copy keeps its indices, so the table is delivered as the palette, put in order
// and cut to the high bytes: 0x1FF becomes 1.
TEST_F(PictReading, ALoneCopyBringsItsPalette) {
  EXPECT_EQ(open(fileOf(rect(1), {indexed(rect(1), 8, 1, {0})})).palette(),
            (Bytes{4, 5, 6, 1, 2, 3}));
  EXPECT_EQ(open(fileOf(rect(1), {oneBit})).palette(), (Bytes{255, 255, 255, 0, 0, 0}));
  Bytes const greys = open(fileOf(rect(1), {direct(rect(1), 8, 1, {0})})).palette();
  ASSERT_EQ(greys.size(), 768u);
  EXPECT_EQ(greys[3 * 77 + 2], 77);
}

TEST_F(PictReading, TheSizeOfAnOldPictureMayLeaveOutTheHeader) {
  auto const old = [](int size) {
    // An old picture has operations of one byte, so the leading zero of oneBit is skipped. The
    // file has 1025 bytes, 513 without the header, and its size word may state either; 514 matches
    // neither.
    return lengthened(joined({Bytes(512),
                              words({size}),
                              rect(1),
                              {0x11, 1},
                              Bytes(oneBit.begin() + 1, oneBit.end()),
                              {0xFF}}));
  };
  EXPECT_EQ(probe(old(1025)), 0);
  EXPECT_EQ(probe(old(513)), 0);
  EXPECT_EQ(probe(old(514)), 2);
  EXPECT_EQ(open(old(513)).pixels(), Bytes{1});
  EXPECT_EQ(probe(lengthened(fileOf(rect(1), {oneBit}), 1024)), 2);
}

TEST_F(PictReading, HasThePlaceOfItsWorldFile) {
  EXPECT_EQ(placeBesideWorldFile(fileOf(rect(1), {oneBit})), 99);
}

TEST_F(PictReading, SurvivesDamage) {
  // Here 0xF9 repeats 8 times and 0xF1 16 times, which fills a row of each copy exactly. The
  // undamaged file is thus whole, and damage can hit a table, a packed row or either kind of pixel
  // map.
  expectToSurviveDamage(
      fileOf(rect(9, 2), {indexed(rect(9), 4, 8, {2, 0xF9, 1}),
                          direct(rect(4, 1, 1, 1), 32, 4, {2, 0xF1, 1})}));
}

TEST(PictTransfer, CombinesByMode) {
  using Pict::black, Pict::white;
  // Red is small enough for a difference to fall below 0, and blue large enough for a sum to pass
  // 0xFFFF.
  constexpr Pict::RGBColour under{0x10, 0x8000, 0xF000}, other{0x30, 0x1000, 0x2000};
  struct {
    int mode;
    Pict::RGBColour source, result;
  } const cases[] = {
      {1, black, black},
      {1, other, under},
      {2, white, under},
      {2, black, {0xFFEF, 0x7FFF, 0x0FFF}},
      {3, black, white},
      {4, white, black},
      {4, black, white},
      {4, other, under},
      {5, white, black},
      {6, other, {0x20, 0x9000, 0xD000}},
      {7, white, white},
      {8, other, white},
      {8, black, black},
      {33, other, {0x40, 0x8000, 0x8000}},
      {34, other, {0x40, 0x9000, 0x1000}},
      {35, other, {0x8000, 0x8000, 0xD000}},
      {36, white, under},
      {36, other, other},
      {37, other, {0x30, 0x8000, 0xF000}},
      {38, other, {0xFFE0, 0x7000, 0xD000}},
      {39, other, {0x10, 0x1000, 0x2000}},
  };
  for (auto const& each : cases) {
    Pict::RGBColour colour = under;
    // The last argument is the operation color, which bounds modes 33 and 35: 0x8000 + 0x1000 is
    // held down to 0x8000, and 0x10 - 0x30 is raised to it. Modes 34 and 38 wrap instead: 0xF000 +
    // 0x2000 gives 0x1000, and 0x10 - 0x30 gives 0xFFE0.
    Pict::Transfer(each.mode, {0x8000, 0x8000, 0x8000}).transfer(each.source, colour);
    EXPECT_EQ(colour, each.result) << each.mode;
  }
}

}  // namespace
