/*
 * Builds bitmap files in memory and checks the rows, orientation, regions and probe answers that
 * the BMP codec gives for them. A Picture holds what varies, fileOf() puts the headers in front of
 * it, and rowsOf() runs the file through codec, frame and row iterator to collect the pixels.
 * Tables of cases cover pixel formats, run-length codes, cut files and the probe. Other tests read
 * regions in random places and feed in truncated files and flipped bits.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <string>

#include "core/base/DataBuffer.h"
#include "core/codec/SubRegionRowIteratorInterface.h"
#include "formats/BMP/BmpFormatCodec.h"
#include "formats/BMP/BmpReadFile.h"
#include "formats/common/io/ByteOrder.h"
#include "tests/support/MemoryStream.h"
#include "tests/support/OpenFrame.h"
#include "tests/support/Rows.h"
#include "tests/support/SessionTest.h"
#include "tests/support/Thrown.h"

using CodecSupport::storeLittle;
using testsupport::MemoryStream;

namespace {

using Bytes = std::vector<std::uint8_t>;

// A negative height means that the top row is stored first. Compression is 0 for none, 1 for runs
// of 8-bit pixels, 2 for runs of 4-bit pixels and 3 for masks.
struct Picture {
  int width, height, bits;
  std::uint32_t compression = 0;
  Bytes afterHeader = {};  // masks or palette
  Bytes pixels = {};
};

// The file header of 14 bytes and the info header of 40 make 54. Fields that aren't set stay zero,
// among them the file size.
Bytes fileOf(Picture const& picture) {
  Bytes file(54 + picture.afterHeader.size() + picture.pixels.size());
  file[0] = 'B';
  file[1] = 'M';
  // The pixels start behind masks or palette: with 12 bytes of masks at 66.
  storeLittle<std::uint32_t>(&file[10], 54 + picture.afterHeader.size());
  storeLittle<std::uint32_t>(&file[14], 40);
  storeLittle<std::int32_t>(&file[18], picture.width);
  storeLittle<std::int32_t>(&file[22], picture.height);
  storeLittle<std::uint16_t>(&file[26], 1);
  storeLittle<std::uint16_t>(&file[28], picture.bits);
  storeLittle<std::uint32_t>(&file[30], picture.compression);
  auto const end = std::copy(picture.afterHeader.begin(), picture.afterHeader.end(),
                             file.begin() + 54);
  std::copy(picture.pixels.begin(), picture.pixels.end(), end);
  return file;
}

/// All rows as the frame delivers them, or nothing when there is no frame.
Bytes rowsOf(Bytes const& file) {
  // The stream is declared first and so outlives the file and frame that read from it.
  MemoryStream stream(file);
  BmpFormatCodec const codec;
  std::unique_ptr<Orvi::ReadImageFileInterface> const opened(codec.openImage(&stream));
  std::unique_ptr<Orvi::ReadImageFileFrameInterface> const frame(opened->getFrame(0));
  if (!frame) return {};
  std::unique_ptr<Orvi::RowIteratorInterface> const rows(frame->getRowIterator());
  if (!rows || !rows->beginReadingRows()) return {};
  Bytes pixels;
  Orvi::DataBuffer row(rows->rowBytes());
  for (int i = 0; i < rows->numRows(); ++i) {
    // The iterator stands on the first row at the start, so it moves on before each later row and
    // not after the last.
    if (i > 0) rows->incrementRowPointer();
    std::fill_n(row.dataPtr(), row.numBytes(), 0);  // rows end with the last pixel
    rows->getRow(&row);
    pixels.insert(pixels.end(), row.dataPtr(), row.dataPtr() + row.numBytes());
  }
  rows->doneReadingRows();
  return pixels;
}

class BmpReading : public testsupport::SessionTest {};

// The expected rows are in the order of delivery, with their padding as zeros.
struct PixelCase {
  char const* name;
  Picture picture;
  Bytes rows;
};

class BmpPixels : public BmpReading, public testing::WithParamInterface<PixelCase> {};

TEST_P(BmpPixels, AreDelivered) {
  EXPECT_EQ(rowsOf(fileOf(GetParam().picture)), GetParam().rows);
}

// Two palette entries of four bytes.
Bytes const twoColors(8);
// Three masks of four bytes, low byte first, for red, green and blue; here red lies in the lowest
// byte.
Bytes const redFirstMasks{0xFF, 0, 0, 0, 0, 0xFF, 0, 0, 0, 0, 0xFF, 0};
Bytes const masks444{0, 0xF, 0, 0, 0xF0, 0, 0, 0, 0xF, 0, 0, 0};
Bytes const masks565{0, 0xF8, 0, 0, 0xE0, 7, 0, 0, 0x1F, 0, 0, 0};

// Run-length rows come in stored order, padded to four bytes. In a row of five, eight pixels and
// an end of row mean three of padding, but eight and two more fill two rows. A jump of 1, 2 from
// column 1 of the first row leads to column 2 of the third. With 4-bit masks the green 8 of 15
// becomes 17 of 31, and the top bit marks the pixel as opaque, which gives 0xFE3F. The last two
// cases must give no rows.
INSTANTIATE_TEST_SUITE_P(
    Bmp, BmpPixels,
    testing::Values(
        PixelCase{"BlueFirstBecomesRedFirst",
                  {1, 1, 24, 0, {}, {10, 20, 30, 0}},
                  {30, 20, 10, 255}},
        PixelCase{"TheFourthByteIsNoAlpha",
                  {1, 1, 32, 0, {}, {10, 20, 30, 40}},
                  {30, 20, 10, 255}},
        PixelCase{"MasksSayWhereColorsLie",
                  {1, 1, 32, 3, redFirstMasks, {10, 20, 30, 40}},
                  {10, 20, 30, 255}},
        PixelCase{"FiveBitPixelsAreOpaque",
                  {1, 1, 16, 0, {}, {0x1F, 0, 0, 0}},
                  {0x1F, 0x80, 0, 0}},
        PixelCase{"SixBitGreenLeavesNoRoomForAlpha",
                  {1, 1, 16, 3, masks565, {0x1F, 0, 0, 0}},
                  {0x1F, 0, 0, 0}},
        PixelCase{"OtherMasksBecomeFiveBitColors",
                  {1, 1, 16, 3, masks444, {0x8F, 0x0F, 0, 0}},
                  {0x3F, 0xFE, 0, 0}},
        PixelCase{"RunsAndBlocks",
                  {5, 2, 8, 1, {}, {3, 7, 2, 1, 0, 0, 0, 5, 1, 2, 3, 4, 5, 0, 0, 1}},
                  {7, 7, 7, 1, 1, 0, 0, 0, 1, 2, 3, 4, 5, 0, 0, 0}},
        PixelCase{"ARunGoesOnInTheNextRow",
                  {5, 2, 8, 1, {}, {8, 5, 2, 6, 0, 0}},
                  {5, 5, 5, 5, 5, 0, 0, 0, 5, 5, 5, 6, 6, 0, 0, 0}},
        PixelCase{
            "EncodedPaddingIsDropped",
            {5, 3, 8, 1, {}, {7, 5, 1, 9, 0, 0, 0, 7, 1, 2,
                              3, 4, 5, 9, 8, 0, 0, 0, 5, 6}},
            {5, 5, 5, 5, 5, 0, 0, 0, 1, 2, 3, 4, 5, 0, 0, 0, 6, 6, 6, 6, 6, 0, 0, 0}},
        PixelCase{"EncodedPaddingOfNibblesIsDropped",
                  {1, 2, 4, 2, {}, {1, 0x50, 4, 0x99, 0, 3, 0x12, 0x30, 0, 0, 1, 0x60}},
                  {5, 0, 0, 0, 6, 0, 0, 0}},
        PixelCase{"EmptyRowsCount",
                  {2, 3, 8, 1, {}, {2, 5, 0, 0, 0, 0, 2, 6, 0, 1}},
                  {5, 5, 0, 0, 0, 0, 0, 0, 6, 6, 0, 0}},
        PixelCase{"JumpsLeavePixelsOut",
                  {4, 3, 8, 1, {}, {1, 5, 0, 2, 1, 2, 1, 6, 0, 0, 0, 1}},
                  {5, 0, 0, 0, 0, 0, 0, 0, 0, 0, 6, 0}},
        PixelCase{"NothingFollowsTheEnd",
                  {2, 2, 8, 1, {}, {2, 5, 0, 1, 2, 6}},
                  {5, 5, 0, 0, 0, 0, 0, 0}},
        PixelCase{"NibblesOfRunsTakeTurns",
                  {5, 2, 4, 2, {}, {5, 0x12, 0, 0, 0, 5, 0x12, 0x34, 0x50, 0}},
                  {1, 2, 1, 2, 1, 0, 0, 0, 1, 2, 3, 4, 5, 0, 0, 0}},
        PixelCase{"NoRunsOfBits", {99, 1, 1, 1, twoColors, {99, 1, 0, 1}}, {}},
        PixelCase{"NoSizeThatNoFileHolds", {1 << 28, 1 << 28, 8, 1, {}, {1, 1}}, {}}),
    [](auto const& info) { return std::string(info.param.name); });

TEST_F(BmpReading, RowsOfCodesMayBeLongerThanAnyBuffer) {
  // A multiple of four, so the delivered rows have no padding and the sizes below come out even.
  int const width = 30000;
  Picture picture{width, 2, 8, 1};
  for (int row = 0; row < 2; ++row) {
    for (int i = 0; i < width; ++i) {
      // Each pixel is a run of its own and takes two bytes, so the codes of a row are twice as
      // long as the row.
      picture.pixels.push_back(1);
      picture.pixels.push_back(static_cast<std::uint8_t>(i * 7 + row));
    }
    picture.pixels.insert(picture.pixels.end(), {0, 0});
  }
  auto const rows = rowsOf(fileOf(picture));
  ASSERT_EQ(rows.size(), 2u * width);
  // i / width is the row and i % width the column; this repeats the formula above.
  for (int i = 0; i < 2 * width; ++i)
    ASSERT_EQ(rows[i], static_cast<std::uint8_t>(i % width * 7 + i / width));
}

TEST_F(BmpReading, TheFirstRowIsTheTopOrTheBottom) {
  struct {
    int height;
    std::uint32_t compression;
    Orvi::Orientation orientation;
  } const cases[] = {{2, 0, Orvi::OrientationTopDown},
                     {-2, 0, Orvi::OrientationUpsideDown},
                     {2, 1, Orvi::OrientationUpsideDown},
                     {-2, 1, Orvi::OrientationTopDown}};
  for (auto const& each : cases) {
    MemoryStream stream(fileOf({4, each.height, 8, each.compression, {}, Bytes(8)}));
    std::unique_ptr<Orvi::ReadImageFileInterface> const opened(
        BmpFormatCodec().openImage(&stream));
    std::unique_ptr<Orvi::ReadImageFileFrameInterface> const frame(opened->getFrame(0));
    ASSERT_TRUE(frame);
    EXPECT_EQ(frame->dataOrientation(), each.orientation) << each.height;
  }
}

/// Pixel `column` of a row whose pixels have that many bits.
int pixelAt(std::uint8_t const* row, int column, int bits) {
  // The leftmost pixel lies in the highest bit.
  if (bits == 1) return row[column / 8] >> (7 - column % 8) & 1;
  int value = 0;
  // Joins the bytes into one number that serves only to compare pixels, so their order has no
  // meaning.
  for (int i = 0; i < bits / 8; ++i) value = value << 8 | row[column * bits / 8 + i];
  return value;
}

// Reads the whole picture once, then 50 random regions per depth through one iterator, and
// compares them pixel by pixel. A region must not depend on the one read before it.
TEST_F(BmpReading, RegionsAreThatPartOfTheWhole) {
  std::mt19937 random(1);
  for (int const bits : {1, 4, 8, 16, 24, 32}) {
    int const width = 45, height = 23;
    // Up to 8 bits a palette of 2^bits entries with four bytes each is needed.
    Picture picture{width, height, bits, 0, bits <= 8 ? Bytes(4 << bits) : Bytes()};
    picture.pixels =
        testsupport::randomBytes((bits * width + 31) / 32 * 4 * height, bits);
    Bytes const file = fileOf(picture);
    Bytes const whole = rowsOf(file);
    std::size_t const rowBytes = whole.size() / height;
    // The depth of the delivered pixels: 4 bits are widened to 8, and 24 to 32.
    int const delivered = bits == 1 ? 1 : bits <= 8 ? 8 : bits == 16 ? 16 : 32;

    MemoryStream stream(file);
    std::unique_ptr<Orvi::ReadImageFileInterface> const opened(
        BmpFormatCodec().openImage(&stream));
    std::unique_ptr<Orvi::ReadImageFileFrameInterface> const frame(opened->getFrame(0));
    std::unique_ptr<Orvi::RowIteratorInterface> const rows(frame->getRowIterator());
    auto& region = dynamic_cast<Orvi::SubRegionRowIteratorInterface&>(*rows);
    for (int i = 0; i < 50; ++i) {
      int const left = random() % width, top = random() % height;
      region.setStart(top, left);
      // The end belongs to the region, so it may equal the start and must stay below width and
      // height.
      region.setEnd(top + random() % (height - top), left + random() % (width - left));
      ASSERT_TRUE(region.beginReadingRows());
      Orvi::DataBuffer row(region.rowBytes());
      for (int y = 0; y < region.numRows(); ++y) {
        if (y > 0) region.incrementRowPointer();
        region.getRow(&row);
        // Compares the pixels of the region alone and not the padding behind them.
        for (int x = 0; x < region.numColumns(); ++x)
          ASSERT_EQ(pixelAt(row.dataPtr(), x, delivered),
                    pixelAt(&whole[(top + y) * rowBytes], left + x, delivered))
              << bits << " bits, row " << y << ", column " << x;
      }
    }
  }
}

// Whether a damaged file gives rows or throws is left open, so the result of thrownBy() isn't
// looked at. What counts is that reading comes to an end without a crash.
TEST_F(BmpReading, DamageEndsInAPictureOrAnError) {
  Picture plain{9, 5, 24};
  // 9 pixels of 3 bytes are 27, padded to 28.
  plain.pixels = testsupport::randomBytes(28 * 5, 3);
  Picture runs{9, 5, 4, 2, Bytes(64)};
  for (int i = 0; i < 5; ++i)
    for (int const code : {4, 0x12, 0, 5, 0x12, 0x34, 0x50, 0, 0, 0})
      runs.pixels.push_back(code);
  std::mt19937 random(1);
  for (Bytes const& file : {fileOf(plain), fileOf(runs)}) {
    // Cuts the file at each length from nothing to one byte short, through headers, palette and
    // pixels.
    for (std::size_t length = 0; length < file.size(); ++length)
      testsupport::thrownBy([&] { rowsOf(Bytes(file.begin(), file.begin() + length)); });
    for (int i = 0; i < 2000; ++i) {
      Bytes damaged = file;
      // The size stays small, or most of the time would go into empty rows.
      std::size_t const place = random() % file.size();
      // Bytes 18 to 25 hold width and height.
      if (place >= 18 && place < 26) continue;
      // Flips exactly one bit, so the byte does change.
      damaged[place] ^= 1 << random() % 8;
      testsupport::thrownBy([&] { rowsOf(damaged); });
    }
  }
}

struct CutCase {
  char const* name;
  Picture picture;
  Bytes rows;  // before the damage; two are whole
};

class BmpCut : public BmpReading, public testing::WithParamInterface<CutCase> {};

TEST_P(BmpCut, GivesItsWholeRows) {
  MemoryStream stream(fileOf(GetParam().picture));
  testsupport::OpenFrame const file(BmpFormatCodec().openImage(&stream));
  // A row has four bytes in these cases, so eight bytes mean that both rows must come without an
  // error. With fewer, reading must fail after the rows given.
  if (GetParam().rows.size() == 8)
    EXPECT_EQ(file.pixels(), GetParam().rows);
  else
    EXPECT_EQ(file.pixelsBeforeDamage(), GetParam().rows);
}

// Where a file is cut matters less than whether the row was complete. A missing padding byte or
// end mark costs nothing, but a row of runs without its end of row is lost, even though its one
// pixel is there. Without compression the cut hits the row that is delivered first, so nothing
// comes before the error.
INSTANTIATE_TEST_SUITE_P(
    Bmp, BmpCut,
    testing::Values(
        CutCase{"InThePadding",
                {1, 2, 24, 0, {}, {1, 2, 3, 0, 4, 5, 6}},
                {6, 5, 4, 255, 3, 2, 1, 255}},
        CutCase{"InTheLastRowWhichComesFirst", {1, 2, 24, 0, {}, {1, 2, 3, 0, 4, 5}}, {}},
        CutCase{"BeforeTheEndMark",
                {4, 2, 8, 1, {}, {4, 7, 0, 0, 1, 8, 0, 0}},
                {7, 7, 7, 7, 8, 0, 0, 0}},
        CutCase{"BeforeTheEndOfARow", {4, 2, 8, 1, {}, {4, 7, 0, 0, 1, 8}}, {7, 7, 7, 7}},
        CutCase{"InABlock", {4, 2, 8, 1, {}, {4, 7, 0, 0, 0, 4, 1, 2, 3}}, {7, 7, 7, 7}}),
    [](auto const& info) { return std::string(info.param.name); });

TEST_F(BmpReading, ACutRowIsClearedAndTheNextIsRead) {
  MemoryStream stream(fileOf({1, 2, 24, 0, {}, {1, 2, 3, 0, 4, 5}}));
  testsupport::OpenFrame const file(BmpFormatCodec().openImage(&stream));
  auto const rows = file.rowIterator();
  ASSERT_TRUE(rows->beginReadingRows());
  Orvi::DataBuffer row(4);
  // Filled with 9 to show that the failing call clears the row and doesn't leave old content in
  // it.
  std::fill_n(row.dataPtr(), 4, 9);
  EXPECT_TRUE(testsupport::thrownBy([&] { rows->getRow(&row); }));
  EXPECT_EQ(Bytes(row.dataPtr(), row.dataPtr() + 4), Bytes(4));
  // The error doesn't end the reading: the row stored first is whole and comes next.
  rows->incrementRowPointer();
  rows->getRow(&row);
  EXPECT_EQ(Bytes(row.dataPtr(), row.dataPtr() + 4), (Bytes{3, 2, 1, 255}));
}

TEST_F(BmpReading, NoPixelsLieInTheHeader) {
  Bytes file = fileOf({2, 2, 24, 0, {}, Bytes(16)});
  // Moves the start of the pixels from 54 to 53, one byte into the headers.
  file[10] = 53;
  EXPECT_EQ(rowsOf(file), Bytes());
  testsupport::writeFile(folder_ / "a.bmp", file);
  EXPECT_EQ(BmpFormatCodec().isDecodableFile(testsupport::specifier(folder_ / "a.bmp"),
                                             nullptr),
            Orvi::ImageFormatCodec::DamagedFile);
}

// The answer is the status of the probe: 0 for a file that can be opened, 3 for one that is
// damaged, 1 and 2 for those it turns down.
struct ProbeCase {
  char const* name;
  Picture picture;
  int missingBytes;
  int answer;
};

class BmpProbe : public BmpReading, public testing::WithParamInterface<ProbeCase> {};

TEST_P(BmpProbe, Answers) {
  Bytes file = fileOf(GetParam().picture);
  // Shortens the file from its end, so with few missing bytes the headers stay whole.
  file.resize(file.size() - GetParam().missingBytes);
  testsupport::writeFile(folder_ / "probe.bmp", file);
  auto const path = testsupport::specifier(folder_ / "probe.bmp");
  EXPECT_EQ(BmpFormatCodec().isDecodableFile(path, nullptr), GetParam().answer);
}

// A row of two pixels has 6 bytes and 2 of padding. Two missing bytes are therefore just padding,
// while the third belongs to a pixel. Taking 20 of 54 bytes leaves 34, which end within the info
// header.
INSTANTIATE_TEST_SUITE_P(
    Bmp, BmpProbe,
    testing::Values(
        ProbeCase{"Whole", {2, 2, 24, 0, {}, Bytes(16)}, 0, 0},
        ProbeCase{"WithoutItsLastPadding", {2, 2, 24, 0, {}, Bytes(16)}, 2, 0},
        ProbeCase{"CutOffFileIsDamaged", {2, 2, 24, 0, {}, Bytes(16)}, 3, 3},
        ProbeCase{"CutOffFileWithTheTopFirstOpens", {2, -2, 24, 0, {}, Bytes(16)}, 1, 0},
        ProbeCase{"RunLengthNeedsItsDepth", {2, 2, 4, 1, {}, Bytes(16)}, 0, 1},
        ProbeCase{"UnknownCompression", {2, 2, 24, 4, {}, Bytes(16)}, 0, 1},
        ProbeCase{"HugeClaimIsDamaged", {2147483647, 2147483647, 32, 0, {}, {}}, 0, 3},
        ProbeCase{"NoWidth", {0, 2, 24, 0, {}, Bytes(16)}, 0, 2},
        ProbeCase{"CutOffHeader", {2, 2, 24, 0, {}, {}}, 20, 2}),
    [](auto const& info) { return std::string(info.param.name); });

}  // namespace
