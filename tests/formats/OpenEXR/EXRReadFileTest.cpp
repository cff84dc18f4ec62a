/*
 * Writes files with the OpenEXR library itself and reads them back through the codec, so expected
 * values follow from what was stored. The fixture's write() makes scan line files from a list of
 * channels and writeLevels() makes tiled ones; both replace the file at path_, which the reading
 * helpers then open anew. The tests cover how channels become frames and colours, scaled reading
 * from levels, deep files, and the refusal of damaged or oversized files.
 */
#include <gtest/gtest.h>
#include <ImfChannelList.h>
#include <ImfDeepFrameBuffer.h>
#include <ImfDeepScanLineOutputFile.h>
#include <ImfFrameBuffer.h>
#include <ImfOutputFile.h>
#include <ImfPartType.h>
#include <ImfStandardAttributes.h>
#include <ImfTiledRgbaFile.h>

#include <algorithm>
#include <functional>
#include <string>

#include "core/codec/SubSamplingInterface.h"
#include "core/codec/SubSamplingRowIteratorInterface.h"
#include "core/file/FileReadDescriptor.h"
#include "core/image/Image.h"
#include "core/image/ImageRep.h"
#include "core/image/Internal.h"
#include "formats/OpenEXR/EXRFormatCodec.h"
#include "formats/OpenEXR/EXRProperties.h"
#include "tests/support/CodecFileTest.h"
#include "tests/support/Rows.h"

namespace {

using namespace testsupport;
using Imath::half;
using Orvi::FormatCodecException;
using Orvi::Size;
using Model = Orvi::DataModelAttributes;
using Floats = std::vector<float>;

// Samples are given as floats whatever the type and are converted when written. The sampling holds
// for both directions: 2 stores one sample for each 2 x 2 pixels.
struct Channel {
  char const* name;
  Imf::PixelType type;
  Floats samples;  // repeated until there are enough
  int sampling = 1;
};

// Both corners of a window belong to it, hence the - 1. The display window is fixed and unlike the
// data window, so that mixing them up shows in the size.
Imf::Header headerOf(Size size, Imath::V2i corner = {0, 0}) {
  return {Imath::Box2i({1, 2}, {30, 40}),
          Imath::Box2i(corner, corner + Imath::V2i(size.width - 1, size.height - 1))};
}

class ExrReading : public CodecFileTest<EXRFormatCodec> {
 protected:
  // The header is a copy, so channels added here do not pile up when a test writes with the same
  // header again.
  void write(Imf::Header header, std::vector<Channel> const& channels) {
    Imath::Box2i const window = header.dataWindow();
    Imf::FrameBuffer slices;
    // One cell of 32 bits for each sample of any type, which allows the same stride of 4
    // throughout. The slices point into these vectors: they must live until the pixels are
    // written, and moving the inner vectors as the outer one grows leaves their data where it is.
    std::vector<std::vector<std::uint32_t>> planes;
    for (auto const& [name, type, samples, sampling] : channels) {
      int const columns = (window.size().x + 1) / sampling;
      // Columns are already divided by the sampling, rows are divided here: 4 x 4 pixels with a
      // sampling of 2 need 2 * 4 / 2 = 4 samples.
      auto& plane = planes.emplace_back(columns * (window.size().y + 1) / sampling);
      for (std::size_t i = 0; i < plane.size(); ++i) {
        float const value = samples[i % samples.size()];
        // A half lies in the low 16 bits, which are the first two bytes on a little-endian
        // machine, where the library looks for them.
        plane[i] = type == Imf::FLOAT  ? std::bit_cast<std::uint32_t>(value)
                   : type == Imf::HALF ? half(value).bits()
                                       : static_cast<std::uint32_t>(value);
      }
      header.channels().insert(name, Imf::Channel(type, sampling, sampling));
      // Make() takes the address of the first sample and works out the base for the corner of the
      // window, which may be negative.
      slices.insert(name, Imf::Slice::Make(type, plane.data(), window, 4, 4 * columns,
                                           sampling, sampling));
    }
    Imf::OutputFile output(path_.c_str(), header);
    output.setFrameBuffer(slices);
    output.writePixels(window.size().y + 1);
  }

  /// Red and green are the numbers of the level, blue is the column.
  void writeLevels(Size size, Imf::LevelMode mode) {
    Imf::TiledRgbaOutputFile output(path_.c_str(), headerOf(size), Imf::WRITE_RGBA, 16,
                                    16, mode);
    // A single row serves all levels, as none is wider than the first.
    std::vector<Imf::Rgba> row(size.width);
    for (int down = 0; down < output.numYLevels(); ++down)
      for (int across = 0; across < output.numXLevels(); ++across) {
        // Mipmaps have just the levels with equal numbers, ripmaps all combinations.
        if (!output.isValidLevel(across, down)) continue;
        for (int i = 0; i < size.width; ++i) row[i] = Imf::Rgba(across, down, i);
        // With a y stride of 0 every line is read from the same row.
        output.setFrameBuffer(row.data(), 1, 0);
        output.writeTiles(0, output.numXTiles(across) - 1, 0, output.numYTiles(down) - 1,
                          across, down);
      }
  }

  Floats floatsOf(int index = 0) {
    OpenFrame const read = open(index);
    auto const widened = [](auto const& samples) {
      return Floats(samples.begin(), samples.end());
    };
    // Halves and integers are widened, so tests can compare floats whatever the file holds.
    return read.frame->dataType() == Model::DataFloat ? read.pixels<float>()
           : read.frame->dataType() == Model::DataHalf
               ? widened(read.pixels<half>())
               : widened(read.pixels<unsigned int>());
  }

  /// The last pixel of a read at that size.
  Floats lastScaledPixel(Size size) {
    OpenFrame const read = open();
    auto const rows = read.rowIterator<Orvi::SubSamplingRowIteratorInterface>();
    rows->setScaledSize(size);
    auto const samples = read.pixels<half>(*rows);
    EXPECT_EQ(samples.size(), 4u * size.width * size.height);
    // The alpha value at the end is left out.
    return Floats(samples.end() - 4, samples.end() - 1);
  }

  // The nearest sizes on offer, the smaller first and then the one that is large enough.
  std::pair<Size, Size> offered(Size full, Size wanted) {
    std::pair<Size, Size> sizes;
    EXPECT_TRUE(dynamic_cast<Orvi::SubSamplingInterface&>(*open().frame)
                    .getAvailableResolution(full, wanted, sizes.first, sizes.second));
    return sizes;
  }
};

TEST_F(ExrReading, ThePictureIsTheDataWindowInEveryLineOrder) {
  for (Imf::PixelType const type : {Imf::HALF, Imf::FLOAT})
    for (Imath::V2i const& corner : {Imath::V2i(-10, 20), Imath::V2i(100, 100)})
      for (Imf::LineOrder const order : {Imf::INCREASING_Y, Imf::DECREASING_Y}) {
        Imf::Header header = headerOf({2, 2}, corner);
        header.lineOrder() = order;
        header.compression() = Imf::ZIPS_COMPRESSION;
        // R, G and B form the first frame, with an alpha of 1 as there is none in the file; Z is a
        // frame of its own. The different values in R show whether lines or columns are mixed up.
        write(header, {{"R", type, {1, 2, 3, 400}},
                       {"G", type, {5}},
                       {"B", type, {6}},
                       {"Z", type, {7, 8, 9, 10}}});
        EXPECT_EQ(floatsOf(), (Floats{1, 5, 6, 1, 2, 5, 6, 1, 3, 5, 6, 1, 400, 5, 6, 1}));
        EXPECT_EQ(floatsOf(1), (Floats{7, 8, 9, 10}));
        EXPECT_EQ(open().frame->dataOrientation(), Orvi::OrientationTopDown);
      }
}

TEST_F(ExrReading, CoarseSamplesAreRepeated) {
  for (Imath::V2i const& corner : {Imath::V2i(-10, 20), Imath::V2i(100, 100)}) {
    write(headerOf({4, 4}, corner), {{"Y", Imf::FLOAT, {1}},
                                     {"RY", Imf::FLOAT, {0, 1, 2, 3}, 2},
                                     {"id", Imf::UINT, {1, 2, 3, 4}, 2}});
    // Each of the four samples covers 2 x 2 pixels, also when the window does not start at 0.
    Floats const repeated{1, 1, 2, 2, 1, 1, 2, 2, 3, 3, 4, 4, 3, 3, 4, 4};
    EXPECT_EQ(floatsOf(1), repeated);
    Floats const colours = floatsOf();
    // Red is Y * (1 + RY): with Y = 1 and RY from 0 to 3 it is 1 to 4, the same numbers as in the
    // integer frame.
    for (int i = 0; i < 16; ++i) EXPECT_EQ(colours[4 * i], repeated[i]);
  }
}

TEST_F(ExrReading, FloatColoursAreMadeOfTheChannelsThatThereAre) {
  auto const expect = [&](std::vector<std::pair<char const*, float>> const& stored,
                          Floats const& wanted) {
    std::vector<Channel> channels;
    for (auto const& [name, value] : stored)
      channels.push_back({name, Imf::FLOAT, {value}});
    write(headerOf({1, 1}), channels);
    Floats const pixel = floatsOf();
    for (int i = 0; i < 4; ++i)
      EXPECT_NEAR(pixel[i], wanted[i], 1e-3) << stored[0].first << i;
  };
  // Red alone counts as grey, whereas blue alone stays blue and the missing colours are 0.
  expect({{"R", 2}}, {2, 2, 2, 1});
  expect({{"B", 2}, {"A", 0.5}}, {0, 0, 2, 0.5});
  expect({{"Y", 3}}, {3, 3, 3, 1});
  // Red is 1 + 0.5 and blue 1 - 0.25. Green is what remains of the luminance: (1 - 0.2126 * 1.5 -
  // 0.0722 * 0.75) / 0.7152 = 0.8766.
  expect({{"RY", 0.5}, {"Y", 1}, {"BY", -0.25}}, {1.5, 0.8766, 0.75, 1});
  // Y is not used for the colours when there are red, green and blue.
  expect({{"G", 2}, {"R", 1}, {"B", 3}, {"Y", 9}}, {1, 2, 3, 1});
}

TEST_F(ExrReading, HalfColoursAreThoseOfFloatsWhateverTheChannels) {
  for (std::vector<Channel> channels : std::vector<std::vector<Channel>>{
           {{"R", {}, {1, 4}}, {"G", {}, {2}}, {"B", {}, {3}}, {"Y", {}, {9}}},
           {{"R", {}, {1, 4, 5}, 2}, {"G", {}, {2}}, {"B", {}, {3}}, {"A", {}, {0.5}, 2}},
           {{"Y", {}, {1, 2, 3}}, {"RY", {}, {0.5}}, {"BY", {}, {-0.25}}}}) {
    // Both types go to the same file, so the floats must be read before the halves are written.
    auto const readAs = [&](Imf::PixelType type) {
      for (Channel& channel : channels) channel.type = type;
      write(headerOf({4, 4}, {-10, 20}), channels);
      return floatsOf();
    };
    Floats wanted = readAs(Imf::FLOAT);
    // Rounding the floats to halves first allows an exact comparison.
    for (float& sample : wanted) sample = half(sample);
    EXPECT_EQ(readAs(Imf::HALF), wanted);
  }
}

TEST_F(ExrReading, FramesTellWhatTheyShowAndAllCanBeScaled) {
  Imf::Header header = headerOf({8, 4});
  Imf::addEnvmap(header, Imf::ENVMAP_LATLONG);
  Imf::addChromaticities(header, {{0.7f, 0.3f}, {0.2f, 0.8f}, {0.1f, 0}, {0.3f, 0.35f}});
  // R and A make the colours of frame 0. The others follow as frames of their own: "0" is 1, "Z"
  // is 2 and "mask" is 3, so there is no frame 4.
  write(header, {{"0", Imf::UINT, {1}},
                 {"A", Imf::HALF, {1}},
                 {"R", Imf::FLOAT, {1}},
                 {"Z", Imf::FLOAT, {1}},
                 {"mask", Imf::HALF, {1}}});
  OpenFrame const colours = open();
  EXPECT_EQ(colours.property<EXRFrameType>()->getFrameType(), 2);
  EXPECT_EQ(colours.property<EXRFrameUsage>()->getFrameUsage(), 1);
  EXPECT_EQ(colours.property<EXRChromaticities>()->getGreen().y, 0.8f);
  EXPECT_EQ(colours.property<EXRDisplayWindow>()->getMaximum(), Orvi::Point2d(30, 40));
  OpenFrame const depth = open(2);
  EXPECT_EQ(depth.property<EXRFrameType>()->getFrameType(), 3);
  EXPECT_EQ(depth.property<EXRFrameUsage>()->getFrameUsage(), 2);
  EXPECT_STREQ(depth.property<EXRFrameName>()->getFrameName(), "Z");
  EXPECT_FALSE(open(4).frame);

  auto const expectScaled = [&](int index, Model::DataModelType model) {
    Orvi::FileReadDescriptor source(file_, &codec_);
    ASSERT_TRUE(source.setFrame(index));
    EXPECT_EQ(source.dataModel()->dataModelType(), model);
    for (double const factor : {1.0, 0.5}) {
      std::unique_ptr<Orvi::RowProviderInterface> rows(
          source.scaledRead(factor, Orvi::Resample::Cubic));
      EXPECT_EQ(rows->size().width, 8 * factor);
      // Reads all rows, so that a failure while decoding shows too.
      collectRows(std::move(rows));
    }
  };
  // The half alpha makes the whole frame one of halves although red is float; red alone, further
  // down, stays float.
  expectScaled(0, Model::TypeRgb16f);
  expectScaled(1, Model::TypeRgbGray32i);
  expectScaled(2, Model::TypeRgbGray32f);
  expectScaled(3, Model::TypeRgbGray16f);
  write(header, {{"R", Imf::FLOAT, {1}}});
  expectScaled(0, Model::TypeRgb32f);
  // Integers are no colours: the frame exists but has no rows to read.
  write(header, {{"R", Imf::UINT, {1}}});
  EXPECT_EQ(open().frame->dataModel(), Model::TypeData);
  EXPECT_FALSE(open().rowIterator());
}

TEST_F(ExrReading, ScaledRowsComeFromTheSmallestLevelThatIsLargeEnough) {
  Size const full(64, 32);
  writeLevels(full, Imf::MIPMAP_LEVELS);
  EXPECT_TRUE(open().frame->isSupportedAccessMethod(
      Orvi::ReadImageFileFrameInterface::SubSampledRows));
  // The levels are 64 x 32, 32 x 16, 16 x 8 and so on. 16 x 8 is too narrow for a width of 20, so
  // 32 x 16 is the first that is large enough.
  EXPECT_EQ(offered(full, {20, 4}), std::pair(Size(16, 8), Size(32, 16)));
  EXPECT_EQ(offered(full, {16, 8}), std::pair(Size(16, 8), Size(16, 8)));
  EXPECT_EQ(offered(full, {64, 8}), std::pair(full, full));
  EXPECT_EQ(lastScaledPixel({16, 8}), (Floats{2, 2, 15}));
  // A height of 9 needs level 1 with its 32 x 16 pixels. Each of the 4 columns stands for 8 and is
  // taken from their middle, so the last is 3 * 8 + 4 = 28.
  EXPECT_EQ(lastScaledPixel({4, 9}), (Floats{1, 1, 28}));

  writeLevels(full, Imf::RIPMAP_LEVELS);
  // Ripmaps shrink each direction by itself, so a height of 4 goes with either width.
  EXPECT_EQ(offered(full, {20, 4}), std::pair(Size(16, 4), Size(32, 4)));
  // Level 4 across is 4 wide and level 1 down is 16 high, so the last column is 3.
  EXPECT_EQ(lastScaledPixel({4, 9}), (Floats{4, 1, 3}));

  writeLevels(full, Imf::ONE_LEVEL);
  // Without smaller levels each column stands for 16 pixels: 3 * 16 + 8 = 56.
  EXPECT_EQ(lastScaledPixel({4, 9}), (Floats{0, 0, 56}));
  int sizes[] = {8, 16};
  // The file has tiles of 16 x 16, so the list must contain 16; with a count of 1 only the 8 is
  // looked at.
  EXPECT_TRUE(open().frame->canProvideTileSize(2, sizes));
  EXPECT_FALSE(open().frame->canProvideTileSize(1, sizes));

  write(headerOf({4, 1}), {{"B", Imf::HALF, {1, 2, 3, 4}}});
  EXPECT_EQ(lastScaledPixel({1, 1}), (Floats{0, 0, 3}));
}

TEST_F(ExrReading, ImagesOfFilesWithLevelsDeliverRegions) {
  writeLevels({1100, 1000}, Imf::MIPMAP_LEVELS);
  Orvi::FileReadDescriptor source(file_, &codec_);
  Orvi::Image const image(source, Orvi::DataModel::Tile256);
  Bytes const pixel = collectRows(std::unique_ptr<Orvi::RowProviderInterface>(
      Orvi::Internal::getRep(&image)->read(Size(1, 1), Orvi::Offset(700, 9))));
  ASSERT_EQ(pixel.size(), 8u);
  // A pixel is four halves of two bytes, so blue starts at byte 4. It holds the column, and a half
  // can store 700 exactly.
  EXPECT_EQ(CodecSupport::loadLittle<std::uint16_t>(&pixel[4]), half(700).bits());
}

TEST_F(ExrReading, DeepFilesAreFlattenedButForIntegers) {
  Imf::Header header = headerOf({1, 1});
  header.setType(Imf::DEEPSCANLINE);
  // Deep files do not take every compression; this is one that they do.
  header.compression() = Imf::ZIPS_COMPRESSION;
  unsigned int count = 1, id = 7;
  float opaque = 1, depth = 9;
  Imf::DeepFrameBuffer slices;
  slices.insertSampleCountSlice(Imf::Slice(Imf::UINT, reinterpret_cast<char*>(&count)));
  // Deep slices refer to a pointer for each pixel, which in turn leads to its samples. There is
  // one pixel with one sample, so the strides between pixels can be 0.
  void* samples[] = {&opaque, &depth, &id};
  char const* const names[] = {"A", "Z", "id"};
  for (int i = 0; i < 3; ++i) {
    Imf::PixelType const type = i < 2 ? Imf::FLOAT : Imf::UINT;
    header.channels().insert(names[i], Imf::Channel(type));
    slices.insert(names[i],
                  Imf::DeepSlice(type, reinterpret_cast<char*>(&samples[i]), 0, 0, 4));
  }
  {
    // The block ends the life of the output and so completes the file before it is read.
    Imf::DeepScanLineOutputFile output(path_.c_str(), header);
    output.setFrameBuffer(slices);
    output.writePixels(1);
  }
  // There is an opaque alpha but no colour, which gives opaque black.
  EXPECT_EQ(floatsOf(), (Floats{0, 0, 0, 1}));
  EXPECT_EQ(floatsOf(1), Floats{9});
  EXPECT_EQ(open(2).frame->dataModel(), Model::TypeRgbGray32i);
  EXPECT_FALSE(open(2).rowIterator());
}

TEST_F(ExrReading, DamageIsTheFormatsException) {
  write(headerOf({4, 40}), {{"R", Imf::HALF, {1, 2, 3}}, {"Z", Imf::FLOAT, {1}}});
  Bytes file = readFile(path_);
  // The header is whole and probing still succeeds; the loss is found when the pixels are read,
  // and both frames must report it.
  file.resize(file.size() - 9);
  EXPECT_EQ(probe(file), 0);
  for (int const index : {0, 1})
    EXPECT_EQ(typeThrownBy<FormatCodecException>([&] { floatsOf(index); }), 8);
  // Four bytes are too few for a header, so now probing and opening fail as well.
  file.resize(4);
  EXPECT_EQ(probe(file), 2);
  EXPECT_EQ(typeThrownBy<FormatCodecException>([&] { open(); }), 8);
}

TEST_F(ExrReading, HeadersThatClaimGigabytesAreRefused) {
  Imf::Header header = headerOf({4, 4});
  Imf::addOwner(header, "me");
  write(header, {{"R", Imf::HALF, {1}}});
  Bytes const whole = readFile(path_);
  auto const probeWith = [&](std::string_view before, int distance, std::int32_t number) {
    Bytes file = whole;
    // Finds the first place where the name of the type occurs and counts the distance from its
    // end. The 0 after the name is one byte, the size of the attribute four more, then come the
    // four numbers of the box: xMax is at 1 + 4 + 8 = 13 and yMax at 17.
    auto const place =
        std::ranges::search(file, before, std::equal_to<char>()).end() + distance;
    CodecSupport::storeLittle<std::int32_t>(&*place, number);
    return probe(file);
  };
  // Writes the value that is there already, as "me" has two characters. This proves the distance
  // right, so the refusal below is due to the number; the 3 for the box does the same.
  EXPECT_EQ(probeWith("string", 1, 2), 0);
  EXPECT_EQ(probeWith("string", 1, INT32_MAX), 2);
  EXPECT_EQ(probeWith("box2i", 13, 3), 0);
  EXPECT_EQ(probeWith("box2i", 13, 10'000'000), 2);
  EXPECT_EQ(probeWith("box2i", 17, 10'000'000), 2);
}

TEST_F(ExrReading, DwaFilesCanHoldFarMorePixelsThanOthers) {
  for (Imf::Compression const compression :
       {Imf::DWAA_COMPRESSION, Imf::DWAB_COMPRESSION, Imf::ZIP_COMPRESSION}) {
    Imf::Header header = headerOf({8192, 1});
    header.compression() = compression;
    write(header, {{"R", Imf::HALF, {0}}});
    Bytes file = readFile(path_);
    // Gives all three the same length, so that the compression alone decides.
    file.resize(20'000);
    auto const window =
        std::ranges::search(file, std::string_view("box2i"), std::equal_to<char>());
    // The header now claims 8192 x 8192 halves, 134 million bytes in a file of 20,000. That is
    // beyond what ZIP can reach, but possible with DWA.
    CodecSupport::storeLittle<std::int32_t>(&*window.end() + 17, 8191);  // the last row
    EXPECT_EQ(probe(file), compression == Imf::ZIP_COMPRESSION ? 2 : 0);
  }
}

TEST_F(ExrReading, SurvivesDamage) {
  // The first file has scan lines and a channel with coarser sampling, the second has tiles and
  // levels, so damage meets both ways of reading.
  write(headerOf({2, 2}), {{"Y", Imf::FLOAT, {1}}, {"Z", Imf::HALF, {2}, 2}});
  expectToSurviveDamage(readFile(path_));
  writeLevels({2, 2}, Imf::MIPMAP_LEVELS);
  expectToSurviveDamage(readFile(path_));
}

}  // namespace
