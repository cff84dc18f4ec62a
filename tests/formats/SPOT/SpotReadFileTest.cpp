/*
 * Tests the reading of raw raster images whose layout stands in a keyword header beside the data.
 * The fixture writes data bytes that equal their own position, so an expected pixel is the offset,
 * modulo 256, from which it should be read. The header decides the probe's answer, the frames, the
 * row layout and the placement; color tables, world files and projection files of the same base
 * name add to it. Tables of cases drive the larger tests, and a case writes its header and data
 * anew before opening them.
 */
#include <gmock/gmock.h>

#include <numbers>

#include "core/codec/FormatCodecException.h"
#include "core/file/FileReadDescriptor.h"
#include "core/property/FormatCodecExternalCorrelation.h"
#include "formats/common/CodecSupport.h"
#include "formats/common/geo/CorrelationCSInfo.h"
#include "formats/common/geo/PlaceToWrite.h"
#include "formats/common/geo/SideFiles.h"
#include "formats/SPOT/DidorezFormatCodec.h"
#include "formats/SPOT/SpotHeader.h"
#include "formats/SPOT/SpotProperties.h"
#include "formats/SPOT/SpotRowIterator.h"
#include "tests/support/OpenFrame.h"
#include "tests/support/Rows.h"
#include "tests/support/TableFinder.h"
#include "tests/support/Thrown.h"

namespace {

using namespace testsupport;
using Info = CorrelationCSInfo;
using Model = Orvi::DataModelAttributes;

auto const byName = [](auto const& info) { return info.param.name; };

class Spot : public testing::Test {
 protected:
  /// Each byte of the data is its own position.
  void write(std::string const& header, int dataBytes, char const* name = "scene.bil") {
    Bytes data(dataBytes);
    for (int i = 0; i < dataBytes; ++i) data[i] = static_cast<std::uint8_t>(i);
    writeFile(folder_ / "scene.hdr", header);
    writeFile(folder_ / name, data);
  }
  int probe(char const* name = "scene.bil") {
    return codec_.isDecodableFile(specifier(folder_ / name), nullptr);
  }
  OpenFrame open(int index = 0, char const* name = "scene.bil") {
    return {codec_, folder_ / name, index};
  }
  // Looks a property up by the text of its number. The result is null if the frame has none of
  // that name, which tests use to check absence.
  template <typename Property>
  std::unique_ptr<Property> named(OpenFrame const& image, unsigned int text) {
    return std::unique_ptr<Property>(
        dynamic_cast<Property*>(image.frame->getProperty(CodecSupport::codecText(text))));
  }

  TemporaryFolder const folder_;
  DidorezFormatCodec const codec_{};
};

struct ProbeCase {
  char const* name;
  std::string header;
  int answer;
  int dataBytes = 6;  // when decodable, the fewest that will do
};

class SpotProbe : public Spot, public testing::WithParamInterface<ProbeCase> {};

// For a case that answers 0, dataBytes is the exact minimum: one byte less turns the answer into
// 2, so the computed size is checked from both sides. Data file and header must give the same
// answer, and the closure set holds both files, or none if the image is refused.
TEST_P(SpotProbe, Answers) {
  ProbeCase const& given = GetParam();
  write(given.header, given.dataBytes);
  EXPECT_EQ(probe(), given.answer);
  EXPECT_EQ(probe("scene.hdr"), given.answer);
  EXPECT_EQ(open().file->numFilesInClosureSet(), given.answer == 0 ? 2 : 0);
  write(given.header, given.dataBytes - 1);
  EXPECT_EQ(probe(), given.answer == 0 ? 2 : given.answer);
}

std::string const small = "NCOLS 3\nNROWS 2\n";
std::string const color = small + "NBANDS 3\n";

// One character after the keyword is skipped whatever it is, so NCOLS13 means 3. Accepted cases
// need exactly 3 * 2 = 6 bytes, so obeying the later NCOLS 9 or misreading NBITS would show as
// another size. A keyword must begin its line, except in a last line without line end, where it is
// found anywhere but just in capitals.
INSTANTIATE_TEST_SUITE_P(
    Keywords, SpotProbe,
    testing::Values(ProbeCase{"AnyCaseAndLineEnd", "ncols 3\r\nNRows\t2\r\n", 0},
                    ProbeCase{"FirstLineWins", small + "NCOLS 9\n", 0},
                    ProbeCase{"AnySeparator", "NCOLS:3\nNROWSX 2\n", 0},
                    ProbeCase{"SeparatorTakesADigit", "NCOLS13\nNROWS 2\n", 0},
                    ProbeCase{"ValueOnTheNextLine", "NCOLS\n\n3\nNROWS 2\n", 0},
                    ProbeCase{"Indented", "NROWS 2\n NCOLS 3\n", 2},
                    ProbeCase{"InsideAnOpenLastLine", "NROWS 2\n NCOLS 3", 0},
                    ProbeCase{"ThereOnlyInItsOwnCase", "NROWS 2\n ncols 3", 2},
                    ProbeCase{"UnreadableKeepsTheDefault", small + "NBITS many\nNBANDS",
                              0},
                    ProbeCase{"LongHeader", small + std::string(20480, ' '), 2}),
    byName);

// The answer 1 sets these apart from the 2 of a header without a usable size. BYTEORDER motorola
// gets it though no size is given at all.
INSTANTIATE_TEST_SUITE_P(
    Variants, SpotProbe,
    testing::Values(ProbeCase{"Motorola", "BYTEORDER motorola\n", 1},
                    ProbeCase{"TwoBands", small + "NBANDS 2\n", 1},
                    ProbeCase{"GreenFirst", color + "BAND_RGB 213\n", 1},
                    ProbeCase{"FourBits", small + "NBITS 4\n", 1},
                    ProbeCase{"ThreeBandsOf64Bits", color + "NBITS 64\n", 1}),
    byName);

// RecordsByLine needs 2 rows * 3 bands * (4 skipped + 6 pixel bytes) = 60; by pixel the skip is
// ignored, leaving 36. Sequential bands need 3 * 6 bytes and two gaps of 5, 28 in all, with no gap
// after the last. By line, a row length of one band given for three, or of three given for one, is
// accepted and corrected; 8 for 9 is refused. 65536 * 65536 is 0 in 32 bits, and 3 * (2^31 - 1)^2
// exceeds a signed 64-bit integer, so both sizes would look small if they wrapped.
INSTANTIATE_TEST_SUITE_P(
    Sizes, SpotProbe,
    testing::Values(
        ProbeCase{"RecordsByLine", color + "NBITS 16\nRECORDSKIPBYTES 4\n", 0, 60},
        ProbeCase{"NoRecordsByPixel", color + "NBITS 16\nRECORDSKIPBYTES 4\nLAYOUT bip\n",
                  0, 36},
        ProbeCase{"AllSequentialBands",
                  color + "LAYOUT bsq\nTOTALROWBYTES 3\nBANDGAPBYTES 5\n", 0, 28},
        ProbeCase{"NoColumns", "NCOLS 0\nNROWS 2\n", 2},
        ProbeCase{"NegativeSkip", small + "SKIPBYTES -1\n", 2},
        ProbeCase{"EndlessSkip", small + "SKIPBYTES 99999999999999999999999\n", 2},
        ProbeCase{"ShortLine", color + "TOTALROWBYTES 8\n", 2, 99},
        ProbeCase{"LineOfOneBandForAll", color + "TOTALROWBYTES 3\n", 0, 18},
        ProbeCase{"PaddedPixels",
                  color + "LAYOUT bip\nBANDROWBYTES 12\nTOTALROWBYTES 12\n", 0, 24},
        ProbeCase{"LineOfAllBandsForOne", small + "TOTALROWBYTES 9\n", 0, 6},
        ProbeCase{"ShortRowOfPixels", color + "LAYOUT bip\nTOTALROWBYTES 8\n", 2, 99},
        ProbeCase{"ShortBandRow", color + "LAYOUT bsq\nBANDROWBYTES 2\n", 2, 99},
        ProbeCase{"ShortRowOfTheOnlyBand", small + "LAYOUT bsq\nTOTALROWBYTES 2\n", 2},
        ProbeCase{"WrapsAt32Bits", "NCOLS 65536\nNROWS 65536\n", 2},
        ProbeCase{"WrapsAt64Bits",
                  "NCOLS 1\nNROWS 2147483647\nNBANDS 3\nLAYOUT bsq\n"
                  "BANDROWBYTES 2147483647\nTOTALROWBYTES 0\n",
                  2}),
    byName);

TEST_F(Spot, OtherFilesOfThatNameAreNotTheImage) {
  for (char const* const name : {"scene", "scene.txt", "scene.tif", "scene.HDR"}) {
    write(small, 6, name);
    // Comes second so that scene.hdr holds the header again: where the file system ignores case,
    // scene.HDR is the same file and has just been overwritten with data.
    write(small, 6);
    bool const isHeader = std::string_view(name) == "scene.HDR";
    EXPECT_EQ(probe(name), isHeader ? 0 : 2) << name;
    EXPECT_EQ(open(0, name).file->numFilesInClosureSet(), isHeader ? 2 : 0) << name;
  }
}

struct PixelCase {
  char const* name;
  char const* keywords;
  int frame;
  Bytes pixels;  // two rows of two
};

class SpotPixels : public Spot, public testing::WithParamInterface<PixelCase> {};

TEST_P(SpotPixels, AreWhereTheHeaderSays) {
  write(std::string("NCOLS 2\nNROWS 2\n") + GetParam().keywords, 99);
  OpenFrame const image = open(GetParam().frame);
  ASSERT_TRUE(image.frame);
  EXPECT_EQ(image.pixels(), GetParam().pixels);
  image.expectRegionsOfTheWhole();
}

// A band's part of a row is 1 skipped byte and 2 pixels, and rows are 20 bytes apart. From 10 on,
// the bands start at 11, 14 and 17, in the second row at 31, 34 and 37.
char const byLine[] = "NBANDS 3\nSKIPBYTES 10\nRECORDSKIPBYTES 1\nTOTALROWBYTES 20\n";
// A band takes 2 rows of 3 bytes and a gap of 4, so the bands start at 10, 20 and 30. The single
// digit 3 is enough to make the last band the red one.
char const sequential[] =
    "NBANDS 3\nLAYOUT BSQ\nSKIPBYTES 10\nBANDROWBYTES 3\nBANDGAPBYTES 4\nBAND_RGB 3\n";

// With three 8-bit bands, frame 0 is the color picture, with 255 as fourth byte, and frames 1 to 3
// are the bands. Deeper images have no picture frame, so there frame 2 is the third band, at bytes
// 4 and 5 of each 6. Big-endian samples come out with their bytes reversed: those at 2 and 3 read
// 3, 2.
INSTANTIATE_TEST_SUITE_P(
    Spot, SpotPixels,
    testing::Values(
        PixelCase{"Grey", "SKIPBYTES 10\nRECORDSKIPBYTES 3\n", 0, {13, 14, 18, 19}},
        PixelCase{"ByLine",
                  byLine,
                  0,
                  {11, 14, 17, 255, 12, 15, 18, 255, 31, 34, 37, 255, 32, 35, 38, 255}},
        PixelCase{"BandByLine", byLine, 3, {17, 18, 37, 38}},
        PixelCase{"ByPixel",
                  "NBANDS 3\nLAYOUT bip\nTOTALROWBYTES 10\n",
                  0,
                  {0, 1, 2, 255, 3, 4, 5, 255, 10, 11, 12, 255, 13, 14, 15, 255}},
        PixelCase{"ByPixelWithTheLengthOfOneBand",
                  "NBANDS 3\nLAYOUT bip\nBANDROWBYTES 2\nTOTALROWBYTES 2\n",
                  0,
                  {0, 1, 2, 255, 3, 4, 5, 255, 6, 7, 8, 255, 9, 10, 11, 255}},
        PixelCase{"ByPixelBlueFirst",
                  "NBANDS 3\nLAYOUT bip\nBAND_RGB 321\n",
                  0,
                  {2, 1, 0, 255, 5, 4, 3, 255, 8, 7, 6, 255, 11, 10, 9, 255}},
        PixelCase{"SequentialBlueFirst",
                  sequential,
                  0,
                  {30, 20, 10, 255, 31, 21, 11, 255, 33, 23, 13, 255, 34, 24, 14, 255}},
        PixelCase{"SequentialBand", sequential, 2, {20, 21, 23, 24}},
        PixelCase{"DeepBandByPixel",
                  "NBANDS 3\nLAYOUT bip\nNBITS 16\n",
                  2,
                  {4, 5, 10, 11, 16, 17, 22, 23}},
        PixelCase{"BigEndianByPixel",
                  "NBANDS 3\nLAYOUT bip\nNBITS 16\nBYTEORDER M\n",
                  1,
                  {3, 2, 9, 8, 15, 14, 21, 20}},
        PixelCase{"BigEndianWords",
                  "NBITS 32\nBYTEORDER msbfirst\n",
                  0,
                  {3, 2, 1, 0, 7, 6, 5, 4, 11, 10, 9, 8, 15, 14, 13, 12}}),
    byName);

TEST_F(Spot, FramesTellTheirSamples) {
  // A sampleFormat of -1 stands for a frame without that property, as in the 8-bit cases, where
  // even SIGNEDINT leaves the data unsigned. FLOAT gives float data at 32 bits, but at 16 bits
  // format 0 and unsigned data.
  struct {
    char const* keywords;
    int frames, model, bitsUsed, dataType, sampleFormat;
  } const cases[] = {
      {"PIXELTYPE SIGNEDINT\n", 1, Model::TypeRgbGray, 8, Model::DataUnsigned, -1},
      {"NBANDS 3\n", 4, Model::TypeRgb, 24, Model::DataUnsigned, -1},
      {"NBITS 16\nNBANDS 3\nPIXELTYPE FLOAT\n", 3, Model::TypeRgbGray16i, 16,
       Model::DataUnsigned, 0},
      {"NBITS 16\nPIXELTYPE signed\n", 1, Model::TypeRgbGray16i, 16, Model::DataSigned,
       1},
      {"NBITS 32\nPIXELTYPE S\n", 1, Model::TypeRgbGray32i, 32, Model::DataSigned, 1},
      {"NBITS 32\nPIXELTYPE float\n", 1, Model::TypeRgbGray32f, 32, Model::DataFloat, 2},
  };
  for (auto const& given : cases) {
    SCOPED_TRACE(given.keywords);
    write(small + given.keywords, 99);
    OpenFrame const image = open();
    EXPECT_EQ(std::pair(image.rows, image.columns), std::pair(2, 3));
    EXPECT_EQ(image.file->numFrames(), given.frames);
    EXPECT_FALSE(open(given.frames).frame || open(-1).frame);
    EXPECT_EQ(image.frame->dataModel(), given.model);
    EXPECT_EQ(image.frame->bitsUsedPerPixel(), given.bitsUsed);
    EXPECT_EQ(image.frame->dataType(), given.dataType);
    auto const format = image.property<SpotSampleFormat>();
    EXPECT_EQ(format ? format->getValue() : -1, given.sampleFormat);
  }
}

TEST_F(Spot, ColoredTableIsAPaletteFromEntryZeroOn) {
  write(small, 6);
  // The line with the exclamation mark and those with too few numbers are passed over, so entry 1
  // keeps its grey 1, 1, 1. Of 257 the low byte, 1, is kept, and the word after the numbers is
  // ignored. Entry 256 is out of range and must not wrap onto entry 0.
  writeFile(folder_ / "scene.CLR",
            "! 1 9 9 9\n0 10 20 30\r\n1 5\n6 7\n2 257 2 3 red\n256 1 1 1");
  OpenFrame const image = open();
  EXPECT_EQ(image.frame->dataModel(), Model::TypeRgbPalette);
  ASSERT_EQ(image.frame->numPaletteEntries(), 256);
  Bytes entries(12);
  image.frame->getPaletteEntries(4, entries.data());
  EXPECT_EQ(entries, (Bytes{10, 20, 30, 1, 1, 1, 1, 2, 3, 3, 3, 3}));
  EXPECT_FALSE(open(1).property<SpotTableLookup>());
}

TEST_F(Spot, GreyTableIsAppliedToThePictureAndOfferedWithTheBand) {
  write(small, 6);
  // The pal file is preferred to the clr file. A table of greys does not make a palette: frame 0
  // has it applied, so 1 becomes 99, while frame 1 keeps the raw band and offers the table.
  writeFile(folder_ / "scene.pal", "1 99 99 99\n");
  writeFile(folder_ / "scene.clr", "1 1 2 3\n");
  EXPECT_EQ(open().pixels(), (Bytes{0, 99, 2, 3, 4, 5}));
  OpenFrame const band = open(1);
  EXPECT_EQ(band.pixels(), (Bytes{0, 1, 2, 3, 4, 5}));
  Bytes table(256);
  // Asks for 300 entries with room for 256, so the call must stop at the end of the table.
  band.property<SpotTableLookup>()->getLookupTable(300, table.data());
  EXPECT_EQ(table[1], 99);
  EXPECT_FALSE(named<SpotPlanarMapping>(band, 4108));
}

TEST_F(Spot, TablesOfThreeBandsGoWithTheirColors) {
  // The data is 0, 1, 2, and 321 makes the third band red. Red is thus looked up at 2, giving 12,
  // green at 1, giving 21, and blue at 0, giving 30. Band 0 being blue, its own table starts at
  // 30, the next at 20 and the last at 10.
  write("NCOLS 1\nNROWS 1\nNBANDS 3\nBAND_RGB 321\n", 3);
  writeFile(folder_ / "scene.clr", "0 10 20 30\n1 11 21 31\n2 12 22 32\n");
  EXPECT_EQ(open().pixels(), (Bytes{12, 21, 30, 255}));
  for (int band = 0; band < 3; ++band) {
    OpenFrame const image = open(band + 1);
    std::uint8_t first = 0;
    named<SpotTableLookup>(image, 4106)->getLookupTable(1, &first);
    EXPECT_EQ(first, 30 - 10 * band);
    EXPECT_EQ(named<SpotPlanarMapping>(image, 4108)->getPlane(), band);
    EXPECT_FALSE(image.property<SpotPlanarMapping>());
    EXPECT_EQ(image.property<Orvi::FormatCodecIntProperty>()->getValue(), -1);
  }
}

TEST_F(Spot, FourthBandIsAnAlphaWithoutTable) {
  for (std::string const layout : {"bil", "bip", "bsq"}) {
    write("NCOLS 1\nNROWS 1\nNBANDS 3\nLAYOUT " + layout, 4);
    // With a single pixel the four bands are bytes 0 to 3 in each of the layouts. The tables turn
    // the first three into 7, whereas the fourth must come through as 3.
    SpotHeader const header(codec_, 4, specifier(folder_ / "scene.hdr"), nullptr);
    FormatStreamIo stream(specifier(folder_ / "scene.bil"));
    SpotRowIterator_32_32 rows(&stream, &header, SpotRowIterator::BlueGreenRed);
    Bytes const table(256, 7);
    rows.setLuts(table.data(), table.data(), table.data());
    Orvi::DataBuffer row(4);
    rows.beginReadingRows();
    rows.getRow(&row);
    EXPECT_EQ(Bytes(row.dataPtr(), row.dataPtr() + 4), (Bytes{7, 7, 7, 3})) << layout;
  }
}

TEST_F(Spot, DataFileIsTheOpenedOneOrTheFindersOrBil) {
  write(small, 6, "scene.BSQ");
  EXPECT_EQ(probe("scene.BSQ"), 0);
  // The header leads to scene.bil, which does not exist yet; scene.BSQ is read when it is opened
  // itself.
  EXPECT_EQ(probe("scene.hdr"), 2);
  writeFile(folder_ / "scene.bil", "abcdef");
  EXPECT_EQ(open(0, "scene.BSQ").pixels()[0], 0);
  OpenFrame const byHeader = open(0, "scene.hdr");
  EXPECT_EQ(byHeader.pixels()[0], 'a');
  EXPECT_EQ(byHeader.file->fileName().path(), folder_ / "scene.bil");
  EXPECT_EQ(byHeader.file->getClosureSetMember(1).path(), folder_ / "scene.hdr");

  TableFinder finder;
  // The finder's data file wins over the opened scene.bil. Its header does not exist, so the one
  // beside the data is used.
  finder.files = {{"bil", folder_ / "scene.BSQ"}, {".hdr", folder_ / "missing"}};
  EXPECT_EQ(OpenFrame(codec_, folder_ / "scene.bil", 0, &finder).pixels()[0], 0);
}

TEST_F(Spot, CopyHasTheColorsThatWereFound) {
  write(small, 6);
  writeFile(folder_ / "table", "0 99 99 99\n");
  TableFinder finder;
  finder.files = {{".pal", folder_ / "table"}};
  Orvi::FileReadDescriptor const image(specifier(folder_ / "scene.bil"), &codec_,
                                       &finder);
  // Pixel 0 is 0 in the data and 99 by the table, whose name leads to it just through the finder.
  // The copy must therefore keep what was found for the original.
  Orvi::FileReadDescriptor copy(image);
  EXPECT_EQ(collectRows(std::unique_ptr<Orvi::RowProviderInterface>(copy.read()))[0], 99);
}

TEST_F(Spot, FileCutAfterItsOpeningIsCorrupt) {
  // 3 * 2 pixels in three bands need all 18 bytes, so opening succeeds and the loss of one is
  // noticed when rows are read.
  write(color, 18);
  OpenFrame const image = open();
  std::filesystem::resize_file(folder_ / "scene.bil", 17);
  EXPECT_EQ(typeThrownBy<Orvi::FormatCodecException>([&] { image.pixels(); }), 8);
}

TEST_F(Spot, ReadsBeyondFourGigabytes) {
  // 3,000,000,000 skipped bytes and 50,000 * 50,000 pixels make 5,500,000,000. The last two pixels
  // lie beyond 2^32, so an offset cut to 32 bits would miss them.
  write("NCOLS 50000\nNROWS 50000\nSKIPBYTES 3000000000\n", 0);
  extendFile(folder_ / "scene.bil", 5'500'000'000, "ab");
  EXPECT_EQ(probe(), 0);
  EXPECT_EQ(open().pixels(49999, 49998, 49999, 49999), (Bytes{'a', 'b'}));
}

struct PlaceCase {
  char const* name;
  char const* keywords;
  std::map<std::string, std::string> companions;
  // The x and y of the lower left corner, pixel width and height, a number for the unit, and the
  // rotation in radians.
  std::vector<double> numbers;
  char const* source = "hdr";
};

class SpotPlace : public Spot, public testing::WithParamInterface<PlaceCase> {};

TEST_P(SpotPlace, IsTold) {
  write(std::string("NCOLS 10\nNROWS 5\n") + GetParam().keywords, 50);
  for (auto const& [extension, text] : GetParam().companions)
    writeFile(folder_ / ("scene." + extension), text);
  auto const place = open().property<SpotGeoCorrelation>();
  EXPECT_THAT(placeOf(*place),
              testing::Pointwise(testing::DoubleNear(1e-9), GetParam().numbers));
  Orvi::StringBuffer extension;
  place->getFileExtension(extension);
  EXPECT_EQ(extension.toUtf8(), GetParam().source);
}

// The pixel size is 2, and the center of the first pixel is at (100, 200). For 5 rows the lower
// left corner is at 100 - 1 = 99 and 200 + 1 - 5 * 2 = 191.
char const world[] = "2\n0\n0\n-2\n100\n200\n";
constexpr double pi = std::numbers::pi;

// ULXMAP and ULYMAP are pixel centers too: 100.5 - 0.5 = 100 and 201 + 1 - 5 * 2 = 192. Units in
// the header win over the projection file. XDIM alone keeps the world file out; ULXMAP alone does
// not. A broken world file ends the search, and the next is not tried. In the turned one x falls
// with the row and y with the column, so the corner is at -4.5 and 0.5. The sine goes before the
// cosine, and a sine of 2 leaves the image unturned.
INSTANTIATE_TEST_SUITE_P(
    Spot, SpotPlace,
    testing::Values(PlaceCase{"Header",
                              "ULXMAP 100.5\nULYMAP 201\nYDIM 2\nMAPUNITS dd\n",
                              {{"prj", "Units FEET"}},
                              {100, 192, 1, 2, 25, 0}},
                    PlaceCase{"DecimalCommas",
                              "ULXMAP 100,5\nULYMAP 201\nXDIM 0,5\nYDIM +2,0\n",
                              {},
                              {100.25, 192, 0.5, 2, 0, 0}},
                    PlaceCase{"ScaleAloneKeepsTheWorldFileOut",
                              "XDIM 3\n",
                              {{"blw", world}},
                              {0, 0, 3, 1, 0, 0}},
                    PlaceCase{"WorldFileOfTheLayout",
                              "LAYOUT bsq\nULXMAP 7\n",
                              {{"bqw", world}, {"prj", "Units METERS"}},
                              {99, 191, 2, 2, 4, 0},
                              "bqw"},
                    PlaceCase{"TurnedWorldFile",
                              "",
                              {{"wld", "0\n-1\n-1\n0\n0\n0\n"}},
                              {-4.5, 0.5, 1, 1, 0, 1.5 * pi},
                              "wld"},
                    PlaceCase{"BadWorldFileEndsTheSearch",
                              "",
                              {{"blW", "2\n0\n"}, {"wld", world}},
                              {0, 0, 1, 1, 0, 0}},
                    PlaceCase{"Sine",
                              "",
                              {{"rep", "PIXEL_ROTATION_COS 1\nPIXEL_ROTATION_SIN 0.5\n"}},
                              {0, 0, 1, 1, 0, pi / 6}},
                    PlaceCase{"Cosine",
                              "",
                              {{"rep", "PIXEL_ROTATION_COS 0.5\n"}},
                              {0, 0, 1, 1, 0, pi / 3}},
                    PlaceCase{"ImpossibleSine",
                              "",
                              {{"rep", "PIXEL_ROTATION_SIN 2\n"}},
                              {0, 0, 1, 1, 0, 0}}),
    byName);

TEST_F(Spot, ImageBesideItHasAWorldFileOnlyIfThatIsNotItsOwn) {
  // "scene.bmp" and "scene.bip" would share one.
  std::unique_ptr<CorrelationPropertySetIterator> const output =
      CodecSupport::newSideFiles(codec_, specifier(folder_ / "scene.bmp"));
  struct {
    char const *place, *worldFile;
    int rows;
    bool isTaken, isWritten;
  } const cases[] = {
      {"XDIM 2\n", "scene.png", 5, true, true},
      {"", "scene.wld", 5, false, false},
      {"", "scene.bpw", 5, false, false},
      {"", "scene.bpw", 10, true, false},
  };
  // The source has 10 rows. A place from its header is taken and kept for writing. One from a
  // world file that scene.bmp would share is refused for an output of 5 rows; with 10 rows
  // scene.bpw fits both images, so the place is taken and nothing is written.
  for (auto const& [place, worldFile, rows, isTaken, isWritten] : cases) {
    write("NCOLS 10\nNROWS 10\nLAYOUT bip\n" + std::string(place), 100, "scene.bip");
    writeFile(folder_ / worldFile, world);
    CodecSupport::PropertyList kept;
    EXPECT_EQ(
        CodecSupport::choosePlace(*open(0, "scene.bip").property<SpotGeoCorrelation>(),
                                  output.get(), rows, 10, 8, kept),
        isTaken)
        << worldFile;
    EXPECT_EQ(kept.numProperties() > 0, isWritten);
  }
}

TEST_F(Spot, ProjectionFileTellsWhatTheHeaderDoesNot) {
  // The projection file fills in what the header leaves unknown: in the first case zone 3701 is
  // the header's and the datum the file's. Bonne is not recognized, so projection and zone both
  // come from the file, where 4N gives 4. UTM without a zone remains an unknown system, though its
  // datum is kept.
  struct {
    char const* keywords;
    std::string projectionFile;
    Orvi::StringBuffer description;
  } const cases[] = {
      {"Projection SPCS\nZone 3701\n", "Projection UTM\nDatum nad27 (old)\nZone 17\n",
       Info::description(Info::NAD27, Info::StatePlane, 3701)},
      {"Projection Bonne\nDatum Old Hawaii Datum \r\n",
       "Projection UTM\nDatum NAD83\nZone 4N\n",
       Info::description(Info::OldHawaiian, Info::UTM, 4)},
      {"Projection UTM\nDatum NAD83\n", "Spheroid " + std::string(9000, 'x'),
       Info::description(Info::NAD83, Info::UnknownSystem, 0)},
      {"Projection ALBERS\nZone 1\n", "",
       Info::description(Info::UnknownDatum, Info::UnknownSystem, 0)},
  };
  for (auto const& given : cases) {
    write(small + given.keywords, 6);
    writeFile(folder_ / "scene.prj", given.projectionFile);
    EXPECT_EQ(coordinateSystemOf(*open().property<SpotGeoCorrelation>()),
              given.description.toUtf8());
  }
}

TEST_F(Spot, CodecKnowsItsPropertiesAndExtensions) {
  Orvi::StringBuffer text = CodecSupport::codecText(4106);
  EXPECT_TRUE(codec_.isSupportedProperty(SpotTableLookup::NamedProperty, &text));
  EXPECT_FALSE(codec_.isSupportedProperty(SpotTableLookup::NamedProperty, nullptr));
  // An index without an extension is refused and must leave the text untouched.
  EXPECT_FALSE(codec_.getExtensionText(3, text));
  EXPECT_EQ(text, CodecSupport::codecText(4106));
}

}  // namespace
