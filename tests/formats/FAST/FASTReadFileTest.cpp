/*
 * Builds small satellite products on disk, each a text header with raw band files, and checks what
 * the FAST codec makes of them. headerWith() lays out a valid header and puts a test's changes
 * over it. The fixture writes that header with two matching band files, and its open() rewrites
 * the header before it opens a frame. The tests then vary field values, file names, file sizes or
 * the finder that supplies bands. They overwrite fields by fixed offsets, so the columns laid out
 * in headerWith() must stay where they are.
 */
#include <gtest/gtest.h>

#include "core/codec/FormatCodecException.h"
#include "core/file/FileDescriptorException.h"
#include "core/file/FileReadDescriptor.h"
#include "formats/FAST/FASTFileIO.h"
#include "formats/FAST/FASTFormatCodec.h"
#include "formats/FAST/FASTProperties.h"
#include "tests/support/OpenFrame.h"
#include "tests/support/Rows.h"
#include "tests/support/TableFinder.h"
#include "tests/support/Thrown.h"

namespace {

using namespace testsupport;
/// Texts by their offset in the header.
using Fields = std::map<int, std::string>;

// The header is three records of 1536 characters; these are the starts of the second and the
// third.
constexpr int radio = 1536, geo = 3072;
// Each offset points just behind a label's equals sign. The label at 824 has 18 characters, so its
// value starts at 842.
constexpr int size = 842, bandCodes = 1055, firstName = 1130;

/// Bands 1 and 7 of 7 columns and 5 rows; every 80th character is a line feed.
std::string headerWith(Fields const& changes = {}) {
  // The codes 167 stand for two bands only, because the codec drops the 6. The lower left easting
  // is 500001, not 500000, so that a test can tell which corner was used.
  Fields const fields{
      {0,
       "REQ ID =0750108200017_00001  LOC =195/0260000       ACQUISITION DATE =19990715"},
      {80,
       "SATELLITE =LANDSAT7   SENSOR =ETM+       SENSOR MODE =NORMAL LOOK ANGLE =  1.50"},
      {183, " LOCATION =196/027"},
      {640, "PRODUCT TYPE =ORBIT ORIENTED     PRODUCT SIZE =MULTISCENE"},
      {720, "TYPE OF PROCESSING =PRECISION   RESAMPLING =8"},
      {824, " PIXELS PER LINE =    7 LINES PER BAND =    5/    5"},
      {919, " REC SIZE  =       35 PIXEL SIZE = 30.00"},
      {960, "OUTPUT BITS PER PIXEL = 8 ACQUIRED BITS PER PIXEL = 8"},
      {1040, "BANDS PRESENT =167"},
      {1120, "FILENAME =L71_B10.FST                  FILENAME =L72_B70.FST"},
      {1520, "REV         L7A"},
      {radio, "GAINS AND BIASES IN ASCENDING BAND NUMBER ORDER"},
      {radio + 80, "                     0.7                     -6.2"},
      {radio + 160, "                     0.8                     -6.4"},
      {geo,
       "GEOMETRIC DATA MAP PROJECTION =UTM  ELLIPSOID =WGS 84             DATUM =WGS84"},
      {geo + 109, "6378137.0"},
      {geo + 480, "  15.0                   USGS MAP ZONE =    33"},
      {geo + 560, "UL = 0090000.0000E 484500.0000N    500000.000   5400000.000"},
      {geo + 640, "UR ="},
      {geo + 720, "LR ="},
      {geo + 800, "LL = 0093000.0000W 484536.0000S    500001.000   5399880.000"},
      {geo + 880,
       "CENTER = 0090000.0000E 484500.0000N    503450.000   5397420.000     4     3"},
      {geo + 960, "OFFSET =   -12 ORIENTATION ANGLE =  2.50"},
      {geo + 1040, "SUN ELEVATION ANGLE =51.2 SUN AZIMUTH ANGLE =147.5"}};
  std::string text(4608, ' ');
  // 1536 is 19 lines of 80 characters and a rest of 16, so the count restarts with each record:
  // line feeds at 79, 159 and on to 1519, then at 1535.
  for (int i = 0; i < 4608; ++i)
    if (i % 1536 % 80 == 79 || i % 1536 == 1535) text[i] = '\n';
  // Changes come second and so win. Each replaces just as many characters as it has, which keeps
  // the length and the later columns, but a value shorter than the old one leaves the old tail
  // standing.
  for (Fields const& some : {fields, changes})
    for (auto const& [offset, field] : some) text.replace(offset, field.size(), field);
  return text;
}

// Gives each test its own folder with a header and bands of 5 rows by 7 columns, 35 bytes each.
// The seeds 1 and 7 make the bands differ, so pixels show which file was read.
class Fast : public testing::Test {
 protected:
  Fast() {
    writeFile(header_, headerWith());
    writeFile(band1_, randomBytes(35, 1));
    writeFile(band7_, randomBytes(35, 7));
  }
  int probe() { return codec_.isDecodableFile(specifier(header_), nullptr); }
  // The changed header stays on disk, so a later probe() or open() by path meets it. The index
  // counts the bands whose files were found, not band numbers.
  OpenFrame open(Fields const& changes = {}, int index = 0) {
    writeFile(header_, headerWith(changes));
    return {codec_, header_, index};
  }

  // The folder is declared first because the paths below are initialized from it.
  TemporaryFolder const folder_;
  std::filesystem::path const header_ = folder_ / "L71_HRF.FST",
                              band1_ = folder_ / "L71_B10.FST",
                              band7_ = folder_ / "L72_B70.FST";
  FASTFormatCodec const codec_{};
};

// Whichever of the three files is named, the whole product opens: frame 1 is band 7 even when band
// 1's file was given. The closure set is the header followed by the bands.
TEST_F(Fast, OpensByHeaderAndByBandFile) {
  for (auto const& path : {header_, band1_, band7_}) {
    EXPECT_EQ(codec_.isDecodableFile(specifier(path), nullptr), 0);
    OpenFrame const image(codec_, path, 1);
    ASSERT_TRUE(image.frame) << path;
    EXPECT_EQ(std::pair(image.rows, image.columns), std::pair(5, 7));
    EXPECT_EQ(image.pixels(), randomBytes(35, 7));
    image.expectRegionsOfTheWhole();
    EXPECT_EQ(image.file->numFilesInClosureSet(), 3);
    EXPECT_EQ(image.file->getClosureSetMember(0).path(), header_);
    EXPECT_EQ(image.file->getClosureSetMember(2).path(), band7_);
    // An index past the last member gives an empty path, and frame indices outside 0 and 1 give no
    // frame.
    EXPECT_EQ(image.file->getClosureSetMember(3).path(), "");
    EXPECT_FALSE(image.file->getFrame(2) || image.file->getFrame(-1));
  }
}

// The two added headers are empty, so the match rests on names alone. The band number picks the
// kind of header: B50 leads to HRF, B62 to HTM, B80 to HPN. L71 and L72 may stand for each other,
// but L73 finds nothing here. A header's own name is returned even if no such file exists, as with
// any_HTM.TXT.
TEST_F(Fast, NamesLeadToTheirHeaders) {
  writeFile(folder_ / "L71_HTM.FST", "");
  writeFile(folder_ / "L72_HPN.FST", "");
  struct {
    char const *file, *header;
    int kind;
  } const cases[] = {{"L71_B50.TIF", "L71_HRF.FST", 1}, {"L72_B62.FST", "L71_HTM.FST", 2},
                     {"L71_B80.FST", "L72_HPN.FST", 0}, {"L72_MTL.FST", "L72_HPN.FST", 0},
                     {"any_HTM.TXT", "any_HTM.TXT", 2}, {"L73_B10.FST", nullptr, 1},
                     {"L71_b10.FST", nullptr, -1},      {"L71_B63.FST", nullptr, -1},
                     {"HRF.FST", nullptr, -1}};
  for (auto const& given : cases) {
    Orvi::FileSpecifier header;
    // Names that are not recognized must leave or set -1. L73_B10.FST is recognized as kind 1
    // although its header is absent.
    int kind = -1;
    EXPECT_EQ(codec_.FindFASTHeaderFile(specifier(folder_ / given.file), header, kind),
              given.header != nullptr)
        << given.file;
    EXPECT_EQ(header.path(), given.header ? (folder_ / given.header).string() : "");
    EXPECT_EQ(kind, given.kind) << given.file;
  }
}

TEST_F(Fast, HeaderIsJudgedByLabelsAndValues) {
  // Carriage returns shift every later field, 60 of them in all, yet the header must still be read
  // by its columns. Labels may be in lower case.
  std::string withReturns;
  for (char const c : headerWith({{0, "req id"}, {654, "MAP_ORIENTED  "}}))
    withReturns += c == '\n' ? "\r\n" : std::string(1, c);
  writeFile(header_, withReturns);
  EXPECT_EQ(probe(), 0);

  // Each header breaks one rule: empty, cut short, too long, another revision, 16 bits, unknown
  // resampling, no columns, negative lines, no usable band code, and two wrong labels. The answer
  // is 2, and opening must fail too.
  for (std::string const& header :
       {std::string(), headerWith().substr(0, 4100), headerWith() + std::string(393, ' '),
        headerWith({{1534, "B"}}), headerWith({{983, "16"}}), headerWith({{764, "XX"}}),
        headerWith({{size, "    0"}}), headerWith({{870, "   -5"}}),
        headerWith({{bandCodes, "6lh"}}), headerWith({{radio, "LOSS"}}),
        headerWith({{geo + 800, "XX"}})}) {
    writeFile(header_, header);
    EXPECT_EQ(probe(), 2) << header;
    EXPECT_FALSE(OpenFrame(codec_, header_).file);
  }
}

TEST_F(Fast, BandFilesMayBeMissingButNotOfAnotherSize) {
  // 7 times 5 is 35 bytes. Four surplus bytes are tolerated, while one too few or five too many
  // give 3.
  for (auto const& [bytes, answer] : {std::pair(34, 3), {35, 0}, {39, 0}, {40, 3}}) {
    std::filesystem::resize_file(band1_, bytes);
    EXPECT_EQ(probe(), answer) << bytes;
  }
  std::filesystem::remove(band1_);
  // With band 1 gone, band 7 moves up to frame 0. Its type index is 5, its place in 1, 2, 3, 4, 5,
  // 7, and its gain is still the second one listed.
  OpenFrame const image = open();
  EXPECT_EQ(image.file->numFrames(), 1);
  EXPECT_EQ(image.property<FASTBandType>()->getSelectedIndex(), 5);
  double gain = 0;
  image.property<FASTGain>()->getValue(gain);
  EXPECT_EQ(gain, 0.8);

  // The band shrinks while the product is open, so the loss shows only when pixels are read.
  std::filesystem::resize_file(band7_, 34);
  EXPECT_EQ(typeThrownBy<Orvi::FormatCodecException>([&] { image.pixels(); }), 8);
  std::filesystem::remove(band7_);
  EXPECT_FALSE(image.file->getFrame(0));
  EXPECT_EQ(probe(), 1);
}

TEST_F(Fast, BandNamesStayInTheFolder) {
  std::filesystem::create_directory(folder_ / "inner");
  auto const header = folder_ / "inner/L71_HRF.FST";
  // Both names lead to files that do exist one folder up, with either kind of slash, but they must
  // not be followed.
  writeFile(header, headerWith({{firstName, "../L71_B10.FST"},
                                {firstName + 39, "..\\L72_B70.FST"}}));
  EXPECT_EQ(codec_.isDecodableFile(specifier(header), nullptr), 1);

  // The finder is asked for the bare name too, and may go once the product is open.
  auto finder = std::make_unique<TableFinder>();
  // Only the bare name is of use: the entry with a folder in its name yields no band, so band 7 is
  // frame 0.
  finder->files = {{"L72_B70.FST", band7_}, {"../L71_B10.FST", band1_}};
  EXPECT_EQ(codec_.isDecodableFile(specifier(header), finder.get()), 0);
  OpenFrame image(codec_, header, 0, finder.get());
  finder.reset();
  // Takes the frame anew after the finder is gone, so the product must have kept the paths it was
  // given.
  image.frame.reset(image.file->getFrame(0));
  EXPECT_EQ(image.pixels(), randomBytes(35, 7));
  EXPECT_EQ(image.file->getClosureSetMember(1).path(), band7_);
  EXPECT_FALSE(OpenFrame(codec_, header).file);
}

TEST_F(Fast, IsNotCopiedWithOtherBands) {
  TableFinder finder;
  // The finder gives band 7's file for band 1's name, while the folder holds a real band 1. A copy
  // must throw rather than show different pixels.
  finder.files = {{"L71_B10.FST", band7_}};
  Orvi::FileReadDescriptor const product(specifier(header_), &codec_, &finder);
  EXPECT_EQ(typeThrownBy<Orvi::FileDescriptorException>(
                [&] { Orvi::FileReadDescriptor const copy(product); }),
            Orvi::FileDescriptorException::FrameNotOpened);
}

TEST_F(Fast, RowsOfOtherVolumesAreBlack) {
  Bytes expected = randomBytes(35, 1);
  // What pads the file is no row.
  writeFile(band1_, std::string(expected.begin(), expected.end()) + "pad");
  // The header now says 5 of 7 lines, so 14 zero bytes follow the 35 that the file holds.
  expected.resize(49);
  EXPECT_EQ(open({{870, "    7"}}).pixels(), expected);
}

TEST_F(Fast, ReadsBeyondFourGigabytes) {
  // Band 7 has 35 bytes and would not fit the new size of 70000 by 70000.
  std::filesystem::remove(band7_);
  // 4.9 billion bytes exceed 32 bits. The text ends the file, so it is the last two pixels of the
  // last row.
  extendFile(band1_, 4'900'000'000, "ab");
  EXPECT_EQ(
      open({{size, "70000"}, {864, "70000/70000"}}).pixels(69999, 69998, 69999, 69999),
      (Bytes{'a', 'b'}));
}

// Turns a property into text by trying each type in turn. A date becomes year, month and day in
// one number, and a set gives the name of its selected member. A null pointer, another type or a
// real without a value gives an empty text.
std::string valueOf(Orvi::FormatCodecPropertyInterface const* property) {
  Orvi::StringBuffer text;
  double real = 0;
  if (auto* own = dynamic_cast<Orvi::FormatCodecStringProperty const*>(property))
    own->getValue(text);
  if (auto* own = dynamic_cast<Orvi::FormatCodecIntProperty const*>(property))
    return std::to_string(own->getValue());
  if (auto* own = dynamic_cast<Orvi::FormatCodecDoubleProperty const*>(property);
      own && own->getValue(real))
    return CodecSupport::formatFixed(real, 1);
  if (auto* own = dynamic_cast<Orvi::FormatCodecDateProperty const*>(property))
    return std::to_string(10000 * own->year() + 100 * own->month() + own->day());
  if (auto* own =
          dynamic_cast<Orvi::FormatCodecExclusivePropertySetInterface const*>(property))
    text = own->getProperty(own->getSelectedIndex())->getName();
  if (auto* own = dynamic_cast<FASTUSGSParams const*>(property))
    return std::string(own->getUSGSParam(0)) + own->getUSGSParam(14) +
           own->getUSGSParam(15);
  return text.toUtf8();
}

TEST_F(Fast, HeaderFieldsAreProperties) {
  OpenFrame const image = open({}, 1);
  std::vector<std::pair<int, std::string>> all;
  for (auto const& property : image.properties()) {
    // The cast to a reference throws if a property is not one of the codec's own.
    int const id = dynamic_cast<FASTCustomProperty const&>(*property).getFASTId();
    all.emplace_back(id, valueOf(property.get()));
    Orvi::StringBuffer name = property->getName();
    EXPECT_FALSE(name.isZero() || property->getDescription().isZero()) << id;
    // Every listed property can also be asked for by name and has the same value then; only number
    // 2, the file name, is not reported as supported.
    EXPECT_EQ(codec_.isSupportedProperty(FASTGain::NamedProperty, &name), id != 2) << id;
    EXPECT_EQ(valueOf(CodecSupport::Property(image.frame->getProperty(name)).get()),
              all.back().second);
  }
  decltype(all) const expected{{27, ""},
                               {25, ""},
                               {1, "Band 7 (short-wave infrared)"},
                               {2, "L72_B70.FST"},
                               {14, "UTM"},
                               {15, "WGS 84"},
                               {16, "WGS84"},
                               {17, "6378137.0  15.0\n"},
                               {18, "33"},
                               {19, "4"},
                               {20, "3"},
                               {21, "-12"},
                               {22, "2.5"},
                               {23, "51.2"},
                               {24, "147.5"},
                               {3, "0750108200017_00001"},
                               {4, "195/0260000"},
                               {5, "19990715"},
                               {6, "1.5"},
                               {7, "196/027"},
                               {8, "Orbit oriented"},
                               {9, "Multiscene"},
                               {10, "Precision"},
                               {11, "8-point sinc"},
                               {12, "-6.4"},
                               {13, "0.8"}};
  EXPECT_EQ(all, expected);
  // The heading decides which column is which: with its words swapped, the first column, 0.7, is
  // the bias.
  EXPECT_EQ(valueOf(open({{radio, "BIASES AND GAINS"}}).property<FASTBias>().get()),
            "0.7");
  EXPECT_EQ(valueOf(open({{geo + 31, "XYZ"}}).property<FASTMapProjectionType>().get()),
            "Unknown");
}

TEST_F(Fast, NinthBandHasNoBiasAndGain) {
  // Only the first, second and ninth codes have a file name, so frame 2 is the ninth band. It has
  // 24 properties, not 26, for want of a bias and a gain.
  OpenFrame const image = open({{bandCodes, "123457LH8"}, {1450, "L71_B10.FST"}}, 2);
  EXPECT_EQ(image.property<FASTBandType>()->getSelectedIndex(), 8);
  EXPECT_EQ(image.properties().size(), 24u);
}

TEST_F(Fast, CorrelationNamesItsSystem) {
  auto const utm = open().property<FASTCorrelation>();
  // The easting 500001 and northing 5399880 come from the lower left corner; the upper left one
  // has 500000 and 5400000.
  EXPECT_EQ(placeOf(*utm), (std::vector<double>{500001, 5399880, 30, 30, 4, 0}));
  Orvi::Size pixels;
  utm->getImageSize(pixels);
  EXPECT_EQ(pixels, Orvi::Size(7, 5));

  struct {
    Fields changes;
    int epsg;
    char const* inDescription;
  } const cases[] = {{{}, 32633, "zone 33"},
                     {{{geo + 31, "stpl"}, {geo + 73, "nad27x"}, {geo + 520, "  3101"}},
                      32015,
                      "New York"},
                     {{{geo + 31, "LCC"}}, 0, "WGS 84 unknown system"},
                     {{{geo + 73, "WGS 84"}}, 0, "zone 33"}};
  for (auto const& given : cases) {
    auto const place = open(given.changes).property<FASTCorrelation>();
    // Starts at -1, so a 0 shows that the call itself reported an unknown code. The last case has
    // a blank inside the datum, which costs the code but not the zone.
    int epsg = -1;
    place->getHorizontalEPSGCode(epsg);
    EXPECT_EQ(epsg, given.epsg);
    EXPECT_NE(coordinateSystemOf(*place).find(given.inDescription), std::string::npos)
        << coordinateSystemOf(*place);
  }
}

// 48 degrees, 45 minutes and 36 seconds are 48 + 0.75 + 0.01, and S makes that -48.76.
TEST(FastGeoHeader, WestAndSouthAreNegative) {
  GeoHeader record;
  ASSERT_TRUE(record.readFromBuffer(headerWith().c_str(), geo));
  EXPECT_DOUBLE_EQ(record.corners[GeoHeader::LowerLeft].longitude, -9.5);
  EXPECT_DOUBLE_EQ(record.corners[GeoHeader::LowerLeft].latitude, -48.76);
  EXPECT_DOUBLE_EQ(record.corners[GeoHeader::Center].latitude, 48.75);
}

// Both functions edit the buffer they get, hence the writable temporaries. The 6, the blank, the
// lower case l and the second 1 go; in the other text the tab stays.
TEST(FastTexts, AreCleanedInPlace) {
  EXPECT_STREQ(FASTFileIO::removeInvalidBandCodes(std::string("8L6H l11").data()),
               "8LH1");
  EXPECT_STREQ(FASTFileIO::removeSpaces(std::string(" a b\t ").data()), "ab\t");
}

}  // namespace
