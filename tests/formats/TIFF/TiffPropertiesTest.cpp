/*
 * Checks the TIFF properties one at a time: what they offer, which settings they refuse, and which
 * tags they put into a directory. The fixture keeps a file open for writing, the tests write a
 * property into it, and the tags are asked back from libtiff at once, without closing the file.
 * Properties that need no file, such as the compressions on offer, gray response curves and names,
 * are tested on their own.
 */
#include <gtest/gtest.h>
#include <tiffio.h>

#include <memory>

#include "formats/TIFF/TiffIstCorrelation.h"
#include "formats/TIFF/TiffLocal.h"
#include "formats/TIFF/TiffProperties.h"
#include "tests/support/TemporaryFolder.h"

using Orvi::StringBuffer;
using Compression = TiffCompressionType;

namespace {

using File = std::unique_ptr<TIFF, decltype([](TIFF* file) { TIFFClose(file); })>;

/// A directory of 100 rows to write properties into.
class WrittenProperties : public testing::Test {
 protected:
  WrittenProperties() {
    TIFFSetField(file(), TIFFTAG_IMAGEWIDTH, 100);
    TIFFSetField(file(), TIFFTAG_IMAGELENGTH, 100);
  }

  TIFF* file() const { return file_.get(); }

  // libtiff stores the result through the pointer without knowing its type, so Value has to be
  // just what the tag calls for: std::uint16_t for the compression, std::uint32_t for rows and
  // tile edges, float for resolutions.
  template <typename Value>
  Value tag(std::uint32_t number) const {
    Value value{};
    EXPECT_EQ(TIFFGetField(file(), number, &value), 1) << number;
    return value;
  }

  testsupport::TemporaryFolder folder_;
  // Declared after the folder, so that the file is closed before the folder goes.
  File file_{TIFFOpen((folder_ / "a.tif").c_str(), "w")};
};

struct OfferCase {
  int bitsPerPixel;
  unsigned short photometric, samples;
  Compression::Compression wanted;
  bool lzw;
  std::vector<int> offered;
  // An index into the offered list and no compression itself: 2 in 0, 5, 4 selects 4.
  int selected;
};

TEST(TiffCompressions, SuitTheFrame) {
  // The wanted compression is selected if the frame allows it, otherwise the first one. Jpeg, the
  // 7, is at index 1 for 24 bits, or at 2 when Lzw comes before it; frames of 16 bits, 4 bits or a
  // palette don't offer it and fall back to index 0.
  for (OfferCase const& each :
       {OfferCase{1, 0, 1, Compression::Group4, false, {0, 4, 3, 1, 2, 6, 8}, 1},
        {1, 0, 1, Compression::Group4, true, {0, 5, 4, 3, 1, 2, 6, 8}, 2},
        {16, 1, 1, Compression::Jpeg, false, {0, 8}, 0},
        {24, 2, 3, Compression::Jpeg, true, {0, 5, 7, 6, 8}, 2},
        {24, 6, 3, Compression::Jpeg, false, {0, 7, 6, 8}, 1},
        {32, 5, 4, Compression::Jpeg, false, {0, 7, 6, 8}, 1},
        {8, 3, 1, Compression::Jpeg, false, {0, 6, 8}, 0},
        {4, 1, 1, Compression::Jpeg, false, {0, 6, 8}, 0}}) {
    TiffCompression const property(each.bitsPerPixel, each.photometric, each.samples,
                                   each.wanted, false, each.lzw);
    std::vector<int> offered;
    for (int i = 0; i < property.getNumProperties(); ++i)
      offered.push_back(property.getCompressionType(i));
    EXPECT_EQ(offered, each.offered) << each.bitsPerPixel;
    EXPECT_EQ(property.getSelectedIndex(), each.selected) << each.bitsPerPixel;
  }
}

TEST_F(WrittenProperties, CompressionsAreTags) {
  for (auto const& [type, tag] : {std::pair{Compression::None, 1},
                                  {Compression::RunLengths, 2},
                                  {Compression::WordAlignedRunLengths, 32771},
                                  {Compression::Group3, 3},
                                  {Compression::Group4, 4},
                                  {Compression::Lzw, 5},
                                  {Compression::PackBits, 32773},
                                  {Compression::Deflate, 8}}) {
    EXPECT_EQ(Compression::fromTag(tag), type);
    TiffCompression const property(1, 0, 1, type, true, true);
    EXPECT_TRUE(property.write(file()));
    // Needs this, since the tag of the loop hides the member.
    EXPECT_EQ(this->tag<std::uint16_t>(TIFFTAG_COMPRESSION), tag);
  }
  // A second number is read as Deflate too, though 8 is the one written. A number that the type
  // doesn't support counts as None.
  EXPECT_EQ(Compression::fromTag(32946), Compression::Deflate);
  EXPECT_EQ(Compression::fromTag(34712), Compression::None);
}

TEST_F(WrittenProperties, StripsHaveWholeJpegBlocks) {
  struct Case {
    int compression, rows;
    unsigned int written;
  };
  // JPEG strips are rounded up to a multiple of 8 rows, then held to the 100 rows of the image: 50
  // gives 56, but 99 gives 104 and so 100. Other strips are only held to the image.
  for (auto const& [compression, rows, written] : {Case{COMPRESSION_NONE, 4, 4},
                                                   {COMPRESSION_NONE, 100, 100},
                                                   {COMPRESSION_NONE, 200, 100},
                                                   {COMPRESSION_JPEG, 4, 8},
                                                   {COMPRESSION_JPEG, 50, 56},
                                                   {COMPRESSION_JPEG, 99, 100}}) {
    // Has to come before the write, since the property isn't told the compression and can learn it
    // only from the file.
    TIFFSetField(file(), TIFFTAG_COMPRESSION, compression);
    TiffDataOrganization property(TiffDataOrganization::Strips, 16);
    EXPECT_TRUE(property.setRowsPerStrip(rows));
    EXPECT_TRUE(property.write(file()));
    EXPECT_EQ(tag<std::uint32_t>(TIFFTAG_ROWSPERSTRIP), written) << rows;
  }
}

TEST_F(WrittenProperties, TilesAreSquareMultiplesOf16) {
  TiffDataOrganization property(TiffDataOrganization::Tiles, 16);
  // 100 is no multiple of 16, so the call is refused and the edge of 256 stays.
  EXPECT_FALSE(property.setTileDimensions(100, 100));
  EXPECT_TRUE(property.write(file()));
  EXPECT_EQ(tag<std::uint32_t>(TIFFTAG_TILEWIDTH), 256u);
  // Unequal edges are accepted, but the tiles become square: the length is written as 512, not
  // 128.
  EXPECT_TRUE(property.setTileDimensions(512, 128));
  EXPECT_TRUE(property.write(file()));
  EXPECT_EQ(tag<std::uint32_t>(TIFFTAG_TILELENGTH), 512u);

  property.setOrganizationAllowance(TiffDataOrganization::Strips, false);
  EXPECT_FALSE(property.setOrganization(TiffDataOrganization::Strips));
  EXPECT_EQ(property.getOrganization(), TiffDataOrganization::Tiles);
}

TEST_F(WrittenProperties, DensityHasAUnit) {
  TiffDensity density(1, 1, TiffDensity::PerInch);
  density.setValues(300.2, 118.5);
  // Changing the unit afterwards doesn't convert the numbers.
  density.setUnits(TiffDensity::PerCentimetre);
  EXPECT_TRUE(density.write(file()));
  EXPECT_EQ(tag<float>(TIFFTAG_XRESOLUTION), 300.2F);
  EXPECT_EQ(tag<float>(TIFFTAG_YRESOLUTION), 118.5F);
  EXPECT_EQ(tag<std::uint16_t>(TIFFTAG_RESOLUTIONUNIT), RESUNIT_CENTIMETER);
}

TEST_F(WrittenProperties, TextsOfAllKindsBecomeBytes) {
  auto const writes = [this](StringBuffer const& text) {
    EXPECT_TRUE(TiffText(TiffFormatCodec::ArtistId, &text).write(file()));
    // Copied into a string, because libtiff's pointer lasts only until the tag is set again.
    return std::string(tag<char const*>(TIFFTAG_ARTIST));
  };
  EXPECT_EQ(writes(StringBuffer(L"J\u00FCrgen")), "J\u00FCrgen");
  unsigned char const unterminated[] = {'J', 0xFC, 'r'};  // not UTF-8 either
  // Takes exactly three bytes, as there is no terminator to stop at, and passes them on unchanged,
  // while the wide text above was turned into UTF-8.
  EXPECT_EQ(writes(StringBuffer(3, unterminated, StringBuffer::Ascii)), "J\xFCr");

  // The date has none by default.
  EXPECT_TRUE(TiffText(TiffFormatCodec::DateTimeId, nullptr).write(file()));
  char const* date;
  // The write succeeds although it sets no tag.
  EXPECT_FALSE(TIFFGetField(file(), TIFFTAG_DATETIME, &date));
}

TEST(TiffTexts, TakePlainTextOnly) {
  TiffText text(TiffFormatCodec::MakeId, nullptr);
  // Wide text is refused here, although the constructor takes it.
  EXPECT_FALSE(text.setValue(StringBuffer(L"wide")));
  EXPECT_TRUE(text.setValue(Orvi::AsciiStringBuffer(std::string(5000, 'a').c_str())));
}

TEST(TiffGrayResponse, ClonesOwnTheirLevels) {
  unsigned short const levels[] = {5, 10};
  auto curve = std::make_unique<TiffGrayResponseCurve>();
  curve->setResponseLevels(2, levels, 10);
  std::unique_ptr<Orvi::FormatCodecPropertyInterface> const clone(curve->clone());
  // With the original gone, a clone that shared its levels would have nothing valid to read. The
  // last argument above divides them: 5 / 10 = 0.5.
  curve.reset();
  float responses[2];
  dynamic_cast<TiffGrayResponseCurve&>(*clone).getResponseLevels(responses);
  EXPECT_EQ(responses[0], 0.5F);
  EXPECT_EQ(responses[1], 1.0F);
}

TEST(TiffNames, DependOnTheirEncoding) {
  StringBuffer name;
  EXPECT_TRUE(TiffLocal::getPropertyName(TiffFormatCodec::ArtistId, name));
  EXPECT_TRUE(TiffLocal::isPropertyName(TiffFormatCodec::ArtistId, name));
  EXPECT_FALSE(TiffLocal::isPropertyName(TiffFormatCodec::MakeId, name));
  // The same characters in another encoding don't match.
  EXPECT_FALSE(TiffLocal::isPropertyName(TiffFormatCodec::ArtistId,
                                         StringBuffer::fromUtf8(name.toUtf8())));
  EXPECT_FALSE(TiffLocal::getPropertyName(TiffFormatCodec::PageInformationId, name));
}

TEST(TiffIst, NeedsAPixelSize) {
  image_parms_8 parameters{10, 20, 2, 4, {}};
  TiffIstCorrelation const place(parameters);
  EXPECT_TRUE(place.isValid());
  Orvi::Vector2d resolution;
  place.getResolution(resolution);
  EXPECT_EQ(resolution.x, 0.25);
  // Without a size there is no 1 / pixelSize to give as resolution.
  parameters.pixelSize = 0;
  EXPECT_FALSE(TiffIstCorrelation(parameters).isValid());
}

}  // namespace
