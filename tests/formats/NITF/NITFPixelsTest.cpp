/*
 * Checks the pixels that frames of NITF files deliver, from uncompressed, masked, JPEG, vector
 * quantized and JPEG 2000 images, and then how damaged files end. A test builds an Image, opens it
 * and gives expectFrame() a Picture, a function that tells the expected pixel at x and y. Most
 * samples come from a formula, so the function that fills the file also tells what must come out.
 * expectFrame() reads rows and, where a frame offers them, tiles at the same time, while
 * goodRows() and hasTile() find out how much of a broken image can still be read.
 */
#include <gtest/gtest.h>

#include <bit>
#include <cstring>
#include <fstream>
#include <functional>
#include <random>
#include <thread>

#include "core/base/DataBuffer.h"
#include "core/codec/DirectTileReadInterface.h"
#include "core/codec/SubRegionRowIteratorInterface.h"
#include "core/model/DataModel.h"
#include "formats/NITF/NITFDataSet.h"
#include "tests/formats/JPEG2000/Jp2TestFiles.h"
#include "tests/formats/NITF/NITFMaker.h"
#include "tests/support/Thrown.h"

namespace {

using namespace nitftest;
using namespace std::string_literals;
using Orvi::ReadImageFileFrameInterface;
using testsupport::thrownBy;
using Picture = std::function<std::uint64_t(int x, int y)>;
using Rows = std::unique_ptr<Orvi::RowIteratorInterface>;
using Strings = std::vector<std::string>;

// --- What files hold

std::uint64_t sampleOf(int bits, int band, int x, int y) {
  // Position and band both enter the seed, so a sample from a wrong place is likely to differ. The
  // top bits of the product are kept. `bits` must be 1 to 64, as a shift by 64 is undefined.
  std::uint64_t const seed = (x + 1) * 7919 + (y + 1) * 104729 + band * 31;
  return seed * seed * 0x9E3779B97F4A7C15 >> (64 - bits);
}

// Red is in the lowest byte and an opaque alpha in the highest: colour(255, 160, 0) is 0xFF00A0FF.
std::uint64_t colour(std::uint64_t red, std::uint64_t green, std::uint64_t blue) {
  return red | green << 8 | blue << 16 | 0xFF000000u;
}

// Samples follow one another from the highest bit down without gaps, and zeros fill up the last
// byte. 0xABC and 0xDEF in 12 bits become AB CD EF.
std::string packed(std::vector<std::uint64_t> const& samples, int bits) {
  std::string bytes((samples.size() * bits + 7) / 8, '\0');
  for (std::size_t bit = 0; bit < samples.size() * bits; ++bit)
    if (samples[bit / bits] >> (bits - 1 - bit % bits) & 1)
      bytes[bit / 8] |= static_cast<char>(0x80 >> bit % 8);
  return bytes;
}

/// In the order of the file: one for each band too when they follow one another.
Strings plainBlocks(Image const& image) {
  int const width = image.blockWidth, height = image.blockHeight;
  int const bands = image.mode == 'S' ? 1 : image.numBands();
  Strings blocks;
  // In mode S, i runs through the blocks of one band after another. With 3 x 2 blocks, i = 10 is
  // block 4 of band 1: left is 10 % 3 * 8 = 8 and top is 10 % 6 / 3 * 8 = 8. In the other modes i
  // stays below numBlocks(), so i / numBlocks() adds nothing to the band.
  for (int i = 0; i < image.numBlocks() * image.numBands() / bands; ++i) {
    int const left = i % image.blocksPerRow() * width;
    int const top = i % image.numBlocks() / image.blocksPerRow() * height;
    // Blocks at the edges are filled too, with samples from beyond the image that must not show up
    // in a frame.
    std::vector<std::uint64_t> samples(width * height * bands);
    for (int band = 0; band < bands; ++band)
      for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
          samples[image.mode == 'P'   ? (y * width + x) * bands + band
                  : image.mode == 'R' ? (y * bands + band) * width + x
                                      : (band * height + y) * width + x] =
              sampleOf(image.bits, band + i / image.numBlocks(), left + x, top + y);
    blocks.push_back(packed(samples, image.bits));
  }
  return blocks;
}

std::string joined(Strings const& blocks) {
  std::string all;
  for (std::string const& block : blocks) all += block;
  return all;
}

// Call it once the other fields are set, since the data depends on size, blocks, bits, mode and
// bands.
Image withPixels(Image image) {
  image.data = joined(plainBlocks(image));
  return image;
}

/// 8 x 8 pixels with one level in each component, without any tables: those of the rate
/// 00.1 give these levels. Components named R, G and B aren't converted.
std::string flatJpeg(std::vector<int> const& levels, std::string const& segments = {},
                     std::string const& names = "RGBK") {
  // The code for the number of bits that follow it, from 0 to 8.
  char const* const sizeCodes[] = {"00",  "010",  "011",   "100",   "101",
                                   "110", "1110", "11110", "111110"};
  std::string frame, scan, bits, coded;
  for (std::size_t i = 0; i < levels.size(); ++i) {
    frame += names[i] + "\x11\0"s;
    scan += names[i] + "\0"s;
    // Each component has one block and a prediction of 0, so the value itself is coded. Level 50
    // gives -78, which needs 7 bits: the code 11110, then the low 7 bits of -79, 0110001, since
    // negative values are stored less one. With 1010, which ends the block, this makes the bytes
    // F3 1A.
    int const value = levels[i] - 128;
    int const size = std::bit_width(static_cast<unsigned>(std::abs(value)));
    bits += sizeCodes[size];
    for (int bit = size - 1; bit >= 0; --bit)
      bits += '0' + ((value - (value < 0)) >> bit & 1);
    bits += "1010";
  }
  // Ones fill up the last byte. A 0 goes behind each FF, which would otherwise be read as the
  // start of a marker.
  bits.resize((bits.size() + 7) / 8 * 8, '1');
  for (std::size_t i = 0; i < bits.size(); i += 8) {
    coded += static_cast<char>(std::stoi(bits.substr(i, 8), nullptr, 2));
    if (coded.back() == '\xFF') coded += '\0';
  }
  // Without other segments the width is in bytes 9 and 10, and the scan starts at 12 + 3 for each
  // component, so at 15 for one. The tests that change or cut streams count on these positions.
  std::string const count = bigEndian(levels.size(), 1);
  return "\xFF\xD8" + segments + "\xFF\xC0" + bigEndian(8 + frame.size(), 2) +
         "\x08\0\x08\0\x08"s + count + frame + "\xFF\xDA" +
         bigEndian(6 + scan.size(), 2) + count + scan + "\0\x3F\0"s + coded + "\xFF\xD9";
}

// The length counts its own two bytes but not the marker.
std::string comment(std::string const& words) {
  return "\xFF\xFE" + bigEndian(words.size() + 2, 2) + words;
}

// Holds for the default size only, with three blocks in a row: pixel (20, 10) is in block 2 + 1 *
// 3 = 5.
int blockAt(int x, int y) { return x / 8 + y / 8 * 3; }
// Blocks 0 to 5 and bands 0 to 2 give 18 different levels from 20 to 220, so they fit a byte and a
// block or band in the wrong place shows.
int levelOf(int block, int band) { return 20 + 30 * block + 25 * band; }

Image const rgb{.representation = "RGB", .bands = {"R", "G", "B"}};

// --- What frames deliver

int bitsOf(ReadImageFileFrameInterface const& frame) {
  return Orvi::DataModel::bitsPerPixel(frame.bitsPerPixel());
}

// Sizes other than 1 must be whole bytes, eight at most. The copy fills the low bytes of `pixel`
// on a little-endian machine.
std::uint64_t pixelAt(std::uint8_t const* pixels, int index, int bits) {
  if (bits == 1) return pixels[index / 8] >> (7 - index % 8) & 1;
  std::uint64_t pixel = 0;
  std::memcpy(&pixel, pixels + index * bits / 8, bits / 8);
  return pixel;
}

/// The row at which `rows` stands, in a buffer that has no byte to spare.
void expectRow(Orvi::RowIteratorInterface& rows, int bits, int left, int y,
               Picture const& picture) {
  // 0x5A shows up where getRow() leaves a byte untouched. The loop goes on to the end of the last
  // byte, where the filling must be 0: 21 columns of one bit take 3 bytes, so 3 pixels more are
  // compared.
  Orvi::DataBuffer row((rows.numColumns() * bits + 7) / 8);
  std::memset(row.dataPtr(), 0x5A, row.numBytes());
  ASSERT_FALSE(thrownBy([&] { rows.getRow(&row); })) << "row " << y;
  for (int x = 0; x < row.numBytes() * 8 / bits; ++x)
    ASSERT_EQ(pixelAt(row.dataPtr(), x, bits),
              x < rows.numColumns() ? picture(left + x, y) : 0)
        << left + x << ", " << y;
}

/// Whole, passing some over, and in regions.
void expectRows(ReadImageFileFrameInterface& frame, Picture const& picture) {
  // Pass 0 reads every row, pass 1 only rows 1, 5, 9 and so on, moving over the others without
  // reading them. The later passes need regions. They all share one iterator, so
  // beginReadingRows() has to start afresh each time.
  Rows const rows(frame.getRowIterator());
  int const height = rows->numRows(), width = rows->numColumns();
  auto* const region = dynamic_cast<Orvi::SubRegionRowIteratorInterface*>(rows.get());
  EXPECT_EQ(region != nullptr, frame.isSupportedAccessMethod(frame.SubRegionRows));
  std::mt19937 random(1);
  for (int pass = 0; pass < (region ? 20 : 2); ++pass) {
    int left = 0, top = 0;
    if (pass > 1) {
      // The end can lie beyond the image, as with 9 + 10 = 19 in 11 rows, so the loop below asks
      // numRows() again for each region.
      region->setStart(top = random() % height, left = random() % width);
      region->setEnd(top + random() % height, left + random() % width);
    }
    ASSERT_TRUE(rows->beginReadingRows());
    for (int y = 0; y < rows->numRows(); ++y, rows->incrementRowPointer())
      if (pass != 1 || y % 4 == 1) {
        // A fatal failure leaves only expectRow(). Passing it on here keeps the remaining rows
        // from failing one by one.
        ASSERT_NO_FATAL_FAILURE(expectRow(*rows, bitsOf(frame), left, top + y, picture));
      }
  }
}

void expectTiles(ReadImageFileFrameInterface& frame, Picture const& picture) {
  auto& tiles = dynamic_cast<Orvi::DirectTileReadInterface&>(frame);
  // The frame may choose another size than the 256 asked for. Tiles at the edges are read whole,
  // but only the part within the image is compared.
  int const edge = tiles.getTileSize(256), bits = bitsOf(frame);
  int height = 0, width = 0;
  frame.dimensions(height, width);
  for (int top = 0; top < height; top += edge)
    for (int left = 0; left < width; left += edge) {
      Bytes tile((edge * edge * bits + 7) / 8, 0x5A);
      ASSERT_TRUE(tiles.getTileData(top / edge, left / edge, tile.data()));
      for (int y = top; y < std::min(top + edge, height); ++y)
        for (int x = left; x < std::min(left + edge, width); ++x)
          ASSERT_EQ(pixelAt(tile.data(), (y - top) * edge + x - left, bits),
                    picture(x, y))
              << "tile at " << x << ", " << y;
    }
  // Eight bytes for each pixel are enough for the widest samples. The first column of tiles behind
  // the image and a huge row must both be refused.
  Bytes tile(edge * edge * 8);
  EXPECT_FALSE(tiles.getTileData(0, (width - 1) / edge + 1, tile.data()));
  EXPECT_FALSE(tiles.getTileData(~0u, 0, tile.data()));
}

class NITFPixels : public NITFTest {
 protected:
  /// Tiles are read by several threads while the rows are.
  void expectFrame(int index, Picture const& picture) {
    Frame const shown = frame(index);
    ASSERT_TRUE(shown);
    // Don't return between starting and joining: destroying a std::thread that is still joinable
    // ends the program. A fatal failure in expectRows() returns only from there, so the threads
    // are joined all the same.
    std::vector<std::thread> threads;
    if (shown->isSupportedAccessMethod(shown->DirectTiles))
      for (int i = 0; i < 3; ++i)
        threads.emplace_back([&] { expectTiles(*shown, picture); });
    expectRows(*shown, picture);
    for (std::thread& thread : threads) thread.join();
  }

  Bytes pixelsOf(int index) {
    Frame const shown = frame(index);
    Rows const rows(shown->getRowIterator());
    Orvi::DataBuffer row(rows->rowBytes());
    Bytes pixels;
    rows->beginReadingRows();
    for (int y = 0; y < rows->numRows(); ++y, rows->incrementRowPointer()) {
      rows->getRow(&row);
      pixels.insert(pixels.end(), row.dataPtr(), row.dataPtr() + row.numBytes());
    }
    return pixels;
  }

  /// How many rows come before the first that throws.
  int goodRows() {
    // Only an exception ends the loop, so getRow() has to throw behind the last row too. An intact
    // image therefore gives its height.
    Frame const shown = frame();
    Rows const rows(shown->getRowIterator());
    Orvi::DataBuffer row(rows->rowBytes());
    rows->beginReadingRows();
    int count = 0;
    while (!thrownBy([&] { rows->getRow(&row); })) ++count, rows->incrementRowPointer();
    return count;
  }

  // Room for 256 x 256 pixels of four bytes. The frame is a temporary that lives until the whole
  // return expression is done.
  bool hasTile(int row, int column) {
    Bytes tile(256 * 256 * 4);
    return dynamic_cast<Orvi::DirectTileReadInterface&>(*frame()).getTileData(
        row, column, tile.data());
  }
};

// --- Uncompressed

TEST_F(NITFPixels, SamplesOfEverySizeInEveryOrder) {
  for (int const bits : {1, 8, 12, 16, 32, 64})
    for (char const mode : {'B', 'P', 'R', 'S'})
      for (int const width : {5, 21}) {  // packed rows and blocks end inside a byte
        SCOPED_TRACE(std::to_string(bits) + mode + std::to_string(width));
        ASSERT_EQ(open(withPixels({.blockWidth = width,
                                   .blockHeight = 5,
                                   .bits = bits,
                                   .mode = mode,
                                   .representation = "NODISPLY",
                                   .bands = {"", "", ""}})),
                  3);
        for (int const band : {0, 2})
          expectFrame(band, [&](int x, int y) { return sampleOf(bits, band, x, y); });
      }
}

TEST_F(NITFPixels, ColoursFollowTheNamesOfTheBands) {
  struct Case {
    Strings names;
    int red, green, blue;
  };
  // The numbers tell which band holds red, green and blue. Small letters count as well, and with a
  // name missing the bands are taken in the order of the file.
  for (Case const& bands :
       {Case{{"B", "G", "R"}, 2, 1, 0}, Case{{"g", "b", "r"}, 2, 0, 1},
        Case{{"B", "G", ""}, 0, 1, 2}})
    for (char const mode : {'B', 'P', 'R', 'S'}) {
      SCOPED_TRACE(bands.names[0] + bands.names[2] + mode);
      ASSERT_EQ(
          open(withPixels({.mode = mode, .representation = "RGB", .bands = bands.names})),
          1);
      expectFrame(0, [&](int x, int y) {
        return colour(sampleOf(8, bands.red, x, y), sampleOf(8, bands.green, x, y),
                      sampleOf(8, bands.blue, x, y));
      });
    }
}

TEST_F(NITFPixels, YCbCrIsConvertedOnceAndClamped) {
  Image image{
      .rows = 8,
      .columns = 8,
      .representation = "YCbCr601",
      .bands = {"Cr", "Y", "Cb"},
      .data = std::string(64, '\xF0') + std::string(64, '\xC8') + std::string(64, 10)};
  // Y is 200, Cb 10 and Cr 240. Red would be 200 + 1.402 * 112 = 357 and ends at 255, blue would
  // be 200 - 1.772 * 118 = -9 and ends at 0, and green is about 160.6.
  Picture const orange = [](int, int) { return colour(255, 160, 0); };
  open(image);
  expectFrame(0, orange);

  image.compression = "C300.1";
  image.mode = 'S';
  image.data = flatJpeg({0xF0}) + flatJpeg({0xC8}) + flatJpeg({10});
  open(image);
  expectFrame(0, orange);

  // Components numbered 1, 2 and 3 are taken for YCbCr by libjpeg, which converts them itself. A
  // second conversion by the frame would spoil the colour.
  image.mode = 'P';
  image.data = flatJpeg({0xC8, 10, 0xF0}, {}, "\1\2\3");
  open(image);
  expectFrame(0, [](int, int) { return colour(255, 161, 0); });  // libjpeg rounds
}

TEST_F(NITFPixels, OneBlockCanBeWiderThanItsField) {
  open(withPixels({.rows = 2, .columns = 10000, .blockWidth = 10000, .blockHeight = 2}));
  expectFrame(0, [](int x, int y) { return sampleOf(8, 0, x, y); });
}

TEST_F(NITFPixels, PositionsBeyondFourGigabytes) {
  // More than 2^32, so a position kept in 32 bits would wrap around.
  constexpr long long gap = 5'000'000'000;
  Image const second = withPixels({.bits = 12});
  std::string bytes = File{{Image(), second}}.bytes();
  // The data length of the first image. Before it come 342 bytes of head, 18 of lengths, 3 for the
  // number of images and 6 for the subheader's length.
  bytes.replace(369, 10, number(gap, 10));
  std::size_t const secondAt = bytes.rfind("IMShort");
  auto const path = save(bytes.substr(0, secondAt));
  // Makes the gap, which reads as zeros, without writing it. The second image is then appended
  // behind it.
  std::filesystem::resize_file(folder_ / "image.ntf", secondAt + gap);
  std::ofstream(folder_ / "image.ntf", std::ios::app) << bytes.substr(secondAt);
  file_.reset(codec_.openImage(&path));
  expectFrame(1, [](int x, int y) { return sampleOf(12, 0, x, y); });
}

TEST_F(NITFPixels, BlocksLeftOutShowThePadValue) {
  for (int const bits : {1, 8, 12, 16, 32, 64})
    for (char const mode : {'B', 'P', 'S'})
      for (Version const version : {V21, V20}) {
        SCOPED_TRACE(std::to_string(bits) + mode + std::to_string(version));
        Image image{.bits = bits, .mode = mode, .bands = {"", ""}, .compression = "NM"};
        // The top bits of the constant: 0xABC for 12 bits, 1 for one bit.
        std::uint64_t const pad = 0xABCDEF0123456789 >> (64 - bits);
        Strings blocks = plainBlocks(image);
        // Leaves out block 2 of each band. Mode S has 12 entries here and loses 2 and 8, the other
        // modes have 6 and lose only 2.
        for (std::size_t i = 2; i < blocks.size(); i += image.numBlocks()) blocks[i] = "";
        image.data = masked(blocks, true, bits, pad);
        ASSERT_EQ(open(image, version), 2);
        expectFrame(1, [&](int x, int y) {
          return blockAt(x, y) == 2 ? pad : sampleOf(bits, 1, x, y);
        });
      }
}

TEST_F(NITFPixels, MasksOfImagesInColour) {
  Image image = rgb;
  image.compression = "NM";
  int missingBlock = -1, missingBands = 0;
  // missingBlock and missingBands are captured by reference, so the picture follows their changes
  // below.
  Picture const picture = [&](int x, int y) {
    auto const level = [&](int band) {
      return blockAt(x, y) == missingBlock && band < missingBands
                 ? 7
                 : sampleOf(8, band, x, y);
    };
    return colour(level(0), level(1), level(2));
  };
  image.data = masked(plainBlocks(image), false, 8, 7);
  open(image);
  expectFrame(0, picture);

  // Version 2.0 can have a record for each band, although they lie block by block.
  Image byBand = image;
  // Used only to cut the samples into blocks for each band. The subheader is still that of
  // `image`, with mode B.
  byBand.mode = 'S';
  missingBlock = 4;
  for (int const count : {1, 3}) {
    missingBands = count;
    Strings blocks = plainBlocks(byBand);
    // Entry 4 + 6 * band is block 4 of that band. With a count of 1 only red shows the pad value
    // there, while green and blue keep their samples.
    for (int band = 0; band < count; ++band) blocks[missingBlock + 6 * band] = "";
    image.data = masked(blocks, true, 8, 7);
    open(image, V20WithEvent);
    expectFrame(0, picture);
  }
}

TEST_F(NITFPixels, RowsBeforeACutAreDeliveredAndTheOthersFail) {
  std::string const bytes = File{{withPixels({})}}.bytes();
  openBytes(bytes);
  EXPECT_EQ(goodRows(), 11);
  // The last block keeps 16 of its 64 bytes, which are rows 8 and 9 of the image. Row 10 is the
  // first that needs more, and the tile made of this block fails as a whole.
  openBytes(bytes.substr(0, bytes.size() - 6 * 8));
  EXPECT_EQ(goodRows(), 10);
  EXPECT_TRUE(hasTile(1, 1));
  EXPECT_FALSE(hasTile(1, 2));

  Image image{.compression = "NM"};
  // The table would take 10 + 6 * 4 = 34 bytes, so this cut falls within the third record.
  image.data = masked(Strings(6), true).substr(0, 20);
  open(image);
  EXPECT_EQ(goodRows(), 0);
  EXPECT_FALSE(hasTile(0, 0));
}

TEST_F(NITFPixels, DataSetReadsLinesWithinTheImage) {
  Image image{.compression = "NM"};
  Strings blocks = plainBlocks(image);
  blocks[1] = "";
  image.data = masked(blocks, true);
  NITFDataSet const dataSet(save(File{{image}}.bytes()));
  // 99 marks what isn't written. Columns -5 to 30 are cut down to the 21 of the image, and those
  // of the block left out keep their 99.
  Bytes line(21, 99);
  EXPECT_EQ(dataSet.ReadLine(0, 3, -5, 30, line.data()), 0);
  for (int x = 0; x < 21; ++x) EXPECT_EQ(line[x], x / 8 == 1 ? 99 : sampleOf(8, 0, x, 3));
  // 1 stands for a block left out and 2 for a failure. A block has 64 bytes and `line` just 21, so
  // neither call may write a whole one.
  EXPECT_EQ(dataSet.ReadBlock(0, 1, 0, line.data()), 1);
  EXPECT_EQ(dataSet.ReadBlock(0, 3, 0, line.data()), 2);
  EXPECT_EQ(dataSet.ReadLine(0, 11, 0, 5, line.data()), 2);
  EXPECT_EQ(dataSet.ReadLine(0, -1, 0, 5, line.data()), 2);
  EXPECT_EQ(dataSet.ReadLine(0, 0, 21, 23, line.data()), 2);
  EXPECT_EQ(dataSet.ReadLine(1, 0, 0, 5, line.data()), 2);
}

// --- JPEG

TEST_F(NITFPixels, JpegStreamsAreFoundWhereverTheyStart) {
  // Comments hold false starts, and push the true ones across the ends of reads.
  for (int padding = 16325; padding < 16355; ++padding) {
    // The second stream starts behind 3 bytes of filling and a first stream of 35 + padding bytes.
    // Its start thus moves from 16363 to 16392, passing 16384 one byte at a time.
    Image image{.compression = "C300.1", .data = "\xFF\xFF\xFF"};
    for (int i = 0; i < 6; ++i)
      image.data +=
          flatJpeg({levelOf(i, 0)}, comment("\xFF\xD8" + text("", i == 0 ? padding : 0)));
    open(image);
    expectFrame(0, [](int x, int y) { return levelOf(blockAt(x, y), 0); });
  }
}

TEST_F(NITFPixels, JpegBandsTogetherOrApartAndMasked) {
  enum Mask { None, Empty, LeavesOut };
  for (char const mode : {'P', 'S'})
    for (Mask const mask : {None, Empty, LeavesOut}) {
      SCOPED_TRACE(mode + std::to_string(mask));
      Strings streams;
      // In mode S stream i is block i % 6 of band i / 6, with a byte of filling before its start.
      // In mode P one stream holds all three bands.
      for (int i = 0; i < (mode == 'S' ? 18 : 6); ++i)
        streams.push_back(mask == LeavesOut && i % 6 == 1 ? ""
                          : mode == 'S'
                              ? "\xFF" + flatJpeg({levelOf(i % 6, i / 6)})
                              : flatJpeg({levelOf(i, 0), levelOf(i, 1), levelOf(i, 2)}));
      // The rate behind M3 is written as a 1 and blanks. It has to choose the same tables as 00.1,
      // or the levels would differ.
      Image image{.mode = mode,
                  .representation = "RGB",
                  .bands = {"B", "G", "R"},
                  .compression = mask == None ? "C300.1" : "M31   ",
                  .data = mask == None ? joined(streams)
                                       : masked(streams, mask == LeavesOut, 8, 9)};
      auto const level = [&](int band, int x, int y) {
        return mask == LeavesOut && blockAt(x, y) == 1 ? 9 : levelOf(blockAt(x, y), band);
      };
      ASSERT_EQ(open(image), 1);
      expectFrame(0, [&](int x, int y) {
        return colour(level(2, x, y), level(1, x, y), level(0, x, y));
      });
      // The same data without colours gives a frame for each band.
      image.representation = "MULTI";
      ASSERT_EQ(open(image), 3);
      expectFrame(1, [&](int x, int y) { return level(1, x, y); });
    }
}

TEST_F(NITFPixels, JpegTablesFollowTheCompressionRate) {
  // All coefficients are 0 but the one in row 4 and column 4, which is 1. It adds or
  // takes an eighth of its entry in the table.
  std::string const flat = flatJpeg({128});
  // Takes the place of the single coded byte of `flat` and its end marker.
  std::string const stream =
      flat.substr(0, flat.size() - 3) + "\x3F\xCF\xF9\xF7\xAF\xFF\xD9";
  for (auto const& [rate, eighth] :
       {std::pair("C300.1", 18), {"C300.2", 9}, {"C300.3", 3}}) {
    open({.rows = 8, .columns = 8, .compression = rate, .data = stream});
    // Along either axis the signs are + - - + + - - +, as (x + 1) & 2 is 0 for x = 0, 3, 4 and 7.
    // Where the signs for x and y agree, the eighth is added. The entries in the tables are thus
    // 144, 72 and 24.
    expectFrame(0, [step = eighth](int x, int y) {
      return ((x + 1) & 2) == ((y + 1) & 2) ? 128 + step : 128 - step;
    });
  }
}

TEST_F(NITFPixels, JpegBlocksThatAreNotWhatTheSubheaderSaysFail) {
  std::string const grey = flatJpeg({50});
  std::string wide = grey;
  // The low byte of the width in the frame header, so the stream is 16 pixels wide.
  wide[10] = 16;
  for (std::string const& last : {flatJpeg({1, 2, 3}), wide, grey.substr(0, 8), ""s}) {
    Image const image{.compression = "C300.1", .data = joined(Strings(5, grey)) + last};
    // The next segment's stream is none of this one's.
    openBytes(File{.images = {image}, .texts = {grey}}.bytes());
    // The sixth block is needed from row 8 on. The five before it still give rows 0 to 7 and the
    // tile beside it.
    EXPECT_EQ(goodRows(), 8);
    EXPECT_TRUE(hasTile(1, 1));
    EXPECT_FALSE(hasTile(1, 2));
  }
  open({.compression = "C300.0", .data = joined(Strings(6, grey))});
  EXPECT_EQ(goodRows(), 0) << "no rate, no tables";
  // Keeps the headers and the first of the two coded bytes.
  open({.rows = 8, .columns = 8, .compression = "C300.1", .data = grey.substr(0, 26)});
  EXPECT_EQ(goodRows(), 8) << "a stream cut short is finished";
}

TEST_F(NITFPixels, JpegBlocksOfEndlessScansFail) {
  std::string progressive = flatJpeg({128});
  // The scan starts behind the headers of a single component, and `end` leaves out the end marker,
  // so the part between them can be repeated.
  std::size_t const scan = 15, end = progressive.size() - 2;
  // FF C2 announces a progressive frame, which may have many scans. 100 of them must still decode,
  // while 600 must be given up.
  progressive[3] = '\xC2';
  progressive[scan + 8] = 0;  // a scan has one coefficient
  for (auto const& [scans, rows] : {std::pair(100, 8), {600, 0}}) {
    std::string data = progressive.substr(0, scan);
    for (int i = 0; i < scans; ++i) data += progressive.substr(scan, end - scan);
    open({.rows = 8,
          .columns = 8,
          .compression = "C300.1",
          .data = data + progressive.substr(end)});
    EXPECT_EQ(goodRows(), rows);
  }
}

// --- Vector quantization

TEST_F(NITFPixels, VectorQuantizedBlocks) {
  // One code stands for 4 x 4 pixels, so a block of 256 x 256 has 64 x 64 codes of 12 bits, or
  // 6144 bytes.
  auto const codeOf = [](int x, int y) { return sampleOf(12, 0, x / 4, y / 4); };
  auto const entryOf = [](std::uint64_t code, int x, int y) {
    return sampleOf(8, code, x % 4, y % 4);
  };
  // 6 bytes and four records of 14 come first, so the first table starts at 62. Each table holds
  // one row of every code's pixels: 4096 codes * 4 pixels = 16384 bytes.
  std::string tables = bigEndian(0, 6);
  for (int row = 0; row < 4; ++row)
    tables += text("", 10) + bigEndian(62 + 16384 * row, 4);
  for (int i = 0; i < 4 * 16384; ++i) tables += entryOf(i / 4 % 4096, i, i / 16384);
  Strings blocks;
  for (int left : {0, 256}) {
    std::vector<std::uint64_t> codes;
    for (int i = 0; i < 4096; ++i) codes.push_back(codeOf(left + i % 64 * 4, i / 64 * 4));
    blocks.push_back(packed(codes, 12));
  }

  // The table of locations, the lookup tables and a mask follow the segments.
  auto const rpfFile = [&](Image const& image, std::string const& mask = {}) {
    // Built with blanks first, just to learn the size. The extension that replaces them is as
    // long, so `end` stays right once it has been put in.
    File file{{image}, V20, {}, extension("RPFHDR", text("", 48))};
    std::size_t const end = file.bytes().size();
    file.userData = extension("RPFHDR", text("", 44) + bigEndian(end, 4));
    auto const location = [](int id, std::size_t offset) {
      return bigEndian(id, 2) + text("", 4) + bigEndian(offset, 4);
    };
    // 14 bytes and three records of 10 come before the tables.
    std::size_t const behind = end + 14 + 3 * 10;
    // The last record points to the codes, which are the last 2 * 6144 bytes before `end` whether
    // a mask stands in front of them or not.
    return file.bytes() + bigEndian(3, 8) + text("", 6) + location(132, behind) +
           location(138, mask.empty() ? 0 : behind + tables.size()) +
           location(140, end - 2 * 6144) + tables + mask;
  };
  Image image{.rows = 20, .columns = 300, .blockWidth = 256, .blockHeight = 256};
  for (std::string const& data :
       {joined(blocks), masked(blocks, false), masked(blocks, true)}) {
    bool const isMasked = data.size() > 2 * 6144;
    image.compression = isMasked ? "M40.75" : "C40.75";
    image.data = data;
    // Raises the offset at the start of the mask from 10 to 12, or from 18 to 20 with records. The
    // codes must still be found where they are.
    if (isMasked) image.data[3] += 2;  // as some writers have it
    ASSERT_EQ(openBytes(rpfFile(image)), 1);
    expectFrame(0, [&](int x, int y) { return entryOf(codeOf(x, y), x, y); });
  }

  image.compression = "C40.75";
  // The mask lies behind the tables this time and has the fields of masked() from the fifth byte
  // on, with a pad value of 7. The left block is left out, and the right one starts at 6144,
  // behind the blanks.
  image.data = text("", 6144) + blocks[1];
  ASSERT_EQ(openBytes(rpfFile(image, bigEndian(4, 2) + bigEndian(8, 4) + bigEndian(7, 1) +
                                         bigEndian(~0u, 4) + bigEndian(6144, 4))),
            1);
  expectFrame(0, [&](int x, int y) { return x < 256 ? 7 : entryOf(codeOf(x, y), x, y); });

  // Without its last byte the mask is incomplete, and then even the first row fails. A block width
  // of 128 gives no frame at all.
  std::string const whole = rpfFile(image);
  openBytes(whole.substr(0, whole.size() - 1));
  EXPECT_EQ(goodRows(), 0);
  image.blockWidth = 128;
  EXPECT_EQ(openBytes(rpfFile(image)), 0);
}

// --- JPEG 2000

Image waveletImage(Bytes const& data, Image image) {
  image.compression = "C8N001";
  image.data.assign(data.begin(), data.end());
  return image;
}

/// 21 x 11 pixels of `gradient`, lossless; see the README beside it.
Image waveletImage(char const* name, Image image) {
  return waveletImage(testsupport::readFile(TEST_DATA_FOLDER "/NITF/"s + name), image);
}

// The highest value, at (20, 10) in band 2, is 100 + 40 + 20 + 30 = 190, so it fits a byte.
int gradient(int x, int y, int band) { return 100 + 20 * band + x + 3 * y; }

TEST_F(NITFPixels, Jpeg2000ShowsWhatTheSamplesShowUncompressed) {
  using jp2test::box, jp2test::bytesOf, jp2test::pattern, jp2test::wrapped;
  struct Case {
    char const* name;
    Image image;
    std::function<int(int x, int y, int band)> stored = pattern;
  };
  auto const large = [](Bytes const& data, Image image) {
    image.rows = 30;
    image.columns = 40;
    return waveletImage(data, image);
  };
  Bytes const sycc = box("colr", {1, 0, 0, 0, 0, 0, 18});
  Bytes const lastFirst =
      box("cdef", {0, 3, 0, 0, 0, 0, 0, 3, 0, 1, 0, 0, 0, 2, 0, 2, 0, 0, 0, 1});
  Bytes const reversed = wrapped("rgb.j2k", lastFirst);
  Bytes const reversedYcc = wrapped("rgb.j2k", testsupport::joined({sycc, lastFirst}));
  auto const nibble = [](int x, int y, int) { return pattern(x, y, 0) / 16; };
  // One table with 00016 entries, for samples of four bits.
  Image const lut{.representation = "RGB/LUT", .tables = "100016" + text("", 16)};
  Case const cases[] = {
      {"TransformedYcc", large(bytesOf("rgb.j2k"), {.representation = "YCbCr601",
                                                    .bands = {"Y", "Cb", "Cr"}})},
      {"YccBackwards",
       large(reversedYcc, {.representation = "YCbCr601", .bands = {"Cr", "Cb", "Y"}})},
      {"RgbBackwards",
       large(reversed, {.representation = "RGB", .bands = {"B", "G", "R"}})},
      {"Multi", large(reversedYcc, {.representation = "MULTI", .bands = {"", "", ""}})},
      {"Signed", large(bytesOf("signed.j2k"), {.valueType = "SI"}),
       [](int x, int y, int) { return pattern(x, y, 0) - 128; }},
      {"SignedAgainstTheSubheader", large(bytesOf("signed.j2k"), {})},
      {"FourBits", large(bytesOf("4-bits.j2k"), {}), nibble},
      {"Indices", large(bytesOf("4-bits.j2k"), lut), nibble},
      {"PaletteInBothHeaders",
       waveletImage("palette.jp2",
                    {.representation = "RGB/LUT", .tables = "100256" + text("", 256)}),
       gradient},
      {"Halved", waveletImage("halved.j2k", rgb), gradient},
  };
  for (Case const& given : cases) {
    SCOPED_TRACE(given.name);
    // The same subheader with uncompressed samples tells what to expect, so the test needs no
    // colour conversion of its own.
    Image plain = given.image;
    plain.compression = "NC";
    // A single block covers the image, so samples can be appended row by row and band after band.
    plain.blockWidth = plain.columns;
    plain.blockHeight = plain.rows;
    plain.data.clear();
    for (int band = 0; band < plain.numBands(); ++band)
      for (int y = 0; y < plain.rows; ++y)
        for (int x = 0; x < plain.columns; ++x)
          plain.data += static_cast<char>(given.stored(x, y, band));
    std::vector<Bytes> frames(open(plain));
    // Copied now, because the next open() replaces the file.
    for (std::size_t i = 0; i < frames.size(); ++i) frames[i] = pixelsOf(i);
    ASSERT_EQ(open(given.image), std::ssize(frames));
    for (std::size_t i = 0; i < frames.size(); ++i)
      expectFrame(i, [&](int x, int y) {
        // The size tells the bits of a pixel: 4800 bytes for 40 x 30 pixels make 8 * 4800 / 1200 =
        // 32. This works as long as rows have no bits left over.
        int const numPixels = plain.rows * plain.columns;
        return pixelAt(frames[i].data(), y * plain.columns + x,
                       8 * frames[i].size() / numPixels);
      });
  }
}

TEST_F(NITFPixels, Jpeg2000InRgbCanBeStoredAsYcc) {
  Bytes const sycc = jp2test::box("colr", {1, 0, 0, 0, 0, 0, 18});
  open(waveletImage(jp2test::wrapped("rgb.j2k", sycc), rgb));
  Bytes const pixels = pixelsOf(0);
  // Taken as Y, Cb and Cr, red is 1.402 * -88 and blue 1.772 * -108, both cut to 0, and green is
  // 0.344 * 108 + 0.714 * 88 = 100.
  int const converted[] = {0, 100, 0, 255};  // from 0, 20, 40
  for (int i = 0; i < 4; ++i) EXPECT_NEAR(pixels[i], converted[i], 1);
}

TEST_F(NITFPixels, Jpeg2000MustCoverTheImage) {
  // The picture has 21 x 11 pixels, so one row, column or band more than it holds must leave the
  // file without a frame.
  EXPECT_EQ(open(waveletImage("plain.j2k", {.rows = 12})), 0);
  EXPECT_EQ(open(waveletImage("plain.j2k", {.columns = 22})), 0);
  EXPECT_EQ(open(waveletImage("plain.j2k", {.bands = Strings(4)})), 0);
  EXPECT_EQ(open({.compression = "C8N001", .data = text("", 300)}), 0);
  Bytes unequal = testsupport::readFile(TEST_DATA_FOLDER "/NITF/halved.j2k");
  EXPECT_NE(open(waveletImage(unequal, rgb)), 0);
  unequal[43] = unequal[44] = 3;  // the steps of the first component
  EXPECT_EQ(open(waveletImage(unequal, rgb)), 0);
}

// --- Damage of any kind

TEST_F(NITFPixels, DamagedFilesEndInAnErrorOrAPicture) {
  Image plain = rgb;
  plain.compression = "NM";
  plain.data = masked(plainBlocks(plain), true, 8, 1);
  Image const jpeg{.compression = "C300.1", .data = joined(Strings(6, flatJpeg({9})))};
  std::mt19937 random(1);
  for (Image const& image :
       {plain, jpeg, withPixels({.bits = 12, .tables = "100002ab"})}) {
    std::string const whole = File{.images = {image}, .texts = {"Words"}}.bytes();
    // With one image and one text the header takes 413 bytes. The damage thus starts at its
    // lengths and goes on through the subheader into the data.
    for (std::size_t at = 340; at < std::min<std::size_t>(whole.size(), 1100);
         at += 1 + random() % 8) {
      std::string changed = whole;
      // A digit keeps a number readable but wrong, while the minus and FF make it unreadable.
      changed[at] = "019-\xFF"[random() % 5];
      // Nothing is compared: no frame at all is a good end, and so are rows up to the first that
      // throws. Only a crash, a hang or an exception that gets out of here fails.
      for (std::string const& bytes : {changed, whole.substr(0, at)}) {
        if (openBytes(bytes) == 0) continue;
        goodRows();
        // The caller owns the iterator. The frame is a temporary that lives until the iterator is
        // deleted.
        delete frame()->newPropertySetIterator();
      }
    }
  }
}

}  // namespace
