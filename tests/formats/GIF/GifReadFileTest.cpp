/*
 * Writes GIF files with its own LZW encoder and checks pixels, palette, transparency and stream
 * handling against them. compressed() turns bytes into codes, dataOf() packs codes into bits and
 * sub-blocks, and tests join the result with a screen and an image descriptor. Codes can also be
 * given by hand, which allows sequences that compressed() would not produce.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <map>

#include "core/codec/FormatCodecException.h"
#include "core/file/FileDescriptorException.h"
#include "core/property/FormatCodecTransparency.h"
#include "formats/GIF/GifFormatCodec.h"
#include "tests/support/CodecFileTest.h"
#include "tests/support/MemoryStream.h"
#include "tests/support/Rows.h"

using namespace testsupport;

namespace {

using Codes = std::vector<int>;
constexpr int clear = 4, end = 5;  // with four colours

/// Codes as wide as a reader takes them, in sub-blocks.
Bytes dataOf(Codes const& codes, int minimumSize = 2, std::size_t blockBytes = 255) {
  int const clearCode = 1 << minimumSize;
  Bytes packed;
  // known is the next free code. It starts one low because the first code after a clear adds no
  // string: with clear code 4, the codes 1, 2 and 6 bring it from 5 to 8, and the width grows from
  // 3 to 4 bits.
  int known = clearCode + 1, width = minimumSize + 1, bit = 0;
  for (int const code : codes) {
    for (int i = 0; i < width; ++i, ++bit) {
      // Codes are packed from the lowest bit up and may cross bytes.
      if (bit % 8 == 0) packed.push_back(0);
      packed.back() |= (code >> i & 1) << bit % 8;
    }
    if (code == clearCode) {
      known = clearCode + 1;
      // Growth ends at 12 bits, and only a clear code makes the width small again.
      width = minimumSize + 1;
    } else if (++known == 1 << width && width < 12) {
      ++width;
    }
  }
  Bytes data{static_cast<std::uint8_t>(minimumSize)};
  for (std::size_t i = 0; i < packed.size(); ++i) {
    // The length is one byte, so blockBytes must not exceed 255; the last sub-block may be
    // shorter.
    if (i % blockBytes == 0) data.push_back(std::min(blockBytes, packed.size() - i));
    data.push_back(packed[i]);
  }
  data.push_back(0);
  return data;
}

/// The plain way to compress bytes. It goes on with a full table, as it may.
Codes compressed(Bytes const& pixels) {
  std::map<std::pair<int, int>, int> table;
  Codes codes{256};
  int string = pixels[0];
  for (std::size_t i = 1; i < pixels.size(); ++i) {
    if (auto const longer = table.find({string, pixels[i]}); longer != table.end()) {
      string = longer->second;
      continue;
    }
    codes.push_back(string);
    // 256 and 257 are clear and end, so strings start at 258. At 4096 the table is full and later
    // pairs are only looked up.
    if (int const next = 258 + table.size(); next < 4096)
      table[{string, pixels[i]}] = next;
    string = pixels[i];
  }
  codes.push_back(string);
  codes.push_back(257);
  return codes;
}

// The screen is 99 by 99 and has no colour table. Frames take their size from the image
// descriptor, which may be larger.
Bytes const screen{'G', 'I', 'F', '8', '9', 'a', 99, 0, 99, 0, 1, 0, 0};
constexpr std::uint8_t interlaced = 0x40;

Bytes image(int width, int height, std::uint8_t flags = 0) {
  auto const byte = [](int value) { return static_cast<std::uint8_t>(value); };
  return {
      ',',  0, 0, 0, 0, byte(width), byte(width >> 8), byte(height), byte(height >> 8),
      flags};
}

using GifReading = CodecFileTest<GifFormatCodec>;

struct CodeCase {
  char const* name;
  Codes codes;
  Bytes pixels;  // 3 by 2
};

class GifCodes : public GifReading, public testing::WithParamInterface<CodeCase> {};

TEST_P(GifCodes, GivePixels) {
  EXPECT_EQ(open(joined({screen, image(3, 2), dataOf(GetParam().codes)})).pixels(),
            GetParam().pixels);
}

// Codes 4 and 5 are clear and end, so the first new string is 6. In the first case it is 1, 2 and
// runs from one row into the next. A code not yet known, even 7 where 6 is due, means the last
// string plus its own first pixel. Pixels never coded are 255.
INSTANTIATE_TEST_SUITE_P(
    Gif, GifCodes,
    testing::Values(
        CodeCase{"AStringCrossesRows", {clear, 1, 2, 6, 3, 0, end}, {1, 2, 1, 2, 3, 0}},
        CodeCase{"TheFirstClearMayBeMissing", {1, 6, 7}, {1, 1, 1, 1, 1, 1}},
        CodeCase{"ClearForgets", {1, 2, clear, clear, 3, 0, 6}, {1, 2, 3, 0, 3, 0}},
        CodeCase{"AnUnknownCodeIsTheNewest", {1, 7, 2, 2, 2}, {1, 1, 1, 2, 2, 2}},
        CodeCase{"AnEarlyEndLeaves255", {clear, 1, end}, {1, 255, 255, 255, 255, 255}},
        CodeCase{"NoCodesAtAll", {}, Bytes(6, 255)}),
    byName);

TEST_F(GifReading, LongStringsAndFullTablesInAnySubBlocks) {
  int const width = 331, height = 200;
  Bytes pixels = randomBytes(width * height, 1);
  // Slowly changing cycles make long strings, the random rest fills the table, and the next line
  // ends with cycles again that meet the full table.
  for (int i = 0; i < width * height / 2; ++i) pixels[i] = i % 3 + i / 9000;
  for (int i = 0; i < width * 10; ++i) pixels.end()[-1 - i] = i % 3;
  for (std::size_t const blockBytes : {1, 5, 255}) {
    Bytes const data = dataOf(compressed(pixels), 8, blockBytes);
    EXPECT_TRUE(open(joined({screen, image(width, height), data})).pixels() == pixels)
        << blockBytes;
  }
}

TEST_F(GifReading, InterlacedRowsComeInOrder) {
  for (int height = 1; height <= 9; ++height) {
    Bytes stored, upright;
    // The passes take every 8th row from 0, every 8th from 4, every 4th from 2, then the odd ones.
    // Each pixel holds its row number, so upright is simply counting.
    for (int const row : {0, 8, 4, 2, 6, 1, 3, 5, 7})
      if (row < height) stored.push_back(row);
    for (int row = 0; row < height; ++row) upright.push_back(row);
    Bytes const data = dataOf(compressed(stored), 8);
    EXPECT_EQ(open(joined({screen, image(1, height, interlaced), data})).pixels(),
              upright);
  }
  // Rows 0 and 2 are stored first, so the missing third pixel is row 1.
  EXPECT_EQ(open(joined({screen, image(1, 3, interlaced), dataOf({1, 2, end})})).pixels(),
            (Bytes{1, 255, 2}));
}

TEST_F(GifReading, ACutFileGivesItsWholeRows) {
  Bytes data = dataOf({256, 1, 2, 3, 4, 5, 6, 257}, 8);
  // One size byte, one length byte and 7 bytes of data hold six codes of 9 bits, a clear and five
  // pixels. That makes two whole rows of two, or all of a row of five, which is then no damage.
  data.resize(2 + 7);  // six codes
  EXPECT_EQ(open(joined({screen, image(2, 3), data})).pixelsBeforeDamage(),
            (Bytes{1, 2, 3, 4}));
  EXPECT_EQ(open(joined({screen, image(2, 3, interlaced), data})).pixelsBeforeDamage(),
            Bytes());
  EXPECT_EQ(open(joined({screen, image(5, 1), data})).pixels(), (Bytes{1, 2, 3, 4, 5}));
}

TEST_F(GifReading, WithoutAnImageThereIsNoFrame) {
  // The signature alone satisfies the probe; opening fails for want of a complete image, for a
  // code size of 12, for a width of 0 and for 81 million pixels without data.
  for (Bytes const& rest : {Bytes{';'}, Bytes{'!', 0xFE, 200, ','}, image(1, 1),
                            joined({image(1, 1), {12, 0}}), joined({image(0, 1), {2, 0}}),
                            joined({image(9000, 9000), {2, 0}})}) {
    EXPECT_EQ(probe(joined({screen, rest})), 0);
    EXPECT_EQ(typeThrownBy<Orvi::FileDescriptorException>([&] { open(); }), 3);
  }
  EXPECT_EQ(probe({'G', 'I', 'F', '8', '8', 'a'}), 2);
}

TEST_F(GifReading, TheLocalTableComesBeforeTheGlobalOneAndGreys) {
  Bytes global = joined({screen, Bytes(12, 7)});
  // Byte 10 already gives the table size, four colours; this bit says that the table is present.
  global[10] |= 0x80;
  Bytes const local{1, 2, 3, 4, 5, 6}, data = dataOf({0});
  EXPECT_EQ(open(joined({global, image(1, 1, 0x80), local, data})).palette(), local);
  EXPECT_EQ(open(joined({global, image(1, 1), data})).palette(), Bytes(12, 7));
  EXPECT_EQ(open(joined({screen, image(1, 1), data})).palette(),
            (Bytes{0, 0, 0, 85, 85, 85, 170, 170, 170, 255, 255, 255}));
}

TEST_F(GifReading, TheLastTransparentIndexBeforeTheImageCounts) {
  auto const control = [](std::uint8_t flags, std::uint8_t index) {
    // The delay is made of two commas, the byte that starts an image, so extensions must be
    // skipped by their length.
    return Bytes{'!', 0xF9, 4, flags, ',', ',', index, 0};
  };
  auto const transparencyOf = [&](Bytes const& file) {
    return std::unique_ptr<Orvi::FormatCodecPropertyInterface>(
        open(file).frame->getProperty(
            Orvi::FormatCodecPropertyInterface::TransparencyProperty));
  };
  Bytes const picture = joined({image(1, 1), dataOf({0})});
  EXPECT_FALSE(transparencyOf(joined({screen, picture, control(1, 1)})));
  // Index 2 replaces index 0, while the last block has its transparency flag off and changes
  // nothing.
  auto const property = transparencyOf(
      joined({screen, control(1, 0), control(1, 2), control(0, 3), picture}));
  ASSERT_TRUE(property);
  Bytes alphas(256), expected(256, 255);
  expected[2] = 0;
  dynamic_cast<Orvi::FormatCodecTransparency&>(*property).getPaletteAlphas(alphas.data());
  EXPECT_EQ(alphas, expected);
}

TEST_F(GifReading, AClientsStreamIsClosedWithEachFrameAndOpenedAgain) {
  MemoryStream stream(joined({screen, image(2, 1), dataOf({1, 2})}));
  OpenFrame first(codec_.openImage(&stream.inPiecesOf(3)));
  EXPECT_EQ(first.pixels(), (Bytes{1, 2}));
  // Releasing the frame closes the stream, and the file can still open it for another frame.
  first.frame.reset();
  EXPECT_EQ(stream.timesClosed(), 1);
  EXPECT_EQ(OpenFrame(first.file.release()).pixels(), (Bytes{1, 2}));
}

TEST_F(GifReading, HasThePlaceOfItsWorldFile) {
  EXPECT_EQ(placeBesideWorldFile(joined({screen, image(1, 1), dataOf({0})})), 99);
}

TEST_F(GifReading, SurvivesDamage) {
  Bytes const data = dataOf(compressed(joined({randomBytes(20, 1), Bytes(61)})), 8, 9);
  for (std::uint8_t const flags : {std::uint8_t{0}, interlaced})
    expectToSurviveDamage(joined({screen, image(9, 9, flags), data}));
}

}  // namespace
