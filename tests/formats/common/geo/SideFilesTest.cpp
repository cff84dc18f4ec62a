/*
 * Checks how the position of an image is read from and written to the files beside it: world
 * files, resource files and control point files. The SideFiles fixture builds a correlation for an
 * image name; found() stops after the search, while read() also sets the image size and loads the
 * content. The Copies fixture follows the path for saving an image: choosePlace decides whether
 * the place can be kept and which side files that takes, and writeSideFiles writes them. Places
 * are compared by the lower left corner, whereas a world file stores the centre of the upper left
 * pixel, so many expected numbers are converted from one to the other.
 */
#include <gtest/gtest.h>

#include <clocale>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <numbers>

#include "core/base/ImagePixel.h"
#include "core/property/FormatCodecExternalCorrelation.h"
#include "core/property/FormatCodecGeoCorrelation.h"
#include "formats/common/geo/CorrelationUtils.h"
#include "formats/common/geo/FormatCodecResourceCorrelation.h"
#include "formats/common/geo/FormatCodecTabCorrelation.h"
#include "formats/common/geo/FormatCodecWorldCorrelation.h"
#include "formats/common/geo/PlaceToWrite.h"
#include "formats/common/geo/SideFiles.h"
#include "tests/formats/common/TestCodec.h"
#include "tests/support/SessionTest.h"
#include "tests/support/Thrown.h"

namespace {

using Orvi::DataModelAttributes;
using testsupport::specifier;
using testsupport::writeFile;

// x and y are the lower left corner of the image, width and height the size of one pixel. The
// rotation is in radians, counterclockwise.
struct Place {
  double x, y, width, height, rotation;
};

// Multiplies scale by resolution, because the kinds of correlation may split the size of a pixel
// between the two in different ways.
Place placeOf(Orvi::FormatCodecCorrelation const& correlation) {
  Orvi::Point3d point;
  Orvi::Vector2d scale, resolution;
  double rotation;
  correlation.getInsertionPoint(point);
  correlation.getScale(scale);
  correlation.getResolution(resolution);
  correlation.getRotation(rotation);
  return {point.x, point.y, scale.x * resolution.x, scale.y * resolution.y, rotation};
}

void expectPlace(Orvi::FormatCodecCorrelation const& correlation, Place const& expected) {
  Place const place = placeOf(correlation);
  EXPECT_NEAR(place.x, expected.x, 1e-6);
  EXPECT_NEAR(place.y, expected.y, 1e-6);
  EXPECT_NEAR(place.width, expected.width, 1e-9);
  EXPECT_NEAR(place.height, expected.height, 1e-9);
  EXPECT_NEAR(place.rotation, expected.rotation, 1e-9);
}

// Puts the whole pixel size into the resolution and leaves the scale untouched, so placeOf gives
// the same size back as long as the scale is 1.
void setPlace(Orvi::FormatCodecCorrelation& correlation, Place const& place) {
  correlation.setInsertionPoint(Orvi::Point3d(place.x, place.y, 0.0));
  correlation.setResolution(Orvi::Vector2d(place.width, place.height));
  correlation.setRotation(place.rotation);
}

class SideFiles : public testsupport::SessionTest {
 protected:
  // Does not load the content, so isValid() on the result tells whether a side file was found.
  template <typename Correlation>
  Correlation found(char const* image, Orvi::FindFileInterface* finder = nullptr) {
    return Correlation(codec_, specifier(folder_ / image), finder);
  }

  /// Reads a side file for an image of 100 rows and 200 columns.
  template <typename Correlation>
  Correlation read(char const* image) {
    auto correlation = found<Correlation>(image);
    // The size has to be set before reading, since the lower left corner follows from the number
    // of rows.
    correlation.setImageDimensions(100, 200);
    correlation.readCorrelation();
    return correlation;
  }

  TestCodec const codec_{};
};

// Offers the same file for any extension and records the extensions asked for, in order.
class Finder : public Orvi::FindFileInterface {
 public:
  explicit Finder(std::filesystem::path file) : file_(std::move(file)) {}
  bool findReferencedFile(Orvi::ImageFormatCodec const&, Orvi::FileSpecifier const&,
                          Orvi::FileSpecifier const&, Orvi::FileSpecifier&) override {
    return false;
  }
  bool findFile(Orvi::ImageFormatCodec const&, Orvi::FileSpecifier const&,
                Orvi::StringBuffer const& extension,
                Orvi::FileSpecifier& found) override {
    asked += extension.toUtf8() + ' ';
    found = specifier(file_);
    return true;
  }

  std::string asked;

 private:
  std::filesystem::path file_;
};

// --- World files

TEST_F(SideFiles, WorldFilesAreFoundByTheImagesExtension) {
  // f.w must not be taken for its own world file, and the dot in the folder name h.i must not
  // count as the start of an extension of j.
  struct {
    char const *image, *worldFile;
    bool found;
  } const cases[] = {
      {"a.tif", "a.tfw", true}, {"b.tif", "b.tiw", true},     {"c.jpeg", "c.jgw", true},
      {"d", "d.wld", true},     {"E.TIF", "E.TFW", true},     {"f.w", "f.w", false},
      {"g.tif", "g.wld", true}, {"h.i/j", "h.i/j.WLD", true}, {"K.TIF", "K.TFw", true},
  };
  std::filesystem::create_directory(folder_ / "h.i");
  for (auto const& [image, worldFile, isFound] : cases) {
    writeFile(folder_ / worldFile, "1\n0\n0\n-1\n10\n20\n");
    // Checked once after the search alone and once after reading, as these can fail separately.
    EXPECT_EQ(found<FormatCodecWorldCorrelation>(image).isValid(), isFound) << image;
    EXPECT_EQ(read<FormatCodecWorldCorrelation>(image).isValid(), isFound) << image;
  }
  // With a finder, the extension asked for depends on the image: tfw for other.tif, and .WLD for
  // other, which has no extension.
  Finder finder(folder_ / "a.tfw");
  EXPECT_TRUE(found<FormatCodecWorldCorrelation>("other.tif", &finder).isValid());
  EXPECT_TRUE(found<FormatCodecWorldCorrelation>("other", &finder).isValid());
  EXPECT_EQ(finder.asked, "tfw .WLD ");
}

// inTurn lists the names in order of preference. With map.jpg beside map.jpeg, .jgw drops to the
// last place, since that name belongs to the neighbour first.
TEST_F(SideFiles, WorldFilesOfLongExtensionsHaveTheNamesThatOthersKnow) {
  struct {
    std::string image, neighbour;
    std::vector<char const*> inTurn;
  } const cases[] = {
      {"map.tiff", "", {".tfw", ".tiffw", ".tifw", ".wld"}},
      {"map.jpeg", "", {".jgw", ".jpegw", ".jpgw", ".jpew", ".wld"}},
      {"map.jpeg", "map.jpg", {".jpegw", ".jpgw", ".jpew", ".wld", ".jgw"}},
      {"MAP.TIFF", "MAP.tif", {".TIFFW", ".TIFW", ".WLD", ".TFW"}},
  };
  for (auto const& [image, neighbour, inTurn] : cases) {
    auto const pathOf = [&](char const* extension) {
      return folder_ / (image.substr(0, 3) + extension);
    };
    // The neighbour stays on disk for later cases, so the case of map.jpeg without one has to come
    // before it.
    if (!neighbour.empty()) writeFile(folder_ / neighbour, "");
    for (char const* const extension : inTurn)
      writeFile(pathOf(extension), "1\n0\n0\n-1\n10\n20\n");
    // All candidates exist at first. Removing the one that was found makes the next in the order
    // the expected answer.
    for (char const* const extension : inTurn) {
      Orvi::FileSpecifier file;
      found<FormatCodecWorldCorrelation>(image.c_str()).getFileSpecifier(file);
      EXPECT_EQ(file.path(), pathOf(extension)) << neighbour;
      std::filesystem::remove(pathOf(extension));
    }
  }
}

TEST_F(SideFiles, WorldFilesPlaceTheLowerLeftCorner) {
  // The corners are those that the program that wrote the file reports for the image.
  for (char const* const text :
       {" 30.0\r\n0.0\r\n0.0\r\n-30.0\r\n440735.0\r\n3751305.0\r\n",
        "\r\n30\r\n0\r\n \r\n0\r\n-30\r\n440735\r\n3751305\r\n",
        "30,0\n0,0\n0,0\n-30,0\n440735,0\n3751305,0\n"}) {
    // The three texts differ in line ends, blank lines and decimal commas, but stand for the same
    // numbers.
    writeFile(folder_ / "up.tfw", text);
    auto const up = read<FormatCodecWorldCorrelation>("up.tif");
    ASSERT_TRUE(up.isValid());
    // Half a pixel to the left gives 440735 - 15 = 440720. From the centre of the top row down to
    // the lower edge of row 100 it is 99.5 pixels, so 3751305 - 99.5 * 30 = 3748320.
    expectPlace(up, {440720, 3748320, 30, 30, 0});
  }

  // One column to the right moves by (c, s), one row down by (s, -c). The file lists these four
  // numbers first, then the centre of the upper left pixel.
  double const angle = 0.3, c = 2 * std::cos(angle), s = 2 * std::sin(angle);
  // The stream is a temporary, so it is flushed and closed at the end of this statement, before
  // the file is read. It writes six decimals, hence the wider tolerances below.
  std::ofstream(folder_ / "turned.tfw") << std::fixed << c << '\n'
                                        << s << '\n'
                                        << s << '\n'
                                        << -c << "\n1000\n5000\n";
  auto const turned = read<FormatCodecWorldCorrelation>("turned.tif");
  EXPECT_NEAR(placeOf(turned).rotation, angle, 1e-6);
  // The corner lies half a column back and 99.5 rows down from the stored centre, with both steps
  // turned by the angle.
  EXPECT_NEAR(placeOf(turned).x, 1000 - 0.5 * c + 99.5 * s, 1e-3);
  EXPECT_NEAR(placeOf(turned).y, 5000 - 0.5 * s - 99.5 * c, 1e-3);
}

TEST_F(SideFiles, WorldFilesReadBackWhatWasWrittenUnderAnyLocale) {
  // These locales write a decimal comma. If none of them is installed, the test goes on with the
  // locale it has.
  for (char const* name : {"de_DE.UTF-8", "de_DE.utf8", "fr_FR.UTF-8"})
    if (std::setlocale(LC_ALL, name)) break;
  // The angle 4.0 is beyond pi, so reading has to give angles up to a full turn rather than
  // negative ones. The last place has a coordinate far too large for an ordinary decimal number of
  // short length.
  for (Place const& place :
       {Place{1000, 5000, 2, 2, 0.3}, Place{-0.25, 1e-7, 0.5, 3, 4.0},
        Place{0, -1e300, 1, 1, 0}}) {
    FormatCodecWorldCorrelation written(specifier(folder_ / "out.png"));
    EXPECT_FALSE(written.isValid());
    setPlace(written, place);
    EXPECT_TRUE(written.isValid());
    // Writing needs the size too, to get from the lower left corner back to the centre of the
    // upper left pixel.
    written.setImageDimensions(100, 200);
    written.writeCorrelation();
    auto const text = testsupport::readFile(folder_ / "out.pgw");
    EXPECT_EQ(std::count(text.begin(), text.end(), ','), 0);
    auto const correlation = read<FormatCodecWorldCorrelation>("out.png");
    ASSERT_TRUE(correlation.isValid());
    // At 1e300 an absolute tolerance means nothing, so that case just has to remain valid.
    if (std::abs(place.y) < 1e10) expectPlace(correlation, place);
  }
  // The locale belongs to the whole process and would otherwise carry over into other tests.
  std::setlocale(LC_ALL, "C");
}

TEST_F(SideFiles, WorldFilesThatMakeNoSenseAreIgnored) {
  // The cases are an empty file, two numbers on one line, a line that is no number, and good
  // content padded to 32768 bytes.
  std::string const good = "1\n0\n0\n-1\n0\n0\n";
  std::string const cases[] = {"", "1 0\n0\n-1\n0\n0\n", "1\n0\nx\n-1\n0\n0\n",
                               good + std::string(32768 - good.size(), ' ')};
  for (std::string const& text : cases) {
    writeFile(folder_ / "a.tfw", text);
    EXPECT_FALSE(read<FormatCodecWorldCorrelation>("a.tif").isValid())
        << text.substr(0, 20);
  }
  // One byte less than the refused size still passes, which fixes the limit at 32767.
  writeFile(folder_ / "a.tfw", good + std::string(32767 - good.size(), ' '));
  EXPECT_TRUE(read<FormatCodecWorldCorrelation>("a.tif").isValid());
  auto empty = found<FormatCodecWorldCorrelation>("a.tif");
  // Without rows no lower left corner can be worked out, so even a good file gives no valid place.
  empty.setImageDimensions(0, 200);
  empty.readCorrelation();
  EXPECT_FALSE(empty.isValid());
}

TEST_F(SideFiles, AFailedWriteIsReportedAndKeepsTheOldFile) {
  // The folder does not exist, so the file cannot be created.
  FormatCodecWorldCorrelation lost(specifier(folder_ / "missing" / "a.tif"));
  setPlace(lost, {0, 0, 1, 1, 0});
  EXPECT_EQ(
      testsupport::typeThrownBy<Orvi::FileIOException>([&] { lost.writeCorrelation(); }),
      5);

  // No bit depth is set for this one, and writing fails with the same exception type. The old file
  // has to keep its three bytes, so the failure must not come after it was overwritten.
  writeFile(folder_ / "a.res", "old");
  FormatCodecResourceCorrelation depthless(specifier(folder_ / "a.tif"));
  setPlace(depthless, {0, 0, 1, 1, 0});
  EXPECT_EQ(testsupport::typeThrownBy<Orvi::FileIOException>(
                [&] { depthless.writeCorrelation(); }),
            5);
  EXPECT_EQ(testsupport::readFile(folder_ / "a.res").size(), 3u);
}

// --- Resource files

TEST_F(SideFiles, ResourceFilesReadBackWhatTheirVersionHolds) {
  // The bit depth selects the layout of the file: a palette colour and 288 bytes at 1 bit, an RGB
  // colour and 186 bytes at 8 bits.
  struct {
    int bitsPerPixel;
    DataModelAttributes::PixelType color;
    std::uintmax_t fileBytes;
  } const cases[] = {{1, DataModelAttributes::PixelPalette, 288},
                     {8, DataModelAttributes::PixelRgb, 186}};
  for (auto const& [bitsPerPixel, color, fileBytes] : cases) {
    FormatCodecResourceCorrelation written(specifier(folder_ / "a.tif"));
    written.setImageDimensions(100, 200);
    written.setImageBitsPerPixel(bitsPerPixel);
    written.setInsertionPoint(Orvi::Point3d(12.5, -7.0, 0.0));
    // The size is given as scale this time and the resolution is left alone, yet placeOf gives 2
    // for the product.
    written.setScale(Orvi::Vector2d(2.0, 2.0));
    Orvi::ImagePixel background(color);
    background.value[0] = 200;
    background.value[2] = 30;
    background.value[3] = color == DataModelAttributes::PixelRgb ? 255 : 0;
    if (color == DataModelAttributes::PixelPalette) background.value[2] = 0;
    EXPECT_TRUE(written.setColor(background));
    // A gray background is refused, and the colour set before must survive that, as the comparison
    // below shows.
    EXPECT_FALSE(written.setColor(Orvi::ImagePixel(DataModelAttributes::PixelGray)));
    written.writeCorrelation();
    EXPECT_EQ(std::filesystem::file_size(folder_ / "a.res"), fileBytes);

    auto const correlation = read<FormatCodecResourceCorrelation>("a.tif");
    // Starts with a different pixel type, so that getColor has to set the type as well as the
    // values.
    Orvi::ImagePixel read(DataModelAttributes::PixelData1);
    ASSERT_TRUE(correlation.getColor(read)) << bitsPerPixel;
    EXPECT_TRUE(read == background);
    expectPlace(correlation, {12.5, -7, 2, 2, 0});
  }
}

TEST_F(SideFiles, CutOrForeignResourceFilesAreIgnored) {
  for (int const bitsPerPixel : {1, 8}) {
    FormatCodecResourceCorrelation written(specifier(folder_ / "a.tif"));
    setPlace(written, {1, 2, 3, 3, 0});
    written.setImageBitsPerPixel(bitsPerPixel);
    written.writeCorrelation();
    // Taken before the loop overwrites the file with shortened copies.
    auto const whole = testsupport::readFile(folder_ / "a.res");
    // Tries prefixes of 0, 9, 18 and more bytes, short of the full length, so that cuts fall into
    // different parts of the record.
    for (std::size_t bytes = 0; bytes < whole.size(); bytes += 9) {
      writeFile(folder_ / "a.res", std::span(whole).first(bytes));
      EXPECT_FALSE(read<FormatCodecResourceCorrelation>("a.tif").isValid()) << bytes;
    }
    auto foreign = whole;
    // Where another program's record begins, or the number of entries.
    for (std::size_t i = 56; i < foreign.size(); ++i) foreign[i] ^= 0x55;
    writeFile(folder_ / "a.res", foreign);
    EXPECT_FALSE(read<FormatCodecResourceCorrelation>("a.tif").isValid());
  }
}

TEST(RecordLayouts, SwapNumbersInGroups) {
  // Two single bytes stay, three groups of two bytes are reversed, and then one group of four.
  // That makes 2 + 6 + 4 = 12 bytes, so the thirteenth must not change.
  char layout[] = "2c3(s)l";
  unsigned char record[] = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12};
  unsigned char const swapped[] = {0, 1, 3, 2, 5, 4, 7, 6, 11, 10, 9, 8, 12};
  unsigned char* cursor = record;
  auto* const start = reinterpret_cast<unsigned char*>(layout);
  // The result points behind the layout characters that were used, here 7, while the cursor moves
  // behind the 12 bytes of the record.
  EXPECT_EQ(CorrelationUtils::DecodeSequence(start, 1, &cursor), start + 7);
  EXPECT_EQ(cursor, record + 12);
  EXPECT_TRUE(std::equal(std::begin(record), std::end(record), swapped));
}

// --- Control points

TEST_F(SideFiles, ControlPointsGiveResolutionAndPlace) {
  // A line gives map x and y, then column and row of a pixel centre. In the second case 10.9 and
  // 10.2 count as 10, so 20 units over 10 pixels make a pixel size of 2. Column 0 is then centred
  // on x 0 and row 0 on y 100, which puts the corner at -1 and 100 - 99.5 * 2 = -99. A single
  // point gives no distance, and the size is 1. Without the comma between column and row a line is
  // no point.
  struct {
    char const* text;
    bool valid;
    Place place;
  } const cases[] = {
      {"!comment\n  TYPE x\n(1000, 2000) (0, 0)\r\n (1100,1900)(100,100) Label\n",
       true,
       {999.5, 1900.5, 1, 1, 0}},
      // No point in column or row 0; decimals are cut.
      {"(20,80) (10.9, 10.2)\n(40,60) (20, 20)", true, {-1, -99, 2, 2, 0}},
      {"(5, 7) (0, 0)\n", true, {4.5, 106.5, 1, 1, 0}},
      // Near the corners, and read off by hand.
      {"(500224,5399808) (112,96)\n(507780,5399790) (3890,105)\n"
       "(507762,5394180) (3881,2910)\n(500227,5394210) (113,2895)\n",
       true,
       {499999, 5399801, 2, 2, 0}},
      {"(5, 7) (0 0)\nnothing\n", false, {}},
  };
  // The same a.tab is overwritten for each case, so the image name can stay the same.
  for (auto const& [text, valid, place] : cases) {
    writeFile(folder_ / "a.tab", text);
    auto const correlation = read<FormatCodecTabCorrelation>("a.tif");
    ASSERT_EQ(correlation.isValid(), valid) << text;
    if (valid) expectPlace(correlation, place);
  }
}

// --- What codecs do with them

class Copies : public SideFiles {
 protected:
  /// The first place that side files tell, for an image of 100 rows and 200 columns.
  CodecSupport::Property placeOf(std::string const& image) {
    auto const found =
        CodecSupport::findSideFiles(codec_, specifier(folder_ / image), nullptr);
    // found() alone does not load content, and neither does findSideFiles, so the files are read
    // before a valid one is chosen.
    CodecSupport::readSideFiles(found.get(), 100, 200);
    return CodecSupport::firstValidCorrelation(found.get());
  }
  /// Whether the place is taken for an image of 200 columns. Writes the side files that
  /// it needs.
  bool write(Orvi::FormatCodecPropertyInterface const& place, std::string const& output,
             int rows = 100, int bits = 8) {
    // These are the side files that the output could have; choosePlace moves into kept what really
    // has to be written.
    auto const offered = CodecSupport::newSideFiles(codec_, specifier(folder_ / output));
    CodecSupport::PropertyList kept;
    bool const isTaken = CodecSupport::choosePlace(
        dynamic_cast<Orvi::FormatCodecCorrelation const&>(place), offered.get(), rows,
        200, bits, kept);
    // An empty list with isTaken true means that the files already on disk give the right place.
    hasWritten_ = kept.numProperties() > 0;
    CodecSupport::writeSideFiles(&kept, rows, 200, bits).takePlace();
    return isTaken;
  }

  bool hasWritten_ = false;
};

TEST_F(Copies, HaveTheirPlaceBesideThem) {
  // The centre (10.5, 99.5) with pixels of size 1 and 100 rows puts the lower left corner at (10,
  // 0), as expected of the copy.
  std::string const original = "1\n0\n0\n-1\n10.5\n99.5\n";
  writeFile(folder_ / "source.tfw", original);
  auto const given = placeOf("source.tif");
  EXPECT_TRUE(write(*given, "copy.png"));
  // The unchanged length shows that the copy did not write over the side file of its source.
  EXPECT_EQ(testsupport::readFile(folder_ / "source.tfw").size(), original.size());
  expectPlace(read<FormatCodecWorldCorrelation>("copy.png"), {10, 0, 1, 1, 0});

  // What the source holds itself goes into a world file.
  Orvi::FormatCodecGeoCorrelation inside;
  // This write goes to the same copy.png, so the world file from the first one has to be replaced.
  setPlace(inside, {7, 8, 2, 2, 0});
  EXPECT_TRUE(write(inside, "copy.png"));
  expectPlace(read<FormatCodecWorldCorrelation>("copy.png"), {7, 8, 2, 2, 0});

  // A client's own name for the file stays, whatever image it is given to.
  FormatCodecWorldCorrelation named(specifier(folder_ / "copy.png"));
  setPlace(named, {0, 0, 1, 1, 0});
  named.setWriteFileName(Orvi::StringBuffer(L"elsewhere"));
  // remove() returns true just when the file was there, so the second round proves that it was
  // written again and not left over.
  for (char const* const output : {"copy.png", "next.png"}) {
    EXPECT_TRUE(write(named, output));
    EXPECT_TRUE(std::filesystem::remove(folder_ / "elsewhere.pgw"));
  }

  // A stream has no side files.
  CodecSupport::PropertyList kept;
  EXPECT_FALSE(CodecSupport::choosePlace(inside, nullptr, 100, 200, 8, kept));
}

TEST_F(Copies, KeepWhatAResourceFileDoesNotHold) {
  // At 1 bit a resource file keeps a square, unturned pixel by itself. Unequal sides, a rotation
  // or 8 bits call for a world file in addition.
  struct {
    std::string name;
    int bits;
    Place place;
    bool needsWorldFile;
  } const cases[] = {
      {"square", 1, {7, 8, 2, 2, 0}, false},
      {"oblong", 1, {7, 8, 2, 3, 0}, true},
      {"turned", 1, {7, 8, 2, 2, 0.5}, true},
      {"deep", 8, {7, 8, 2, 2, 0}, true},
  };
  // The content does not matter; the file has to exist for the source to be found with it, and its
  // place is set by hand below.
  writeFile(folder_ / "source.res", "");
  for (auto const& [name, bits, place, needsWorldFile] : cases) {
    SCOPED_TRACE(name);
    FormatCodecResourceCorrelation source(codec_, specifier(folder_ / "source.tif"),
                                          nullptr);
    setPlace(source, place);
    EXPECT_TRUE(write(source, name + ".tif", 100, bits));
    EXPECT_EQ(std::filesystem::exists(folder_ / (name + ".tfw")), needsWorldFile);
    if (needsWorldFile)
      expectPlace(read<FormatCodecWorldCorrelation>((name + ".tif").c_str()), place);
    EXPECT_TRUE(std::filesystem::exists(folder_ / (name + ".res"))) << "for its colour";
  }
}

TEST_F(Copies, HaveTheirWorldFileInTheSpellingThatIsThere) {
  // The spelling of a file that is already there is kept; a new one follows the case of the
  // image's extension. A world file that belongs to a neighbour such as b.TIF or c.jpg is left
  // alone and another name is used. These names need a file system that tells upper from lower
  // case.
  struct {
    char const* output;
    std::vector<char const*> before;
    char const* written;
  } const cases[] = {
      {"MAP.TIF", {"MAP.tfw"}, "MAP.tfw"},
      {"NEW.TIF", {}, "NEW.TFW"},
      // As we once spelled it.
      {"OLD.TIF", {"OLD.TFw"}, "OLD.TFw"},
      {"scan", {}, "scan.wld"},
      {"PAGE", {"PAGE.WLD"}, "PAGE.WLD"},
      // That one is another picture's.
      {"b.tif", {"b.TIF", "b.TFW"}, "b.tfw"},
      {"c.jpeg", {"c.jpg", "c.jgw"}, "c.jpegw"},
      {"d.jpeg", {"d.jpgw"}, "d.jgw"},
  };
  Orvi::FormatCodecGeoCorrelation place;
  for (auto const& [output, before, written] : cases) {
    // The files beforehand are empty, so a size above zero later proves which of them was written.
    for (char const* const file : before) writeFile(folder_ / file, "");
    EXPECT_TRUE(write(place, output));
    EXPECT_GT(testsupport::readFile(folder_ / written).size(), 0u) << written;
  }
}

TEST_F(Copies, HaveSideFilesForAllWhoMaySeeThem) {
  using std::filesystem::perms;
  auto const rightsOf = [&](char const* name) {
    return std::filesystem::status(folder_ / name).permissions();
  };
  writeFile(folder_ / "plain.bmp", "");
  // old.bpw is a side file that already exists with narrow rights, whereas secret.bmp is an image
  // whose side file is yet to come.
  for (char const* const name : {"secret.bmp", "old.bpw"}) {
    writeFile(folder_ / name, "");
    std::filesystem::permissions(folder_ / name, perms::owner_read | perms::owner_write);
  }
  for (char const* const image : {"plain.bmp", "secret.bmp", "old.bmp"})
    EXPECT_TRUE(write(Orvi::FormatCodecGeoCorrelation(), image));
  // A new side file takes over the rights of its image, so nobody who can open the image lacks the
  // place, and a private image does not get a public side file.
  EXPECT_EQ(rightsOf("plain.bpw"), rightsOf("plain.bmp"));
  EXPECT_EQ(rightsOf("secret.bpw"), rightsOf("secret.bmp"));
  // old.bmp does not exist. The file that was there keeps its own narrow rights, which are the
  // same as those set for secret.bmp.
  EXPECT_EQ(rightsOf("old.bpw"), rightsOf("secret.bmp"));
}

TEST_F(Copies, AResourceFileMovesTheWorldFileThatWouldHideIt) {
  // The case without a world file has to come before the one that creates a.tfw, because files
  // stay in the folder between cases.
  std::pair<char const*, char const*> const cases[] = {
      {"a.tif", nullptr}, {"a.tif", "a.tfw"}, {"b.tif", "b.tiw"}, {"c.tiff", "c.tifw"}};
  for (auto const& [image, worldFile] : cases) {
    // This place, with its corner at (10, 0), differs from the one written below, so an outdated
    // world file would show.
    if (worldFile) writeFile(folder_ / worldFile, "1\n0\n0\n-1\n10.5\n99.5\n");
    FormatCodecResourceCorrelation place(specifier(folder_ / image));
    setPlace(place, {7, 8, 2, 2, 0});
    EXPECT_TRUE(write(place, image, 100, 1));
    EXPECT_TRUE(read<FormatCodecResourceCorrelation>(image).isValid());
    auto const world = read<FormatCodecWorldCorrelation>(image);
    // An existing world file must follow the new place, while none may appear where there was
    // none.
    ASSERT_EQ(world.isValid(), worldFile != nullptr) << image;
    if (worldFile) expectPlace(world, {7, 8, 2, 2, 0});
  }
}

TEST_F(Copies, AnImageLosesItsPlaceToNoOther) {
  // Describes the same place as the world file text below: pixel size 1 and the first pixel
  // centred on (0, 0).
  std::string const points = "(0, 0) (0, 0)\n(1, -1) (1, 1)\n";
  // a.jp2 would use a.j2w, the file that a.j2k may depend on. With 100 rows both images can share
  // it unchanged. With 50 rows the same corner at y -99.5 needs a first row at -99.5 + 49.5 = -50
  // instead of 0, which would move a.j2k, so the place is refused.
  struct {
    char const *source, *sideFile, *output;
    int rows;
    bool isTaken, isWritten;
  } const cases[] = {
      // "a.j2k" looks for "a.jkw", then for "a.j2w".
      {"a.j2k", "a.j2w", "a.jp2", 50, false, false},
      {"a.j2k", "a.j2w", "a.jp2", 100, true, false},
      {"a.j2k", "a.j2w", "link/a.jp2", 50, false, false},
      {"a.j2k", "a.j2w", "b.jp2", 50, true, true},
      {"a.j2k", "a.jkw", "a.jp2", 50, true, true},
      {"a.j2k", "a.tab", "a.jp2", 50, false, false},
      {"a.tif", "a.tfw", "a.tif", 50, true, true},
      {"a.tif", "a.tfw", "link/a.tif", 50, true, true},
      {"b.TIF", "b.TFW", "b.tif", 50, true, true},
      {"c.jpeg", "c.jgw", "c.jpg", 50, true, true},
      {"c.jpeg", "c.jpegw", "c.jpg", 50, true, true},
      // One that is gone needs no place: most formats are saved so.
      {"missing.bmp", "missing.bpw", "missing.bmp", 50, true, true},
  };
  // The link leads back to the same folder, so an output under link/ must be recognised as a
  // neighbour of the source although its path differs.
  std::filesystem::create_directory_symlink(folder_.path(), folder_ / "link");
  for (char const* const image : {"a.j2k", "a.tif", "b.TIF", "c.jpeg"})
    writeFile(folder_ / image, "");
  for (auto const& [source, sideFile, output, rows, isTaken, isWritten] : cases) {
    writeFile(folder_ / sideFile,
              std::string(sideFile).ends_with("tab") ? points : "1\n0\n0\n-1\n0\n0\n");
    // The source is read as 100 rows, whereas the output has the number of rows from the case.
    EXPECT_EQ(write(*placeOf(source), output, rows), isTaken)
        << sideFile << ' ' << output << ' ' << rows;
    EXPECT_EQ(hasWritten_, isWritten);
    // Removed so that the next case does not find this file first.
    std::filesystem::remove(folder_ / sideFile);
  }
}

// c.jpg takes over c.jgw, which c.jpeg had used until then, and c.jpeg must still give its old
// place, (10, 0) with pixels of size 1.
TEST_F(Copies, ATwinTakesTheSharedWorldFileAndLeavesThePlace) {
  for (char const* const image : {"c.jpeg", "c.jpg"}) writeFile(folder_ / image, "");
  writeFile(folder_ / "c.jgw", "1\n0\n0\n-1\n10.5\n99.5\n");
  FormatCodecWorldCorrelation place(specifier(folder_ / "c.jpg"));
  // The second round meets the files that the first one left, and must again move c.jpg without
  // touching the place kept for c.jpeg.
  for (double const left : {7.0, 9.0}) {
    setPlace(place, {left, 8, 2, 2, 0});
    EXPECT_TRUE(write(place, "c.jpg"));
    expectPlace(read<FormatCodecWorldCorrelation>("c.jpg"), {left, 8, 2, 2, 0});
    expectPlace(read<FormatCodecWorldCorrelation>("c.jpeg"), {10, 0, 1, 1, 0});
  }
}

}  // namespace
