/*
 * Writes pictures through the PNG codec into memory and checks the chunks or pixels that come out.
 * Some pictures start as rows in memory with properties set on the descriptor; others start as a
 * PNG put together by hand, which is read and written again along with its properties. Both ways
 * go through one fixture method that creates the frame, lets the test set properties and only then
 * writes the rows. Pixel data and texts are inflated before they are compared, so the exact
 * packing by zlib doesn't matter to them.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "core/file/FileReadDescriptor.h"
#include "core/file/FileWriteDescriptor.h"
#include "core/model/BitonalModel.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbModel.h"
#include "formats/BMP/BmpProperties.h"
#include "formats/PNG/PngProperties.h"
#include "tests/formats/PNG/PngFile.h"
#include "tests/support/MemoryStream.h"
#include "tests/support/Rows.h"
#include "tests/support/SessionTest.h"

namespace {

using namespace pngfile;
using namespace std::string_literals;
using namespace testsupport;
using Property = Orvi::FormatCodecPropertyInterface;
using Transparency = Orvi::FormatCodecTransparency;

class PngWriting : public SessionTest {
 protected:
  /// `prepare` is given the descriptor when it has a frame.
  template <typename Prepare>
  Bytes written(Orvi::RowProviderInterface* rows, Prepare prepare) {
    // Declared ahead of the descriptor, so it is destroyed after it and the pointer handed over
    // below stays valid.
    MemoryStream stream;
    stream.open(MemoryStream::Write);
    Orvi::FileWriteDescriptor target(&codec_);
    target.setOutputStream(&stream);
    target.createImageFrame(*rows->dataModel(), rows->size());
    prepare(target);
    EXPECT_EQ(target.writeImageFrame(rows), 1);
    return stream.bytes();
  }

  /// Of one pixel.
  Bytes writtenWith(std::vector<Property const*> const& properties,
                    Orvi::DataModel const& model = Orvi::RgbGrayModel()) {
    // One buffer serves the models used below: a bitonal pixel is the top bit of 0x81, RGB of 24
    // bits takes three bytes and of 32 bits four.
    return written(new MemoryRows({1, 1}, model, {0x81, 2, 3, 4, 0, 0, 0, 0}),
                   [&](auto& target) {
                     for (Property const* property : properties)
                       EXPECT_TRUE(target.setProperty(property));
                   });
  }

  /// The pixels, as the reader gives them.
  Bytes seen(Bytes const& bytes) {
    MemoryStream stream(bytes);
    stream.open(MemoryStream::Read);
    Orvi::FileReadDescriptor source(&stream, &codec_);
    return collectRows(std::unique_ptr<Orvi::RowProviderInterface>(source.read()));
  }

  Bytes copied(Bytes const& bytes) {
    MemoryStream stream(bytes);
    stream.open(MemoryStream::Read);
    Orvi::FileReadDescriptor source(&stream, &codec_);
    // The source has to outlive the writing, since the rows come from it and its properties are
    // copied once the new frame exists.
    return written(source.read(), [&](auto& target) { target.setProperties(&source); });
  }

  PngFormatCodec const codec_{};
};

// Drops the filter type that precedes the row. In a picture of one pixel the left and upper
// neighbours count as zero, so whatever filter was chosen leaves the sample bytes as they are.
// This would not hold for wider or taller pictures.
Bytes pixelOf(Bytes const& file) {
  Bytes const line = inflated(dataOf(file, "IDAT"));
  return {line.begin() + 1, line.end()};
}

// Both conditions are needed: the 4 in the buffer reaches the file only if the model has 32 bits
// and the property asks for the channel.
TEST_F(PngWriting, RgbHasAnAlphaOnlyWhenAskedFor) {
  Transparency const channel(Transparency::AlphaChannel);
  EXPECT_EQ(pixelOf(writtenWith({}, Orvi::RgbModel(32))), (Bytes{0x81, 2, 3}));
  EXPECT_EQ(pixelOf(writtenWith({&channel}, Orvi::RgbModel(24))), (Bytes{0x81, 2, 3}));
  EXPECT_EQ(pixelOf(writtenWith({&channel}, Orvi::RgbModel(32))), (Bytes{0x81, 2, 3, 4}));
}

// The pixel is a set bit in both cases. PNG has 0 for black in grey images, so the bit must be
// flipped where 1 means black and kept where 1 means white.
TEST_F(PngWriting, BlackIsStoredAsZero) {
  EXPECT_EQ(pixelOf(writtenWith({}, Orvi::BitonalModel::whiteBlack()))[0] >> 7, 0);
  EXPECT_EQ(pixelOf(writtenWith({}, Orvi::BitonalModel::blackWhite()))[0] >> 7, 1);
}

struct CopyCase {
  char const* name;
  Chunk head;
  // Bytes in the single row, without its filter type; eight bitonal pixels make 1, one RGB pixel
  // makes 3.
  std::size_t lineBytes;
  std::vector<Chunk> chunks;
};

class PngCopies : public PngWriting, public testing::WithParamInterface<CopyCase> {};

TEST_P(PngCopies, KeepPixelsAndChunks) {
  CopyCase const& copy = GetParam();
  // Filter type 0 and then ones, so Rgb gets {0, 1, 1, 1}. In the palette case the 1 picks the
  // second colour, the one whose tRNS entry is 0.
  Bytes const lines = Bytes{0} + Bytes(copy.lineBytes, 1);
  Bytes const original = file(copy.head, copy.chunks, lines);
  Bytes const again = copied(original);
  EXPECT_EQ(seen(again), seen(original));
  // The whole header must match, so size, depth, colour type and interlacing all survive the copy.
  EXPECT_EQ(dataOf(again, "IHDR"), copy.head.data);
  for (Chunk const& chunk : copy.chunks)
    EXPECT_EQ(dataOf(again, chunk.type), chunk.data) << chunk.type;
}

// clang-format off
INSTANTIATE_TEST_SUITE_P(Png, PngCopies, testing::Values(
    CopyCase{"Bitonal", header(8, 1, 1, Gray), 1, {{"tRNS", {0, 1}}, {"bKGD", {0, 1}}}},
    CopyCase{"Gray", header(1, 1, 8, Gray), 1, {{"sBIT", {7}}, {"tRNS", {0, 255}}, {"bKGD", {0, 9}}}},
    CopyCase{"Rgb", header(1, 1, 8, Rgb), 3,
             {{"tRNS", {0, 10, 0, 20, 0, 30}}, {"bKGD", {0, 1, 0, 2, 0, 3}}}},
    CopyCase{"Palette", header(1, 1, 8, Palette), 1,
             {{"PLTE", {1, 2, 3, 4, 5, 6}}, {"tRNS", {7, 0}}, {"bKGD", {1}}}},
    CopyCase{"Interlaced", header(1, 1, 8, Rgba, true), 4, {{"gAMA", big(55555)}}},
    CopyCase{"Srgb", header(1, 1, 8, Rgb), 3, {{"sRGB", {2}}, {"gAMA", big(45455)}}},
    CopyCase{"Measures", header(1, 1, 8, Gray), 1,
             {{"pHYs", big(3780) + big(2835) + Bytes{1}},
              {"oFFs", big(-3) + big(4) + Bytes{1}},
              {"sCAL", text("\2" "0.123456789\0" "30"s)}}}),
    [](auto const& info) { return info.param.name; });
// clang-format on

/// What libpng takes for a common profile of sRGB, by its name and checksums.
Bytes srgbProfile() {
  Bytes profile = big(3048) + Bytes{0, 0, 0, 0, 2, 0, 0, 0} + text("mntrRGB XYZ ");
  profile.resize(3048);
  // Overwrites bytes in place and doesn't extend the profile, so `at` plus the length must stay
  // within 3048.
  auto const put = [&](std::size_t at, Bytes const& bytes) {
    std::ranges::copy(bytes, profile.begin() + static_cast<std::ptrdiff_t>(at));
  };
  put(36, text("acsp"));
  put(68, big(0xf6d6) + big(0x10000) + big(0xd32d));
  put(84, big(0x29f83dde) + big(0xaff255ae) + big(0x7842fae4) + big(0xca83390d));
  // The rest only makes up the sums. The last bytes change nothing but the CRC.
  put(200, Bytes(200, 255) + Bytes{18});
  // Moves 16 from byte 200 to byte 1732. The plain sum of Adler-32 stays the same, while its
  // second sum, which weighs bytes by position, falls by 16 * 1532 = 24512.
  profile[200] -= 16;
  profile[1732] = 16;
  // Both patterns add up to 2, and their ones lie at offsets 1 + 2 or 0 + 3, so neither Adler-32
  // sum depends on the choice. The constant is 64 bits wide because i goes up to 39; from 32 on
  // the bit is 0.
  for (std::size_t i = 0; i < 40; ++i)
    put(2800 + 4 * i,
        std::uint64_t{0xe293d0b5} >> i & 1 ? Bytes{0, 1, 1, 0} : Bytes{1, 0, 0, 1});
  return profile;
}

TEST_F(PngWriting, ACopyIsSrgbWhereTheProfileWas) {
  Chunk const profile{"iCCP", text("sRGB\0\0"s) + deflated(srgbProfile())};
  Bytes const copy = copied(file(header(1, 1, 8, Rgb), {profile}, {0, 1, 2, 3}));
  EXPECT_EQ(dataOf(copy, "sRGB"), Bytes{0});
  EXPECT_EQ(dataOf(copy, "gAMA"), big(45455));
}

// Grey 7 with alpha 9 comes back as RGB with alpha, the grey repeated in three samples.
TEST_F(PngWriting, ACopyOfGreyWithAlphaKeepsIt) {
  EXPECT_EQ(pixelOf(copied(file(header(1, 1, 8, GrayAlpha), {}, {0, 7, 9}))),
            (Bytes{7, 7, 7, 9}));
}

// Index 0 is transparent in both palettes, and the second one is neither black nor white. The copy
// must still hold 0 for the pixel, and a tRNS of {0, 0}, which in a grey image is the 16-bit
// sample 0.
TEST_F(PngWriting, TheTransparentOneOfTwoColorsStaysSo) {
  for (Bytes const& palette :
       {Bytes{0, 0, 0, 255, 255, 255}, Bytes{0, 0, 90, 255, 255, 0}}) {
    Bytes const again = copied(
        file(header(1, 1, 1, Palette), {{"PLTE", palette}, {"tRNS", {0}}}, {0, 0}));
    EXPECT_EQ(pixelOf(again)[0] >> 7, 0);
    EXPECT_EQ(dataOf(again, "tRNS"), (Bytes{0, 0}));
  }
}

TEST_F(PngWriting, InterlacedPicturesOfManyRowsComeBack) {
  Orvi::RgbGrayModel const model;
  // One byte a pixel gives 4,300,800 bytes, enough to show rows mixed up between the interlacing
  // passes.
  Bytes const pixels = randomBytes(std::size_t{2048} * 2100, 3);
  PngInterlacing const interlacing(true);
  PngCompression const stored(0);
  Bytes const bytes =
      written(new MemoryRows({2048, 2100}, model, pixels), [&](auto& target) {
        EXPECT_TRUE(target.setProperty(&interlacing) && target.setProperty(&stored));
      });
  // The last byte of IHDR is the interlace method, and 1 means Adam7.
  EXPECT_EQ(dataOf(bytes, "IHDR").back(), 1);
  // Compared inside EXPECT_TRUE, so a failure doesn't print millions of bytes.
  EXPECT_TRUE(seen(bytes) == pixels);
}

// pHYs counts pixels per metre: 72 / 0.0254 = 2834.6 becomes 2835. Ratios are scaled by powers of
// ten to keep decimals, normally 1000, but 1 to 1e8 gets only 10, since 100 would give 1e10,
// beyond PNG's limit of 2^31 - 1. Zero, NaN and 3e7 per centimetre, which is 3e9 per metre, leave
// the chunk out.
TEST_F(PngWriting, DensitiesAreRoundedAndRatiosKept) {
  struct {
    double x, y;
    PngDensity::Units units;
    Bytes chunk;
  } const cases[] = {
      {72, 300, PngDensity::PerInch, big(2835) + big(11811) + Bytes{1}},
      {5, 20, PngDensity::AspectRatio, big(5000) + big(20000) + Bytes{0}},
      {1, 1e8, PngDensity::AspectRatio, big(10) + big(1'000'000'000) + Bytes{0}},
      {0, 1, PngDensity::AspectRatio, {}},
      {NAN, 1, PngDensity::PerInch, {}},
      {1, 3e7, PngDensity::PerCentimetre, {}},
  };
  for (auto const& one : cases) {
    PngDensity density;
    density.setValues(one.x, one.y);
    density.setUnits(one.units);
    EXPECT_EQ(dataOf(writtenWith({&density}), "pHYs"), one.chunk)
        << one.x << ' ' << one.y;
  }
}

// zlib marks levels 2 to 5 with 1 and level 6 alone with 2, so the pair {4, 2} expects level 4 to
// reach it as 6.
TEST_F(PngWriting, LevelsReachZlib) {
  // Its second byte tells how hard it tried.
  for (auto const& [level, effort] : {std::pair{1, 0}, {3, 1}, {6, 2}, {9, 3}, {4, 2}}) {
    PngCompression const compression(level);
    // The shift leaves the top two bits, which hold the effort; the lower ones are a check value
    // and a flag.
    EXPECT_EQ(dataOf(writtenWith({&compression}), "IDAT")[1] >> 6, effort) << level;
  }
}

TEST_F(PngWriting, WideTextsBecomeLatin1) {
  PngText const author(PngText::Author, Orvi::StringBuffer(L"M\u00fc"), 100);
  Bytes const chunk = dataOf(writtenWith({&author}), "zTXt");
  // Stops the test if the chunk is missing or short, because the iterators below step eight bytes
  // into it: six letters, a terminator and the compression method.
  ASSERT_GT(chunk.size(), 8u);
  EXPECT_EQ(Bytes(chunk.begin(), chunk.begin() + 8), text("Author\0\0"s));
  EXPECT_EQ(inflated({chunk.begin() + 8, chunk.end()}), (Bytes{'M', 0xFC}));
}

// The same ü is given as Latin-1 in one byte and as UTF-8 in two. Reading must show it alike, yet
// a copy must hold the original bytes, though the chunk changes from tEXt to zTXt.
TEST_F(PngWriting, TextsInBothEncodingsAreShownRightAndCopiedAsTheyAre) {
  for (std::string const value : {"M\xFC", "M\xC3\xBC"}) {
    Bytes const original =
        file(header(1, 1, 8, Gray), {{"tEXt", text("Author\0"s + value)}}, {0, 0});
    Bytes const copy = dataOf(copied(original), "zTXt");
    EXPECT_EQ(inflated({copy.begin() + 8, copy.end()}), text(value));

    MemoryStream stream(original);
    stream.open(MemoryStream::Read);
    Orvi::FileReadDescriptor const source(&stream, &codec_);
    std::unique_ptr<CodecSupport::PropertyList> const list(
        source.newPropertySetIterator());
    list->start();
    Orvi::StringBuffer shown;
    // The text is expected to be the first property in the list; the cast to a reference throws if
    // it is another kind.
    dynamic_cast<PngText&>(*list->openProperty()).getValue(shown);
    EXPECT_EQ(shown.toWide(), L"M\u00fc");
  }
}

// A keyword is kept when it can stand in the file as it is. Nothing usable remains of a space, DEL
// and no-break space, so that becomes Title. The last three consist of permitted characters and
// are replaced all the same.
TEST_F(PngWriting, CopiesOfTextsKeepTheirKeywordsWhereTheyCan) {
  for (auto const& [keyword, copy] : {std::pair("parameters"s, "parameters"s),
                                      {"\xA1", "\xA1"},
                                      {" \x7F\xA0", "Title"},
                                      {"", "Title"},
                                      {"Raw profile type APP1", "Title"},
                                      {"XML:com.adobe.XMP", "Title"},
                                      {"exif:Orientation", "Title"}}) {
    Bytes const original =
        file(header(1, 1, 8, Gray), {{"tEXt", text(keyword + "\0x"s)}}, {0, 0});
    Bytes const chunk = dataOf(copied(original), "zTXt");
    EXPECT_EQ(std::string(chunk.begin(), std::ranges::find(chunk, 0)), copy);
  }
}

TEST_F(PngWriting, ANewTextIsATitle) {
  MemoryStream stream(
      file(header(1, 1, 8, Gray), {{"tEXt", text("parameters\0x"s)}}, {0, 0}));
  stream.open(MemoryStream::Read);
  Orvi::FileReadDescriptor const source(&stream, &codec_);
  std::unique_ptr<CodecSupport::PropertyList> const list(source.newPropertySetIterator());
  list->start();
  auto& property = dynamic_cast<PngText&>(*list->openProperty());
  auto const keywordWith = [&](Orvi::StringBuffer const& value) {
    property.setValue(value);
    return dataOf(writtenWith({&property}), "zTXt")[0];
  };
  // The value read from the file goes first: setting it again keeps the keyword parameters. A
  // different value then makes the property a new text with the keyword Title. The first letter is
  // enough to tell them apart.
  EXPECT_EQ(keywordWith(Orvi::StringBuffer(L"x")), 'p');
  EXPECT_EQ(keywordWith(Orvi::StringBuffer(L"y")), 'T');
}

TEST_F(PngWriting, TakesAllThatItOffersAndNothingThatItWouldSkip) {
  Bytes const bytes =
      written(new MemoryRows({1, 1}, Orvi::RgbModel(24)), [](auto& target) {
        std::unique_ptr<CodecSupport::PropertyList> const list(
            target.newPropertySetIterator());
        // This count has to follow when the codec offers more or fewer properties.
        EXPECT_EQ(list->numProperties(), 19);
        for (list->start(); !list->endOfList(); list->step()) {
          // Properties are set just as the list hands them out, so their default values have to be
          // acceptable too.
          EXPECT_TRUE(target.setProperty(list->openProperty()));
          EXPECT_FALSE(list->openProperty()->getDescription().isZero());
        }
        auto const takes = [&](Property const& property) {
          return target.setProperty(&property);
        };
        PngGamma contraryToSrgb;
        contraryToSrgb.setValue(1);
        EXPECT_TRUE(takes(contraryToSrgb));
        // Refused are a property of another format, a histogram, significant bits of grey on an
        // RGB frame, a euro sign, which Latin-1 lacks, and a null pointer.
        EXPECT_FALSE(takes(BmpDensityProperty(1, 1)));
        EXPECT_FALSE(takes(PngHistogram()));
        EXPECT_FALSE(takes(PngGraySignificantBits()));
        EXPECT_FALSE(takes(PngText(PngText::Title, Orvi::StringBuffer(L"\u20ac"), 100)));
        EXPECT_FALSE(target.setProperty(nullptr));
      });
  // Joined, so one comparison shows that all three chunks are absent although every offered
  // property was accepted.
  EXPECT_EQ(dataOf(bytes, "tRNS") + dataOf(bytes, "sCAL") + dataOf(bytes, "bKGD"),
            Bytes());
}

}  // namespace
