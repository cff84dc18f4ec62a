/*
 * Checks the reader of Radiance pictures: which headers it accepts, how four bytes become floats,
 * and which scanline codings it decodes or refuses. pictureOf() puts a valid header before raw
 * scanline bytes, and the expected floats are worked out here from mantissa and exponent. Most
 * damaged pictures open normally and fail only when pixels are read.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <string>

#include "formats/common/CodecSupport.h"
#include "formats/HDR/HDRFormatCodec.h"
#include "formats/HDR/HDRLoader.h"
#include "tests/support/CodecFileTest.h"

namespace {

using namespace testsupport;
using Floats = std::vector<float>;

Bytes fileOf(std::string const& header, Bytes const& scanlines = {}) {
  Bytes file(header.begin(), header.end());
  file.insert(file.end(), scanlines.begin(), scanlines.end());
  return file;
}

Bytes pictureOf(int width, int height, Bytes const& scanlines) {
  return fileOf("#?RADIANCE\nFORMAT=32-bit_rle_rgbe\n\n-Y " + std::to_string(height) +
                    " +X " + std::to_string(width) + "\n",
                scanlines);
}

class HdrReading : public CodecFileTest<HDRFormatCodec> {};

TEST_F(HdrReading, ProbeJudgesTheHeader) {
  struct Header {
    std::string text;
    int answer;
  };
  // The line after the first is not taken for the blank one that ends the header, so two line
  // feeds after the opening marks are too few and three will do. Lines may have 511 characters but
  // not 512. The width 4294967299 is 2 to the 32nd plus 3 and must not wrap to 3.
  for (auto const& [text, answer] :
       {Header{"#?RGBE\nEXPOSURE=2\n\n-Y   2  +X\t3\n", 0},
        {"#?RADIANCE and a first line that goes on\n\n-Y 2 +X 3\n", 0},
        {"#?\n\n\n-Y 2 +X 3\n", 0},
        {"#?\n\n-Y 2 +X 3\n", 1},
        {"#?\n" + std::string(511, 'a') + "\n\n-Y 2 +X 3\n", 0},
        {"#?\n" + std::string(512, 'a') + "\n\n-Y 2 +X 3\n", 1},
        {"#?\nFORMAT=32-bit_rle_xyze\n\n-Y 2 +X 3\n", 1},
        {"#?\na\n\n+Y 2 +X 3\n", 1},
        {"#?\na\n\n+X 3 -Y 2\n", 1},
        {"#?\na\n\n-Y 2 +X -3\n", 1},
        {"#?\na\n\n-Y 2 +X 4294967299\n", 1},
        {"#?\na\n\n-Y 2 +X 3", 1},
        {"# ?\na\n\n-Y 2 +X 3\n", 2}}) {
    EXPECT_EQ(probe(fileOf(text)), answer) << text;
    EXPECT_EQ(open().frame != nullptr, answer == 0) << text;
  }
  EXPECT_FALSE(open(pictureOf(0, 2, {})).frame);
  EXPECT_FALSE(open(pictureOf(1, 1, {}), 1).frame);
}

TEST_F(HdrReading, EveryExponentGivesWhatDoublePrecisionWould) {
  Bytes pixels;
  Floats wanted;
  for (int exponent = 0; exponent < 256; ++exponent) {
    for (int const value : {255, 64, 0}) {
      pixels.push_back(value);
      // A byte stands for the middle of its step, hence the half; 136 is the exponent bias of 128
      // plus 8 bits of mantissa. Exponent 0 means black.
      wanted.push_back(exponent > 0 ? std::ldexp(value + 0.5, exponent - 136) : 0);
    }
    pixels.push_back(exponent);
    wanted.push_back(1);
  }
  EXPECT_EQ(open(pictureOf(4, 64, pixels)).pixels<float>(), wanted);

  HDR::HDRLoader loader;
  ASSERT_TRUE(loader.Initialize(HDR::makeFS(path_.wstring().c_str())));
  // The loader gives three floats a pixel, and the caller owns them. This is green of pixel 129:
  // 64.5 / 128 = 0.50390625.
  EXPECT_EQ(std::unique_ptr<float[]>(loader.Load(true))[3 * 129 + 1], 0.50390625f);
}

struct ScanlineCase {
  char const* name;
  int width;
  Bytes coded;
  Bytes lastPixel;  // none: the picture is damaged
};

class HdrScanlines : public HdrReading,
                     public testing::WithParamInterface<ScanlineCase> {};

TEST_P(HdrScanlines, AreDecodedOrRefused) {
  auto const& [name, width, coded, last] = GetParam();
  auto const picture = open(pictureOf(width, 1, coded));
  Floats floats;
  // No exception gives -1.
  int const error =
      typeThrownBy<Orvi::FormatCodecException>([&] { floats = picture.pixels<float>(); });
  ASSERT_EQ(error, last.empty() ? 8 : -1);
  // Adding 1 to i, not subtracting from the size, keeps the loop from running when last is empty.
  for (std::size_t i = 0; i + 1 < last.size(); ++i)
    EXPECT_EQ(floats[4 * (width - 1) + i], std::ldexp(last[i] + 0.5f, last[3] - 136));
}

// The first four bytes announce width 8, then each component follows by itself. Counts above 128
// are runs, so 136, 5 is eight fives, and smaller ones are literals: 134, 0 and 2, 1, 6 make six
// zeros, a 1 and a 6.
Bytes const byComponent{2, 2, 0, 8, 136, 5, 134, 0, 2, 1, 6, 1, 0, 135, 7, 136, 130};

// A pixel 1, 1, 1, n repeats the one before it, and each further repeat in a row counts 256 times
// more: 1 + 2 + 1 * 256 = 259 pixels. A fifth in a row would need a shift by 32 bits and is
// refused. So is a repeat with no pixel before it.
INSTANTIATE_TEST_SUITE_P(
    Hdr, HdrScanlines,
    testing::Values(
        ScanlineCase{"RunsAndLiterals", 8, byComponent, {5, 6, 7, 130}},
        ScanlineCase{"NarrowOnesAreNeverByComponent", 1, byComponent, {2, 2, 0, 8}},
        ScanlineCase{
            "RepeatsNest", 259, {9, 8, 7, 130, 1, 1, 1, 2, 1, 1, 1, 1}, {9, 8, 7, 130}},
        ScanlineCase{"AFirstPixelOfTwoIsRepeated",
                     8,
                     {2, 2, 128, 130, 1, 1, 1, 7},
                     {2, 2, 128, 130}},
        ScanlineCase{
            "RunPastTheEnd", 8, {2, 2, 0, 8, 137, 1, 136, 1, 136, 1, 136, 1}, {}},
        ScanlineCase{"CutOff", 8, Bytes(byComponent.begin(), byComponent.end() - 1), {}},
        ScanlineCase{"NothingToRepeat", 2, {1, 1, 1, 2}, {}},
        ScanlineCase{
            "ShiftBeyondAWord",
            2,
            {9, 9, 9, 9, 1, 1, 1, 0, 1, 1, 1, 0, 1, 1, 1, 0, 1, 1, 1, 0, 1, 1, 1, 1},
            {}},
        ScanlineCase{"AGigabyteOfRepeats",
                     1 + (3 << 24),
                     {9, 9, 9, 9, 1, 1, 1, 0, 1, 1, 1, 0, 1, 1, 1, 0, 1, 1, 1, 3},
                     {}}),
    byName);

TEST_F(HdrReading, SurvivesDamage) {
  Bytes scanlines = byComponent;
  // The second line is one pixel and seven repeats, so damage strikes both codings.
  scanlines.insert(scanlines.end(), {9, 8, 7, 130, 1, 1, 1, 7});
  expectToSurviveDamage(pictureOf(8, 2, scanlines));
}

}  // namespace
