/*
 * Puts Targa files together byte by byte in memory and checks how the codec judges and decodes
 * them. Picture holds the header fields that vary, fileOf turns it into a file, and trailer adds
 * the closing block with the signature. The two tables run through the parameterized tests, one
 * for decoded pixels and palettes, one for the answers of probe: 0 for files it takes, 1 or 2 for
 * those it refuses. The remaining tests look at orientation, alpha, cut files and the lifetime of
 * the stream.
 */
#include <gtest/gtest.h>

#include <string_view>

#include "core/codec/FormatCodecException.h"
#include "core/image/ImageConstructionException.h"
#include "formats/Targa/TargaFormatCodec.h"
#include "tests/support/CodecFileTest.h"
#include "tests/support/MemoryStream.h"

using namespace testsupport;

namespace {

struct Picture {
  std::uint8_t type, depth, width, height;
  Bytes data = {};  // colour map and pixels
  std::uint8_t descriptor = 0;
  std::uint8_t entryBits = 0, numEntries = 0, firstEntry = 0;
};

// A header of 18 bytes, then an identification of two, so the data starts at byte 20. Sizes are
// single bytes with a zero behind them as the high half.
Bytes fileOf(Picture const& p) {
  return joined(
      {{2, p.numEntries > 0, p.type, p.firstEntry, 0, p.numEntries, 0, p.entryBits},
       {0, 0, 0, 0, p.width, 0, p.height, 0, p.depth, p.descriptor},
       {'i', 'd'},
       p.data});
}

// 82 bytes: 16 that begin with the offset of the extension area, 17 of text and 49 zeros.
Bytes trailer(std::uint8_t extensionOffset = 0) {
  std::string_view const text = "TRUEVISION-XFILE.";
  return joined(
      {{extensionOffset}, Bytes(15), Bytes(text.begin(), text.end()), Bytes(49)});
}

using TargaReading = CodecFileTest<TargaFormatCodec>;

struct PixelCase {
  char const* name;
  Bytes file;
  Bytes pixels;
  Bytes palette = {};
};

class TargaPixels : public TargaReading, public testing::WithParamInterface<PixelCase> {};

TEST_P(TargaPixels, AreDelivered) {
  Bytes const& file = GetParam().file;
  EXPECT_EQ(probe(file), 0);
  OpenFrame const frame = open(file);
  EXPECT_EQ(frame.pixels(), GetParam().pixels);
  EXPECT_EQ(frame.palette(), GetParam().palette);
  // Runs for every case of the table, so each layout also serves as a starting point for broken
  // files.
  expectToSurviveDamage(file);
}

// In FiveBitsAreSpread the bytes form 0xFCA1, whose fields are 31, 5 and 1. Spreading repeats the
// top bits below: 5 becomes 40 + 1 = 41. A packet byte of 0x82 is a run of 2 + 1 = 3 pixels, and 2
// announces three single ones. With a first entry of 255 and two entries, the second would be 256;
// it is dropped, but its bytes are still passed over to reach the pixel.
INSTANTIATE_TEST_SUITE_P(
    Targa, TargaPixels,
    testing::Values(
        PixelCase{"BlueComesFirst", fileOf({2, 24, 1, 1, {1, 2, 3}}), {3, 2, 1, 255}},
        PixelCase{
            "TheFourthByteIsAlpha", fileOf({2, 32, 1, 1, {1, 2, 3, 4}}), {3, 2, 1, 4}},
        PixelCase{
            "FiveBitsAreSpread", fileOf({2, 15, 1, 1, {0xA1, 0xFC}}), {255, 41, 8, 255}},
        PixelCase{"PacketsCrossRows",
                  fileOf({11, 8, 2, 3, {0x82, 7, 2, 1, 2, 3}}),
                  {7, 7, 7, 1, 2, 3}},
        PixelCase{"RunsOfTwoBytes",
                  fileOf({10, 16, 1, 2, {0x81, 0x1F, 0}}),
                  {0, 0, 255, 255, 0, 0, 255, 255}},
        PixelCase{"PacketsOfThreeBytes",
                  fileOf({10, 24, 3, 1, {0x81, 1, 2, 3, 0, 4, 5, 6}}),
                  {3, 2, 1, 255, 3, 2, 1, 255, 6, 5, 4, 255}},
        PixelCase{"APacketMayPromiseTooMuch",
                  fileOf({10, 32, 1, 1, {9, 1, 2, 3, 4}}),
                  {3, 2, 1, 4}},
        PixelCase{"EntriesOf15Bits",
                  fileOf({1, 8, 1, 1, {0x1F, 0, 0, 0x7C, 1}, 0, 15, 2}),
                  {1},
                  {0, 0, 255, 255, 0, 0}},
        PixelCase{"TheMapBeginsAtItsFirstEntry",
                  fileOf({9, 8, 1, 1, {1, 2, 3, 4, 0, 1}, 0, 32, 1, 1}),
                  {1},
                  {0, 0, 0, 3, 2, 1}},
        PixelCase{"EntriesAbove255AreDropped",
                  fileOf({1, 8, 1, 1, {1, 2, 3, 4, 5, 6, 255}, 0, 24, 2, 255}),
                  {255},
                  joined({Bytes(765), {3, 2, 1}})},
        PixelCase{"AMapOfTrueColorsIsPassedOver",
                  fileOf({2, 24, 1, 1, {9, 9, 9, 1, 2, 3}, 0, 24, 1}),
                  {3, 2, 1, 255}},
        PixelCase{"WithoutAMapItsSizeSaysNothing",
                  {0, 0, 2, 0, 0, 1, 0, 24, 0, 0, 0, 0, 1, 0, 1, 0, 24, 0, 1, 2, 3},
                  {3, 2, 1, 255}}),
    byName);

struct ProbeCase {
  char const* name;
  Bytes file;
  int answer;
};

class TargaProbe : public TargaReading, public testing::WithParamInterface<ProbeCase> {};

TEST_P(TargaProbe, AnswersAndOnlyWhatItTakesHasAFrame) {
  EXPECT_EQ(probe(GetParam().file), GetParam().answer);
  // Declared before the opened file, so it is still there when that is destroyed and closes it.
  MemoryStream stream(GetParam().file);
  EXPECT_EQ(OpenFrame(codec_.openImage(&stream)).frame != nullptr,
            GetParam().answer == 0);
}

// NoWholeHeader is one byte short of 18. A missing map outweighs interleaving, so that answer is 2
// and not 1. The trailer turns the doubtful gray of 16 bits from 2 into 1.
INSTANTIATE_TEST_SUITE_P(
    Targa, TargaProbe,
    testing::Values(
        ProbeCase{"Text", Bytes(100, 'a'), 2},
        ProbeCase{"NoWholeHeader", Bytes(17, 2), 2},
        ProbeCase{"NoWidth", fileOf({2, 24, 0, 1}), 2},
        ProbeCase{"Interleaved", fileOf({2, 24, 1, 1, {}, 0x40}), 1},
        ProbeCase{"InterleavedWithoutItsMap", fileOf({1, 8, 1, 1, {}, 0x40}), 2},
        ProbeCase{"DeepGrey", fileOf({3, 16, 1, 1}), 2},
        ProbeCase{"DeepGreyWithTrailer", fileOf({3, 16, 1, 1, trailer()}), 1},
        ProbeCase{"OddDepth", fileOf({2, 17, 1, 1}), 1},
        ProbeCase{"EntriesOfOneByte", fileOf({1, 8, 1, 1, {}, 0, 8, 1}), 1},
        ProbeCase{"TheTrailerVouches", fileOf({3, 8, 1, 1, trailer(), 0, 3}), 0}),
    byName);

TEST_F(TargaReading, TheDescriptorTellsTheFirstCorner) {
  // Bit 0x20 takes 2 from the orientation and bit 0x10 adds 1, starting from 2 when neither is
  // set.
  for (auto const& [descriptor, orientation] :
       {std::pair<std::uint8_t, int>{0, 2}, {0x10, 3}, {0x20, 0}, {0x30, 1}})
    EXPECT_EQ(open(fileOf({3, 8, 1, 1, {0}, descriptor})).frame->dataOrientation(),
              orientation);
}

TEST_F(TargaReading, ThreeBytesMayBeSaidToHaveAlpha) {
  auto const bitsOf = [&](Picture const& picture) {
    return open(fileOf(picture)).frame->bitsUsedPerPixel();
  };
  // The extension area starts right after the pixel, at 20 + 3 = 23, and its byte 510 holds the 4
  // that declares alpha. An offset of 200 would put that byte at 710, behind the end of the file,
  // so it declares nothing.
  auto const extended = [](std::uint8_t offset) {
    return joined({Bytes(3 + 510), {4}, trailer(offset)});
  };
  // The 8 in the descriptor means eight bits of alpha. It counts for pixels of three bytes, but
  // not together with 0x20 and not for those of two bytes.
  EXPECT_EQ(bitsOf({2, 24, 1, 1, Bytes(3), 8}), 32);
  EXPECT_EQ(bitsOf({2, 24, 1, 1, Bytes(3), 0x28}), 24);
  EXPECT_EQ(bitsOf({2, 24, 1, 1, extended(23)}), 32);
  EXPECT_EQ(bitsOf({2, 24, 1, 1, extended(200)}), 24);
  EXPECT_EQ(bitsOf({2, 16, 1, 1, Bytes(2), 8}), 24);
}

TEST_F(TargaReading, AlphasThatAreAllZeroAreNone) {
  // One alpha above zero is enough to keep them all, including the zero of the first pixel. If all
  // are zero, the pixels become opaque. Plain and packed files must agree.
  for (std::uint8_t const alpha : {0, 1}) {
    Bytes const shown =
        alpha ? Bytes{3, 2, 1, 0, 6, 5, 4, 1} : Bytes{3, 2, 1, 255, 6, 5, 4, 255};
    for (OpenFrame const& file :
         {open(fileOf({2, 32, 1, 2, {1, 2, 3, 0, 4, 5, 6, alpha}})),
          open(fileOf({10, 32, 1, 2, {0, 1, 2, 3, 0, 0, 4, 5, 6, alpha}}))}) {
      EXPECT_EQ(file.frame->bitsUsedPerPixel(), alpha ? 32 : 24);
      EXPECT_EQ(file.pixels(), shown);
    }
  }
}

TEST_F(TargaReading, ACutFileGivesItsWholeRows) {
  // The second row has one of its two pixels and is left out completely.
  EXPECT_EQ(open(fileOf({3, 8, 2, 2, {1, 2, 3}})).pixelsBeforeDamage(), (Bytes{1, 2}));
  OpenFrame const packed = open(fileOf({11, 8, 2, 2, {3, 1, 2, 3}}));
  Bytes whole;
  // The packet promises four pixels and holds three. The first row is delivered before the
  // exception, so it remains in whole.
  EXPECT_EQ(typeThrownBy<Orvi::ImageConstructionException>(
                [&] { packed.read(*packed.rowIterator(), whole); }),
            5);
  EXPECT_EQ(whole, (Bytes{1, 2}));

  Bytes huge = fileOf({11, 8, 1, 1});
  // High bytes of width and height, which makes both 65281: over four billion pixels in a tiny
  // file. It is refused before any rows are asked for.
  huge[13] = huge[15] = 255;
  EXPECT_FALSE(open(huge).frame);
}

TEST_F(TargaReading, AStreamIsReadTwiceAndClosedWithItsFile) {
  MemoryStream stream(fileOf({11, 8, 1, 2, {0x82, 7}}));
  OpenFrame first(codec_.openImage(&stream));
  EXPECT_EQ(first.pixels(), (Bytes{7, 7}));
  // Only the frame goes. The stream belongs to the file, which can still open another frame and
  // decode the packets from the start.
  first.frame.reset();
  EXPECT_EQ(stream.timesClosed(), 0);
  // The released file passes to a temporary that is destroyed at the end of this line, which
  // closes the stream once.
  EXPECT_EQ(OpenFrame(first.file.release()).pixels(), (Bytes{7, 7}));
  EXPECT_EQ(stream.timesClosed(), 1);
}

TEST_F(TargaReading, HasThePlaceOfItsWorldFile) {
  EXPECT_EQ(placeBesideWorldFile(fileOf({3, 8, 1, 1, {0}})), 99);
}

}  // namespace
