/*
 * Checks the list of properties that is built for a TIFF directory, both for a file being read and
 * for one about to be written. The fixture makes a directory with a few basic tags, lets each test
 * add its own, and builds the list from it; the tests then pick properties by their type and
 * compare their values. A list for reading tells what the file holds, while one for writing offers
 * what could be set, with values that suit the frame. Gray response curves need a file put
 * together by hand.
 */
#include <gtest/gtest.h>
#include <tiffio.h>

#include <cmath>
#include <fstream>
#include <functional>
#include <memory>

#include "core/model/RgbColor.h"
#include "core/property/FormatCodecColorProperty.h"
#include "formats/TIFF/TiffFormatCodecPropertySetIterator.h"
#include "formats/TIFF/TiffPrivateTag.h"
#include "formats/TIFF/TiffProperties.h"
#include "tests/support/TemporaryFolder.h"

using Property = Orvi::FormatCodecPropertyInterface;
using Organization = TiffDataOrganization;

namespace {

using File = std::unique_ptr<TIFF, decltype([](TIFF* file) { TIFFClose(file); })>;

// Holds the list for the latest directory. The file is closed again when make returns, before a
// test looks at the list, so the properties have to work without it.
class TiffPropertySet : public testing::Test {
 protected:
  /// The properties of a new directory with the tags that `setTags` sets, read back or
  /// as they are offered for writing.
  void make(bool forWriting, int width, int height, int bits, int photometric,
            std::function<void(TIFF*)> const& setTags) {
    File file(TIFFOpen(path_.c_str(), "w"));
    TIFFSetField(file.get(), TIFFTAG_IMAGEWIDTH, width);
    TIFFSetField(file.get(), TIFFTAG_IMAGELENGTH, height);
    TIFFSetField(file.get(), TIFFTAG_BITSPERSAMPLE, bits);
    TIFFSetField(file.get(), TIFFTAG_PHOTOMETRIC, photometric);
    TIFFSetField(file.get(), TIFFTAG_SAMPLESPERPIXEL,
                 photometric == PHOTOMETRIC_RGB ? 3 : 1);
    // Comes after the basic tags, so that a test can replace them or build on them: four samples
    // instead of three, or a colour map, whose length follows from the bits per sample.
    setTags(file.get());
    if (!forWriting) {
      // Has to hold a whole strip or tile, as libtiff reads that many bytes from it. The largest
      // strip here is 100 x 100 pixels of 4 bytes, 40000 in all.
      std::vector<std::uint8_t> pixels(65536);
      if (TIFFIsTiled(file.get()))
        TIFFWriteEncodedTile(file.get(), 0, pixels.data(), TIFFTileSize(file.get()));
      else
        TIFFWriteEncodedStrip(file.get(), 0, pixels.data(), TIFFStripSize(file.get()));
      // Done in two steps, because a single reset would open the file for reading before the old
      // handle is closed and its directory stored.
      file.reset();
      file.reset(TIFFOpen(path_.c_str(), "r"));
    }
    list_.reset(createTiffIterator(file.get(), true, forWriting));
  }
  void read(int bits, int photometric, std::function<void(TIFF*)> const& setTags) {
    make(false, 100, 100, bits, photometric, setTags);
  }
  void offer(int width, int height, int bits, int photometric, int compression = 1) {
    make(true, width, height, bits, photometric,
         [&](TIFF* file) { TIFFSetField(file, TIFFTAG_COMPRESSION, compression); });
  }

  /// The properties that are a `Kind`.
  template <typename Kind>
  std::vector<Kind*> all() {
    std::vector<Kind*> found;
    // The list keeps the properties; the pointers are good until the next make replaces it.
    for (list_->start(); !list_->endOfList(); list_->step())
      if (auto* const property = dynamic_cast<Kind*>(list_->openProperty()))
        found.push_back(property);
    return found;
  }
  template <typename Kind>
  Kind& only() {
    std::vector<Kind*> const found = all<Kind>();
    // An exception, since ASSERT macros can't be used in a function that returns a value.
    // googletest reports it as a failure of the running test.
    if (found.size() != 1) throw std::runtime_error("not one such property");
    return *found[0];
  }

  testsupport::TemporaryFolder folder_;
  std::string path_ = folder_ / "a.tif";
  std::unique_ptr<TiffFormatCodecPropertySetIterator> list_;
};

/// An identifier, or the TiffId of a property that has none.
std::vector<int> kindsOf(TiffFormatCodecPropertySetIterator& list) {
  std::vector<int> kinds;
  for (list.start(); !list.endOfList(); list.step()) {
    Property const* const property = list.openProperty();
    int const identifier = property->getIdentifier();
    auto const* const own = dynamic_cast<TiffProperty const*>(property);
    // Adding 100 marks a TiffId, so 3 becomes 103. A property whose identifier is 0 and that is no
    // TiffProperty counts as 0.
    kinds.push_back(identifier != 0 || !own ? identifier : 100 + own->getTiffId());
  }
  return kinds;
}

TEST_F(TiffPropertySet, TellsWhatTheFileSays) {
  read(8, PHOTOMETRIC_MINISBLACK, [](TIFF* file) {
    TIFFSetField(file, TIFFTAG_COMPRESSION, COMPRESSION_LZW);
    TIFFSetField(file, TIFFTAG_ROWSPERSTRIP, 16);
    TIFFSetField(file, TIFFTAG_XRESOLUTION, 300.0);
    TIFFSetField(file, TIFFTAG_SOFTWARE, "scanner");
    TIFFSetField(file, TIFFTAG_ARTIST, "somebody");
    TIFFSetField(file, TIFFTAG_PAGENUMBER, 3, 10);
    TIFFSetField(file, TIFFTAG_MINSAMPLEVALUE, 3);
    TIFFSetField(file, TIFFTAG_MAXSAMPLEVALUE, 250);
  });
  // No density, which needs both resolutions.
  EXPECT_EQ(kindsOf(*list_), (std::vector<int>{102, Property::CompressionProperty,
                                               Property::DataOrganizationProperty, 103,
                                               112, 115, Property::SampleFormatProperty,
                                               116, Property::AssociationProperty}));
  auto& compression = only<TiffCompression>();
  // The selected index counts within the offered compressions and has to be turned into a type
  // first.
  EXPECT_EQ(compression.getCompressionType(compression.getSelectedIndex()),
            TiffCompressionType::Lzw);
  int rows = 0, page = 0;
  only<Organization>().getRowsPerStrip(rows);
  EXPECT_EQ(rows, 16);
  EXPECT_TRUE(only<TiffPageInformation>().getPageNumber(page));
  EXPECT_EQ(page, 3);
  EXPECT_EQ(only<TiffAssociation>().getType(), TiffAssociation::Page);
  Orvi::StringBuffer text;
  // The artist is the first text in the list, although the software was set before it.
  all<TiffText>()[0]->getValue(text);
  EXPECT_EQ(text, Orvi::AsciiStringBuffer("somebody"));
}

TEST_F(TiffPropertySet, FourthSampleIsTransparencyWhereItIsCalledSo) {
  // Only alpha that isn't multiplied into the colours gives a property; for the other two kinds
  // the list has none.
  for (auto const& [kind, expected] : {std::pair{EXTRASAMPLE_UNSPECIFIED, 0u},
                                       {EXTRASAMPLE_ASSOCALPHA, 0u},
                                       {EXTRASAMPLE_UNASSALPHA, 1u}}) {
    read(8, PHOTOMETRIC_RGB, [&](TIFF* file) {
      // libtiff wants a count and a pointer to 16-bit values for this tag, while kind is an int.
      std::uint16_t const extra = static_cast<std::uint16_t>(kind);
      TIFFSetField(file, TIFFTAG_SAMPLESPERPIXEL, 4);
      TIFFSetField(file, TIFFTAG_EXTRASAMPLES, 1, &extra);
    });
    EXPECT_EQ(all<TiffTransparency>().size(), expected) << kind;
  }
}

TEST_F(TiffPropertySet, ElevationsWithoutPolarityAreNotInvertedInCopies) {
  // Without the tag, 8 bits count as MinIsWhite but 16 bits as MinIsBlack. The fixture always sets
  // a photometric tag, so the callback has to remove it again.
  for (auto const& [bits, expected] :
       {std::pair{8, TiffPhotometricInterpretation::MinIsWhite},
        {16, TiffPhotometricInterpretation::MinIsBlack}}) {
    read(bits, 0, [](TIFF* file) { TIFFUnsetField(file, TIFFTAG_PHOTOMETRIC); });
    EXPECT_EQ(only<TiffPhotometricInterpretation>().photometricInterpretation(),
              expected);
  }
}

TEST_F(TiffPropertySet, NoDataMustFitThePixels) {
  struct Case {
    char const* text;
    int format, bits, type;
    double value;
  };
  using NoData = TiffVoidDataProperty;
  // A type of 0 means that no property is expected. The number has to lie in the range of the
  // samples: -99999 is too low for 16 bits but fits 32, unsigned samples can't hold -9999, and the
  // lowest double is beyond a float. Zero decimals do no harm to an integer. The spellings with #
  // are those that some C runtimes print for infinity and NaN.
  for (auto const& [text, format, bits, type, value] :
       {Case{"-9999", SAMPLEFORMAT_INT, 16, NoData::ShortType, -9999},
        {"-32768.000000", SAMPLEFORMAT_INT, 16, NoData::ShortType, -32768},
        {"-99999", SAMPLEFORMAT_INT, 16, 0, 0},
        {"-99999", SAMPLEFORMAT_INT, 32, NoData::IntType, -99999},
        {"-3.4e38", SAMPLEFORMAT_INT, 32, 0, 0},
        {"-3.4028235e+038", SAMPLEFORMAT_IEEEFP, 32, NoData::FloatType, -FLT_MAX},
        {"-1.7976931348623157e+308", SAMPLEFORMAT_IEEEFP, 32, 0, 0},
        {"nan", SAMPLEFORMAT_IEEEFP, 32, NoData::FloatType, NAN},
        {"-nan", SAMPLEFORMAT_IEEEFP, 32, NoData::FloatType, NAN},
        {"-Inf", SAMPLEFORMAT_IEEEFP, 32, NoData::FloatType, -INFINITY},
        {"1.#INF00", SAMPLEFORMAT_IEEEFP, 32, NoData::FloatType, INFINITY},
        {"-1.#IND00", SAMPLEFORMAT_IEEEFP, 32, NoData::FloatType, NAN},
        {"none", SAMPLEFORMAT_IEEEFP, 32, 0, 0},
        {"-9999", SAMPLEFORMAT_UINT, 16, 0, 0}}) {
    read(bits, PHOTOMETRIC_MINISBLACK, [&](TIFF* file) {
      TIFFSetField(file, TIFFTAG_SAMPLEFORMAT, format);
      TiffPrivateTag tag(NoData::tag, TiffPrivateTag::Ascii);
      // The count includes the terminator.
      tag.setValue(text, static_cast<unsigned int>(std::strlen(text) + 1));
      EXPECT_TRUE(tag.write(file));
    });
    std::vector<NoData*> const found = all<NoData>();
    ASSERT_EQ(found.size(), type == 0 ? 0u : 1u) << text;
    if (type == 0) continue;
    short asShort = 0;
    int asInt = 0;
    float asFloat = 0;
    EXPECT_EQ(found[0]->dataType(), type) << text;
    // getValue succeeds only for the type that the property has, so the first overload to answer
    // gives the number, and float is what remains.
    double const got = found[0]->getValue(asShort) ? asShort
                       : found[0]->getValue(asInt)
                           ? asInt
                           : (found[0]->getValue(asFloat), asFloat);
    // NaN doesn't even equal itself and needs its own comparison.
    EXPECT_TRUE(got == value || (std::isnan(got) && std::isnan(value))) << text;
  }
}

TEST_F(TiffPropertySet, OneBitPalettesHaveTwoColours) {
  read(1, PHOTOMETRIC_PALETTE, [](TIFF* file) {
    // Each channel has one entry per pixel value, two for 1 bit. libtiff works out that number
    // from the bits per sample and reads as many from each array.
    std::uint16_t const red[] = {0, 65535}, green[] = {0x1200, 65535}, blue[] = {0, 0};
    TIFFSetField(file, TIFFTAG_COLORMAP, red, green, blue);
  });
  std::vector<Orvi::FormatCodecColorProperty*> const colors =
      all<Orvi::FormatCodecColorProperty>();
  ASSERT_EQ(colors.size(), 2u);
  EXPECT_EQ(colors[0]->getType(), Orvi::FormatCodecColorProperty::BackgroundColor);
  // Channels of 16 bits become 8: 0x1200 gives 0x12, and 65535 gives 255.
  EXPECT_EQ(colors[0]->getColor().as<Orvi::RgbColor>(), Orvi::RgbColor(0, 0x12, 0));
  EXPECT_EQ(colors[1]->getColor().as<Orvi::RgbColor>(), Orvi::RgbColor(255, 255, 0));
}

// A frame and the organization to be offered for it. Strip rows and tile edge are compared
// whichever organization is selected, since the property reports them all the same.
struct OfferedOrganization {
  char const* name;
  int width, height, bits, photometric, compression;
  Organization::Organization organization;
  int rowsPerStrip, tileEdge;
};

// Adds only the parameter, because TiffPropertySet already is a testing::Test; TestWithParam would
// bring in a second one.
class TiffOrganizationOffer : public TiffPropertySet,
                              public testing::WithParamInterface<OfferedOrganization> {};

TEST_P(TiffOrganizationOffer, SuitsTheFrame) {
  OfferedOrganization const& each = GetParam();
  offer(each.width, each.height, each.bits, each.photometric, each.compression);
  auto& organization = only<Organization>();
  int rows = 0, width = 0, height = 0;
  // Each getter fills its arguments regardless of the selected organization. Tiles are square, so
  // the height stands for both edges.
  organization.getRowsPerStrip(rows);
  organization.getTileDimensions(width, height);
  EXPECT_EQ(organization.getOrganization(), each.organization);
  EXPECT_EQ(rows, each.rowsPerStrip);
  EXPECT_EQ(height, each.tileEdge);
}

// Grey, Grey16, Drawing and LargeRgb get as many rows as fit into 8192 bytes: 8 of 1000 bytes, 4
// of 2000, 3 of 2500 and 1 of 6000. For Jpeg that would be 20 rows of 400, raised to 24 to fill
// blocks of 8. The tile edges are the largest powers of two that need at most 65536 bytes: 256 x
// 256 x 1, 128 x 128 x 3 and 512 x 512 / 8. Grey16 reports -1 instead of an edge.
INSTANTIATE_TEST_SUITE_P(
    Tiff, TiffOrganizationOffer,
    testing::Values(
        OfferedOrganization{"SmallGrey", 100, 100, 8, 1, 1, Organization::SingleStrip, 1,
                            256},
        OfferedOrganization{"LargeRgb", 2000, 2000, 8, 2, 1, Organization::Strips, 1,
                            128},
        OfferedOrganization{"Grey", 1000, 1000, 8, 1, 1, Organization::Tiles, 8, 256},
        OfferedOrganization{"Grey16", 1000, 1000, 16, 1, 1, Organization::Strips, 4, -1},
        OfferedOrganization{"Jpeg", 400, 300, 8, 1, 7, Organization::SingleStrip, 24,
                            256},
        OfferedOrganization{"Drawing", 20000, 20000, 1, 0, 4, Organization::Tiles, 3,
                            512}),
    [](auto const& info) { return info.param.name; });

TEST_F(TiffPropertySet, OffersWhatCanBeWritten) {
  offer(100, 100, 8, PHOTOMETRIC_MINISBLACK);
  // Unlike a list for reading, this one has a density and a no-data value though the directory
  // holds neither, because both could still be set.
  EXPECT_EQ(
      kindsOf(*list_),
      (std::vector<int>{Property::DensityProperty, 102, Property::CompressionProperty,
                        Property::DataOrganizationProperty, 103, 104, 108, 109, 110, 111,
                        112, 105, 107, Property::SampleFormatProperty,
                        Property::VoidDataProperty, Property::AssociationProperty}));
  EXPECT_EQ(only<TiffAssociation>().getType(), TiffAssociation::NoAssociation);
}

TEST_F(TiffPropertySet, OffersShowWhatWasSet) {
  make(true, 100, 100, 16, PHOTOMETRIC_MINISBLACK, [](TIFF* file) {
    // Signed samples of 16 bits are what the short -9999 below has to fit.
    TIFFSetField(file, TIFFTAG_SAMPLEFORMAT, SAMPLEFORMAT_INT);
    TiffDensity density(1, 1, TiffDensity::PerInch);
    density.setValues(300, 600);
    Orvi::AsciiStringBuffer const name("somebody");
    TiffVoidDataProperty noData;
    noData.setDataType(TiffVoidDataProperty::ShortType);
    // The braces pick the overload for shorts; a bare -9999 would be an int and not of the type
    // just set.
    noData.setValue(short{-9999});
    EXPECT_TRUE(density.write(file) &&
                TiffText(TiffFormatCodec::ArtistId, &name).write(file) &&
                noData.write(file) &&
                TiffAssociation(TiffAssociation::ReducedResolution).write(file));
  });
  double x = 0, y = 0;
  // These values come from the directory as it stood in memory, as a list for writing is built
  // without closing the file first.
  only<TiffDensity>().getValues(x, y);
  EXPECT_EQ(std::pair(x, y), std::pair(300.0, 600.0));
  Orvi::StringBuffer text;
  all<TiffText>()[0]->getValue(text);
  EXPECT_EQ(text, Orvi::AsciiStringBuffer("somebody"));
  short number = 0;
  EXPECT_TRUE(only<TiffVoidDataProperty>().getValue(number));
  EXPECT_EQ(number, -9999);
  EXPECT_EQ(only<TiffAssociation>().getType(), TiffAssociation::ReducedResolution);
}

TEST_F(TiffPropertySet, GrayResponseCurvesNeedAllLevelsAndAUnit) {
  struct Case {
    std::uint16_t unit, count, offset;
    std::vector<float> responses;
  };
  // Unit 1 means tenths, so the stored level 300 becomes 30. The other cases give no curve: 6 is
  // no known unit, pixels of 2 bits need 4 levels and not 3, and offset 9000 lies beyond the end
  // of the file.
  for (auto const& [unit, count, offset, responses] :
       {Case{1, 4, 8, {0, 5, 10, 30}}, Case{6, 4, 8, {}}, Case{1, 3, 8, {}},
        Case{1, 4, 9000, {}}}) {
    // Four pixels of 2 bits; libtiff can't write the last two tags. The levels lie at 8,
    // the directory at 16.
    std::vector<std::uint16_t> words{0x4949, 42, 16, 0, 0, 50, 100, 300, 8};
    // The words so far are the mark for little-endian, the 42 of every classic TIFF, the directory
    // offset in two words, four levels, and the number of entries.
    struct Entry {
      std::uint16_t tag, count, value;
    };
    // There have to be 8 of these, as counted in the last word above, with ascending tags as TIFF
    // demands. The strip is the single byte at 8, shared with the first level, since four pixels
    // of 2 bits need no more. Four levels take 8 bytes, too many for the entry itself, so its
    // value is an offset.
    for (Entry const& entry : {Entry{TIFFTAG_IMAGEWIDTH, 1, 4},
                               {TIFFTAG_IMAGELENGTH, 1, 1},
                               {TIFFTAG_BITSPERSAMPLE, 1, 2},
                               {TIFFTAG_PHOTOMETRIC, 1, PHOTOMETRIC_MINISBLACK},
                               {TIFFTAG_STRIPOFFSETS, 1, 8},
                               {TIFFTAG_STRIPBYTECOUNTS, 1, 1},
                               {TIFFTAG_GRAYRESPONSEUNIT, 1, unit},
                               {TIFFTAG_GRAYRESPONSECURVE, count, offset}})
      words.insert(words.end(), {entry.tag, TIFF_SHORT, entry.count, 0, entry.value, 0});
    // The offset of the next directory, 0 for none.
    words.insert(words.end(), {0, 0});
    // The words go out in the machine's own order, which has to be little-endian to match the
    // header. The temporary stream closes the file at the end of the statement, before libtiff
    // opens it.
    std::ofstream(path_, std::ios::binary)
        .write(reinterpret_cast<char const*>(words.data()),
               static_cast<std::streamsize>(words.size() * 2));

    File const file(TIFFOpen(path_.c_str(), "r"));
    list_.reset(createTiffIterator(file.get(), true, false));
    auto const curves = all<TiffGrayResponseCurve>();
    ASSERT_EQ(curves.size(), responses.empty() ? 0u : 1u) << unit << count << offset;
    if (responses.empty()) continue;
    // getResponseLevels isn't told a size, so the vector has to have one element per level
    // beforehand.
    std::vector<float> got(static_cast<std::size_t>(curves[0]->responseLevels()));
    curves[0]->getResponseLevels(got.data());
    EXPECT_EQ(got, responses);
  }
}

}  // namespace
