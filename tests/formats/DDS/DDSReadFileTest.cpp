/*
 * Assembles DDS files from a short description and raw bytes, and checks what the codec delivers
 * for them: decoded or untouched pixels, mip levels, cube faces, volume slices, regions, scaled
 * sizes and properties. Expected values are worked out by hand, taken from a full decode of the
 * same level, or held as checksums for random blocks. Each level is a frame of its own, with faces
 * or slices stacked from top to bottom. Damaged, truncated and unsupported files must be refused
 * or fail in a defined way.
 */
#include <gtest/gtest.h>
#include <zlib.h>

#include <numeric>
#include <random>

#include "core/codec/SubSamplingRowIteratorInterface.h"
#include "core/file/FileReadDescriptor.h"
#include "formats/DDS/DDSFormatCodec.h"
#include "formats/DDS/DDSProperties.h"
#include "tests/formats/DDS/Textures.h"
#include "tests/support/CodecFileTest.h"
#include "tests/support/Rows.h"

namespace {

using namespace textures;
using namespace testsupport;
using Orvi::FormatCodecException;
using Model = Orvi::DataModelAttributes;

class DdsReading : public CodecFileTest<DDSFormatCodec> {};

// Starts at 1, so that small files have no zero byte of their own and a zero in the result means
// an absent face.
Bytes counting(std::size_t count) {
  Bytes bytes(count);
  std::iota(bytes.begin(), bytes.end(), 1);
  return bytes;
}

struct PixelCase {
  char const* name;
  Pixels pixels;
  Bytes stored, delivered;
};

class DdsPixels : public DdsReading, public testing::WithParamInterface<PixelCase> {};

TEST_P(DdsPixels, AreDelivered) {
  auto const& [name, pixels, stored, delivered] = GetParam();
  // Each case is delivered as four bytes per pixel, so the expected bytes determine the width.
  auto const width = static_cast<std::uint32_t>(delivered.size() / 4);
  EXPECT_EQ(open(fileOf({pixels, width}, stored)).pixels(), delivered);
}

// Narrow channels are widened by repeating their bits: 0x8430 has red 10000, which becomes
// 10000100 = 132, and green 100001, which becomes 10000110 = 134. In the case with six alphas, the
// ends 10 and 23 are in ascending order, so codes 6 and 7 mean 0 and 255; code 2 gives (4 * 10 +
// 23) / 5 = 12. The same order of end colours gives BC1 a transparent fourth entry, while BC2
// still interpolates two colours and gets 85 and 170.
INSTANTIATE_TEST_SUITE_P(
    Dds, DdsPixels,
    testing::Values(
        PixelCase{"BitsAreRepeated",
                  {rgb, 0, 16, {0xF800, 0x7E0, 0x1F}},
                  {0x00, 0xF8, 0x30, 0x84},
                  {255, 0, 0, 255, 132, 134, 132, 255}},
        PixelCase{
            "ThreeAndTwoBits", {rgb, 0, 8, {0xE0, 0x1C, 3}}, {0xA9}, {182, 73, 85, 255}},
        PixelCase{"GreyWithAlpha",
                  {luminance, 0, 8, {0x0F, 0, 0, 0xF0}},
                  {0x5A},
                  {0xAA, 0xAA, 0xAA, 0x55}},
        PixelCase{"BlueFirst",
                  {rgb, 0, 24, {0xFF0000, 0xFF00, 0xFF}},
                  {1, 2, 3},
                  {3, 2, 1, 255}},
        PixelCase{"Bc1HasATransparentColour",
                  coded("DXT1"),
                  {0, 0, 0xFF, 0xFF, 0x0E, 0, 0, 0},
                  {127, 127, 127, 255, 0, 0, 0, 0}},
        PixelCase{
            "TypelessBc1Too", dxgi(70), {0, 0, 0xFF, 0xFF, 3, 0, 0, 0}, {0, 0, 0, 0}},
        PixelCase{"Bc2HasNone",
                  coded("DXT2"),
                  {0xF3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0xFF, 0xFF, 0x0E, 0, 0, 0},
                  {85, 85, 85, 51, 170, 170, 170, 255}},
        PixelCase{"SixAlphasLeaveRoomForBothEnds",
                  dxgi(78),
                  {10, 23, 0xBE, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0},
                  {0, 0, 0, 0, 0, 0, 0, 255, 0, 0, 0, 12}},
        PixelCase{"SignedZeroIsMidGrey",
                  coded("BC4S"),
                  {0x80, 0, 0xC8, 1, 0, 0, 0, 0},
                  {0, 0, 0, 255, 128, 128, 128, 255, 255, 255, 255, 255}},
        PixelCase{"SignedRedAndGreen",
                  coded("BC5S"),
                  {127, 0x81, 2, 0, 0, 0, 0, 0, 0xC0, 0, 0, 0, 0, 0, 0, 0},
                  {219, 63, 0, 255}},
        // Red runs from 0 to 0 - 1; green is 448 of 1024.
        PixelCase{"SignedLightKeepsItsSignAfterDifferences",
                  dxgi(96),
                  {0x07, 0, 0xE0, 0, 0xF8, 0x0F, 0, 0, 0xF0, 0, 0, 0, 0, 0, 0, 0},
                  {0, 100, 0, 255, 0, 100, 0, 255}},
        PixelCase{"ReservedBc7Mode", dxgi(98), Bytes(16), {0, 0, 0, 0}}),
    byName);

TEST_F(DdsReading, RandomBlocksOfAllModesGiveKnownPictures) {
  // The pictures were compared with those of another decoder.
  struct Known {
    std::uint32_t format, checksum;
  };
  for (auto const [format, checksum] : {Known{71, 0x493A22C3},
                                        {74, 0xAC3A4BAD},
                                        {77, 0xAAF45AE4},
                                        {80, 0xF5398605},
                                        {83, 0x1BB69A1C},
                                        {95, 0x16CB3D14},
                                        {98, 0x0091C726}}) {
    // The standard fixes the sequence of this generator, so the same seed gives the same blocks,
    // and the checksums hold, on every platform.
    std::mt19937 random(1);
    // A picture of 512 x 512 has 128 x 128 blocks; formats with blocks of 8 bytes use the first
    // half of the data.
    Bytes blocks(16 * 128 * 128);
    for (std::uint8_t& byte : blocks) byte = static_cast<std::uint8_t>(random());
    // The lowest set bit of a BC7 block selects its mode. Setting bit 0 and shifting by the block
    // number modulo 8 gives each mode an equal share: block 3 has its lowest bit at 3 and so mode
    // 3. Plain random bytes would pick mode 0 for about half of the blocks.
    for (std::size_t i = 0; format == 98 && i < blocks.size(); i += 16)
      blocks[i] = static_cast<std::uint8_t>((blocks[i] | 1) << i / 16 % 8);
    Bytes const pixels = open(fileOf({dxgi(format), 512, 512}, blocks)).pixels();
    EXPECT_EQ(crc32(0, pixels.data(), pixels.size()), checksum) << format;
  }
}

TEST_F(DdsReading, DeepPixelsStayAsStored) {
  struct Deep {
    Pixels pixels;
    Model::PixelType type;
    int bytes;
  };
  // A lone 16-bit mask is delivered as integer grey when marked as luminance, but as
  // half-precision grey when marked as RGB.
  for (auto const& [pixels, type, bytes] :
       {Deep{{luminance, 0, 16, {0xFFFF}}, Model::PixelGray16i, 2},
        {{rgb, 0, 16, {0xFFFF}}, Model::PixelGray16f, 2},
        {{rgb, 0, 32, {0x3FF00000, 0xFFC00, 0x3FF, 0xC0000000}}, Model::PixelBgr10, 4},
        {{rgb, 0, 32, {0x3FF, 0xFFC00, 0x3FF00000, 0xC0000000}}, Model::PixelRgb10, 4},
        {{.code = 36, .bits = 8}, Model::PixelRgb16i, 8},
        {{.code = 114}, Model::PixelGray32f, 4},
        {{.code = 115}, Model::PixelData64, 8},
        {dxgi(10), Model::PixelRgb16f, 8},
        {dxgi(2), Model::PixelRgb32f, 16}}) {
    EXPECT_EQ(open(fileOf({pixels, 3, 2}, counting(6 * bytes))).pixels(),
              counting(6 * bytes));
    EXPECT_EQ(Orvi::FileReadDescriptor(file_, &codec_).dataModel()->pixelType(), type);
  }
}

TEST_F(DdsReading, ProbeTellsVariantsFromOtherFiles) {
  // The probe gives 0 for a readable file, 1 for a DDS file whose pixels are not supported, and 2
  // for anything not recognised, including a header without data.
  EXPECT_EQ(probe(fileOf({grey}, {1})), 0);
  EXPECT_EQ(probe(fileOf({grey}, {})), 2);
  EXPECT_EQ(probe(fileOf({{0x80000}}, {1})), 2);
  for (Pixels const& unknown : {dxgi(61), dxgi(100), Pixels{.code = 112}}) {
    EXPECT_EQ(probe(fileOf({unknown}, Bytes(16))), 1);
    EXPECT_FALSE(open().frame);
  }
  EXPECT_FALSE(open(fileOf({grey, 0, 1}, {1})).frame);
  // The product is 2^60 bytes, which would wrap to zero in 32-bit arithmetic and then seem to fit.
  EXPECT_FALSE(open(fileOf({grey, 1 << 30, 1 << 30}, {1})).frame);
}

TEST_F(DdsReading, FacesHaveTheirLevelsTogetherAndAbsentOnesAreZeros) {
  // The flags mark a cube map with its negative X and positive Z faces, the second and fifth of
  // six. Each stored face takes 2 + 1 bytes, so level 0 finds 1, 2 and 4, 5, and level 1 finds 3
  // and 6.
  Bytes const file = fileOf({grey, 2, 1, 2, 0x200 | 0x800 | 0x4000}, counting(6));
  EXPECT_EQ(open(file).pixels(), (Bytes{0, 0, 1, 2, 0, 0, 0, 0, 4, 5, 0, 0}));
  EXPECT_EQ(open(1).pixels(), (Bytes{0, 3, 0, 0, 6, 0}));
  EXPECT_FALSE(open(2).frame);
}

TEST_F(DdsReading, VolumesLieLevelByLevelAndAreReadWithAllSlices) {
  // The levels take 8, 2, 1 and 1 bytes, because no dimension shrinks below 1. Level 1 therefore
  // starts at the ninth byte and level 3 is the twelfth.
  Bytes const file = fileOf({grey, 2, 1, 4, volume, 4}, counting(12));
  EXPECT_EQ(open(file, 1).pixels(), (Bytes{9, 10}));
  EXPECT_EQ(open(3).pixels(), Bytes{12});
  Orvi::FileReadDescriptor source(file_, &codec_);
  int rows = 0, columns = 0, depth = 0;
  source.getDataSize(rows, columns, depth);
  EXPECT_EQ((std::array{rows, columns, depth}), (std::array{1, 2, 4}));
  std::unique_ptr<Orvi::RowProviderInterface> const all(
      source.scaledRead(1.0, Orvi::Resample::NearestNeighbor));
  EXPECT_EQ(all->size(), Orvi::Size(2, 4));
}

TEST_F(DdsReading, APitchCountsWhenTheFileBearsItOut) {
  // With a pitch of 4, the levels take 8 and 2 bytes. A file of 10 bytes bears that out, but with
  // 9 the pitch is ignored and the rows are read as packed, as they are when the pitch is less
  // than the 3 bytes of a row.
  auto const level = [&](std::uint32_t pitch, int bytes, int index) {
    return open(fileOf({grey, 3, 2, 2, 0, 0, pitch}, counting(bytes)), index).pixels();
  };
  EXPECT_EQ(level(4, 10, 0), (Bytes{1, 2, 3, 5, 6, 7}));
  EXPECT_EQ(level(4, 10, 1), Bytes{9});
  EXPECT_EQ(level(4, 9, 0), counting(6));
  EXPECT_EQ(level(1, 7, 0), counting(6));
  EXPECT_EQ(level(3, 7, 1), Bytes{7});
}

TEST_F(DdsReading, RegionsAreThoseOfTheWholeLevel) {
  std::mt19937 random(2);
  for (Pixels const& pixels : {coded("DXT1"), dxgi(98), dxgi(28),
                               Pixels{rgb, 0, 24, {0xFF0000, 0xFF00, 0xFF}}}) {
    // 27 x 19 pixels are no multiple of a 4 x 4 block, so levels end within blocks; level 1 has 13
    // x 9 pixels on each of the six faces.
    auto const level =
        open(fileOf({pixels, 27, 19, 3, wholeCube}, randomBytes(20000, 3)), 1);
    int const rows = 6 * 9, columns = 13;
    DDS::DDSFilter filter;
    ASSERT_TRUE(filter.Initialize(file_));
    std::unique_ptr<unsigned char[]> const whole(filter.ImageData(1));
    auto const region = level.rowIterator<Orvi::SubRegionRowIteratorInterface>();
    for (int i = 0; i < 100; ++i) {
      // The list form of minmax returns values; the form with two arguments would leave references
      // to temporaries that are gone.
      auto const [top, bottom] = std::minmax({random() % rows, random() % rows});
      auto const [left, right] = std::minmax({random() % columns, random() % columns});
      Bytes wanted;
      for (auto row = top; row <= bottom; ++row)
        wanted.insert(wanted.end(), whole.get() + 4 * (row * columns + left),
                      whole.get() + 4 * (row * columns + right + 1));
      region->setStart(top, left);
      // The end is inclusive in both directions, hence the comparison with <= and the + 1 in the
      // expected bytes.
      region->setEnd(bottom, right);
      ASSERT_EQ(level.pixels(*region), wanted);
    }
  }
}

TEST_F(DdsReading, AScaledSizeIsThatOfALevel) {
  auto const top = open(fileOf({grey, 4, 2, 3}, counting(11)));
  auto const rows = top.rowIterator<Orvi::SubSamplingRowIteratorInterface>();
  // Level 1 is exactly 2 x 1, so its stored bytes 9 and 10 are delivered without resampling. A
  // size that no level has is accepted here and fails with error 8 when reading begins.
  rows->setScaledSize({2, 1});
  EXPECT_EQ(top.pixels(*rows), (Bytes{9, 10}));
  rows->setScaledSize({1, 2});
  EXPECT_EQ(typeThrownBy<FormatCodecException>([&] { rows->beginReadingRows(); }), 8);
  rows->resetScaleFactor();
  EXPECT_EQ(top.pixels(*rows), counting(8));
}

TEST_F(DdsReading, ALevelThatIsCutOffFailsAtTheBeginning) {
  OpenFrame const top = open(fileOf({grey, 4, 2, 1000}, counting(9)));
  EXPECT_EQ(top.pixels(), counting(8));
  // The header claims 1000 levels, but the number of frames stops at 32.
  EXPECT_EQ(top.file->numFrames(), 32);
  EXPECT_EQ(typeThrownBy<FormatCodecException>(
                [&] { open(1).rowIterator()->beginReadingRows(); }),
            8);
}

TEST_F(DdsReading, PropertiesComeInOrderAndOutliveTheFile) {
  // The opened file and frame are temporaries that end with this statement, so the iterator must
  // own or share all that the loop uses.
  std::unique_ptr<Orvi::FormatCodecPropertySetIterator> const list(
      open(fileOf({coded("DXT1"), 4, 4, 0, wholeCube}, counting(48)))
          .frame->newPropertySetIterator());
  std::vector<int> ids;
  for (list->start(); !list->endOfList(); list->step()) {
    auto const* const own = dynamic_cast<DDSCustomProperties*>(list->openProperty());
    // Custom properties are listed by their own id and the others by their general identifier,
    // which makes the order comparable as one list of numbers.
    ids.push_back(own ? own->GetCustomId() : list->openProperty()->getIdentifier());
    if (auto const* const blocks = dynamic_cast<DDSEncodedDataProperty const*>(own)) {
      std::unique_ptr<unsigned char[]> const data(blocks->GetEncodedData(0));
      // The size is that of one face, 8 bytes for a 4 x 4 DXT1 image, and the data holds all six.
      EXPECT_EQ(Bytes(data.get(), data.get() + 6 * blocks->GetImageSize(0)),
                counting(48));
    }
  }
  EXPECT_EQ(ids, (std::vector{0, 3, 1, 17}));
}

TEST_F(DdsReading, SurvivesDamage) {
  // Two slices of 2 x 1 blocks take 64 bytes and the two smaller levels 16 each, which adds up to
  // 96.
  expectToSurviveDamage(fileOf({dxgi(98), 5, 3, 3, volume, 2}, randomBytes(96, 1)));
  // With pitch 4 each face takes 8 + 2 bytes, 60 in all. A shortened file no longer bears the
  // pitch out and is read as packed, so its pixels may differ from those of the whole file.
  bool const isLaidOutByLength = true;  // its pitch
  expectToSurviveDamage(
      fileOf({{rgb, 0, 8, {0xE0, 0x1C, 3}}, 3, 2, 2, wholeCube, 0, 4}, counting(60)),
      isLaidOutByLength);
}

}  // namespace
