/*
 * Runs the converter as a separate process on small images in a temporary folder and reads the
 * results back with the library. A test makes its source, through make from a Picture or from
 * bytes written by hand, then calls convert and checks pixels, density or place on the map with
 * the expect helpers. convert returns the refusal and keeps the remarks of a successful run in
 * notes_, which therefore belong to the latest call. The pixel checks assume one layout: ink in
 * the upper left, paper in the other corners.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "core/file/FileWriteDescriptor.h"
#include "core/model/BitonalModel.h"
#include "core/model/ColorTable.h"
#include "core/model/ConvertRows.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbGrayModel16i.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbModel16i.h"
#include "core/model/RgbPaletteModel.h"
#include "core/property/FormatCodecDensity.h"
#include "core/property/FormatCodecGeoCorrelation.h"
#include "core/property/FormatCodecPropertySetIterator.h"
#include "examples/support/Host.h"
#include "examples/support/Paper.h"
#include "examples/support/Pixels.h"
#include "examples/support/Properties.h"
#include "formats/JPEG2000/Jpeg2000Properties.h"
#include "formats/PNG/PngProperties.h"
#include "formats/TIFF/TiffHandle.h"
#include "formats/TIFF/TiffPrivateTag.h"
#include "tests/formats/NITF/NITFMaker.h"
#include "tests/support/Rows.h"
#include "tests/support/TemporaryFolder.h"

// The program `convert`, from each kind of pixels into each format that is written.

namespace {

using namespace Orvi;
using namespace testsupport;
using testing::AllOf;
using testing::HasSubstr;
using testing::Not;
using Bytes = std::vector<std::uint8_t>;
using Property = FormatCodecPropertyInterface;
using Density = FormatCodecDensity;
using Place = FormatCodecCorrelation;

// The world file below depends on the height: the upper edge lies at 2000 + 48 * 3 = 2144, and the
// centre of the first pixel half a pixel lower, at 2142.5.
Size const size(64, 48);
/// Pixels of 2 by 3, and the lower left corner at 1000, 2000.
constexpr std::string_view worldFile = "2\n0\n0\n-3\n1001\n2142.5\n";

RgbColor const black(0, 0, 0), white(255, 255, 255), red(255, 0, 0), blue(0, 0, 255);
RgbColor const paleRed(255, 127, 127);  // red with an alpha of 128 on white paper

/// Ink in its upper left quarter, paper elsewhere.
struct Picture {
  char const* name;
  char const* extension;
  DataModel::DataModelType type;
  RgbColor ink, paper;
  // Extensions of the formats that must refuse this picture, in one string for isAmong.
  std::string_view refusedBy;
};

std::unique_ptr<DataModel> modelOf(Picture const& picture) {
  // Paper has index 0 and ink index 1, which is what rowsOf writes. Black is a third entry for the
  // palette; the bitonal model takes just two.
  RgbColor const colors[] = {picture.paper, picture.ink, black};
  switch (picture.type) {
    case DataModel::TypeBitonal:
      return std::make_unique<BitonalModel>(2, colors);
    case DataModel::TypeRgbPalette:
      return std::make_unique<RgbPaletteModel>(3, colors);
    case DataModel::TypeRgbGray:
      return std::make_unique<RgbGrayModel>();
    default:
      // Translucent ink needs the alpha that comes with 32 bits.
      return std::make_unique<RgbModel>(picture.ink.alpha() == 255 ? 24 : 32);
  }
}

host::Rows rowsOf(Picture const& picture) {
  auto const model = modelOf(picture);
  Bytes pixels;
  for (int y = 0; y < size.height; ++y)
    for (int x = 0; x < size.width; ++x) {
      // For bitonal pictures one byte stands for 8 pixels and is written at the first of them.
      // That works because the ink ends at pixel 32, a multiple of 8.
      bool const isInk = x < size.width / 2 && y < size.height / 2;
      RgbColor const color = isInk ? picture.ink : picture.paper;
      if (picture.type == DataModel::TypeRgb)
        for (int i = 0; i < 4; ++i) pixels.push_back(color.byte(i));
      else if (picture.type == DataModel::TypeRgbGray)
        pixels.push_back(color.byte(0));
      else if (picture.type == DataModel::TypeRgbPalette)
        pixels.push_back(isInk);
      else if (x % 8 == 0)
        pixels.push_back(isInk ? 255 : 0);
    }
  return std::make_unique<MemoryRows>(size, *model, pixels);
}

Picture const scan{"Scan", "tif", DataModel::TypeBitonal, black, white, "dem"};
Picture const photo{"Rgb", "bmp", DataModel::TypeRgb, red, blue, "cal dem pcx"};

// A plain substring search; it works because none of the extensions used here is part of another.
bool isAmong(std::string_view extension, std::string_view all) {
  return all.find(extension) != all.npos;
}

class Convert : public testing::Test {
 protected:
  std::string path(std::string const& name) const { return folder_ / name; }

  void make(std::string const& name, Picture const& picture, Vector2d density,
            Property const* more = nullptr) {
    FileWriteDescriptor target(&host::codecFor(name));
    ASSERT_TRUE(target.setFileSpecifier(host::specifier(path(name))));
    host::Rows rows = rowsOf(picture);
    // The frame has to exist before properties are set, and these are set before the pixels are
    // written. writeImageFrame then takes the rows over.
    target.createImageFrame(*rows->dataModel(), size);
    host::keepTransparency(target, *rows->dataModel());
    if (auto const own = host::propertyOf<Density>(target, Property::DensityProperty)) {
      // Where units per inch aren't accepted, the values are given per centimetre: 200 / 2.54 is
      // about 78.7.
      double const inch = own->setUnits(Density::PerInch) ? 1 : 2.54;
      own->setValues(density.x / inch, density.y / inch);
      target.setProperty(own.get());
    }
    if (more) target.setProperty(more);
    ASSERT_GT(target.writeImageFrame(rows.release()), 0);
  }

  /// Why it refuses; empty when it doesn't. What it says of a new file is in `notes_`.
  std::string convert(std::string const& from, std::string const& to,
                      std::string const& newSize = "") {
    // The messages go to a folder of their own, so this list changes only through what the program
    // writes. After a refusal it must be the same as before, with no partial file left.
    auto const before = files();
    std::string const command = "'" CONVERT "' '" + path(from) + "' '" + path(to) + "' " +
                                newSize + " 2>'" + (messages_ / "said").string() + "'";
    int const status = std::system(command.c_str());
    Bytes const said = readFile(messages_ / "said");
    std::string const text(said.begin(), said.end());
    // 0 means success and 1 a refusal. A crash gives some other status and fails here.
    EXPECT_TRUE(WIFEXITED(status) && WEXITSTATUS(status) <= 1) << text;
    notes_ = status == 0 ? text : "";
    if (status == 0) return "";
    EXPECT_EQ(files(), before);
    // A refusal has to begin with the path of the file it is about, and a "::" would mean that a
    // C++ name got into the text.
    EXPECT_TRUE(text.starts_with(path(from) + ": ") || text.starts_with(path(to) + ": "))
        << text;
    EXPECT_THAT(text, Not(HasSubstr("::")));
    return text;
  }

  template <typename Kind = Place>
  std::unique_ptr<Kind> placeOf(std::string const& name) {
    // Finds the first property of the wanted class, or null. The clone belongs to the caller and
    // outlives the iterator and the descriptor.
    FileReadDescriptor const file(host::specifier(path(name)));
    std::unique_ptr<FormatCodecPropertySetIterator> const all(
        file.newPropertySetIterator());
    for (all->start(); !all->endOfList(); all->step())
      if (auto const* const place = dynamic_cast<Kind*>(all->openProperty()))
        return std::unique_ptr<Kind>(static_cast<Kind*>(place->clone()));
    return nullptr;
  }

  /// The same ground, whatever the number of pixels.
  void expectPlace(std::string const& name, int reduction = 1) {
    // Fewer pixels on the same ground are larger: with a reduction of 2 they measure 4 by 6, while
    // the corner stays at 1000, 2000.
    auto const place = placeOf(name);
    ASSERT_TRUE(place);
    Point3d corner;
    Vector2d pixel;
    place->getInsertionPoint(corner);
    place->getResolution(pixel);
    EXPECT_NEAR(corner.x, 1000, 1e-6);
    EXPECT_NEAR(corner.y, 2000, 1e-6);
    EXPECT_NEAR(pixel.x, 2 * reduction, 1e-6);
    EXPECT_NEAR(pixel.y, 3 * reduction, 1e-6);
  }

  void expectDensity(std::string const& name, double perInch) {
    FileReadDescriptor const file(host::specifier(path(name)));
    auto const density = host::propertyOf<Density>(file, Property::DensityProperty);
    ASSERT_TRUE(density);
    double x = 0, y = 0;
    Density::Units units = Density::AspectRatio;
    density->getValues(x, y);
    density->getUnits(units);
    // Files may store either unit; 78.74 per centimetre times 2.54 is 200 per inch again.
    double const inch = units == Density::PerCentimetre ? 2.54 : 1;
    EXPECT_NEAR(x * inch, perInch, 0.1);
    EXPECT_NEAR(y * inch, perInch, 0.1);
  }

  void expectPixels(std::string const& name, Size wanted, RgbColor ink, RgbColor paper) {
    FileReadDescriptor file = host::open(path(name));
    host::Rows rows = host::withTransparency(host::upright(file), file);
    ASSERT_EQ(rows->size(), wanted);
    // Asked of the file's own model, before the conversion to RgbModel. Without alpha the fourth
    // byte is ignored and the pixel counts as opaque.
    bool const hasAlpha = Orvi::isTransparent(*rows->dataModel());
    Bytes const pixels = collectRows(convertRows(rows, RgbModel()));
    // The points lie two pixels in from the corners, away from edges that scaling or JPEG may
    // blur. Even at 32 by 24 the ink covers 16 by 12 pixels, so 2, 2 is ink and the other three
    // are paper.
    for (int const y : {2, wanted.height - 3})
      for (int const x : {2, wanted.width - 3}) {
        auto const* const got = &pixels[4 * (y * wanted.width + x)];
        RgbColor const color = x == 2 && y == 2 ? ink : paper;
        constexpr int jpegLoss = 12;
        for (int i = 0; i < 3; ++i)
          EXPECT_NEAR(got[i], color.byte(i), jpegLoss) << x << ", " << y;
        EXPECT_NEAR(hasAlpha ? got[3] : 255, color.alpha(), 1) << x << ", " << y;
      }
  }

  std::optional<double> noDataOf(std::string const& name) {
    return TiffVoidDataProperty::valueIn(
        TiffHandle::open(host::specifier(path(name)))->get());
  }

  std::string notes_;

 private:
  // A directory is listed in no fixed order; the set makes two listings comparable.
  std::set<std::filesystem::path> files() const {
    return {std::filesystem::directory_iterator(folder_.path()), {}};
  }

  TemporaryFolder const folder_, messages_;
};

class EveryWriter : public Convert, public testing::WithParamInterface<Picture> {};

TEST_P(EveryWriter, KeepsWhatItCanHoldOrRefuses) {
  Picture const& picture = GetParam();
  std::string const own = picture.extension, source = "source." + own;
  make(source, picture, {200, 200});
  // A world file is named after the first and third letter of the extension: "tif" gives "tfw" and
  // "png" gives "pgw".
  writeFile(path(std::string("source.") + own[0] + own[2] + 'w'), worldFile);

  for (std::string const format :
       {"bmp", "cal", "dds", "dem", "jp2", "jpeg", "pcx", "png", "tga", "tif"})
    for (int const reduction : {1, 2}) {
      std::string const name = format + std::to_string(reduction) + "." + format;
      SCOPED_TRACE(name);
      // "32x24" halves both sides of the 64 by 48 source; without a size the pixels stay as they
      // are.
      std::string const refusal = convert(source, name, reduction == 2 ? "32x24" : "");
      // Works both ways: a listed format that converts fails just as an unlisted one that refuses.
      ASSERT_EQ(!refusal.empty(), isAmong(format, picture.refusedBy)) << refusal;
      if (!refusal.empty()) continue;

      RgbColor ink = picture.ink;
      // The formats not listed here lose the alpha, so translucent red must come out mixed with
      // white paper.
      if (!isAmong(format, "dds png tga tif") && ink.alpha() != 255) ink = paleRed;
      expectPixels(name, {size.width / reduction, size.height / reduction}, ink,
                   picture.paper);
      // Half as many pixels on the same paper halve the density, from 200 to 100. The formats
      // named in these two lines are left out of the respective check.
      if (!isAmong(format, "dds jp2 tga")) expectDensity(name, 200 / reduction);
      if (format != "dds") expectPlace(name, reduction);
    }
}

// The names become part of the test names, where GoogleTest allows no spaces or dashes.
INSTANTIATE_TEST_SUITE_P(
    Convert, EveryWriter,
    testing::Values(
        scan, photo,
        Picture{"BitsWithWhiteSet", "png", DataModel::TypeBitonal, white, black, "dem"},
        Picture{"Grey", "jpg", DataModel::TypeRgbGray, {64, 64, 64}, white, "cal dem"},
        Picture{"Palette", "tif", DataModel::TypeRgbPalette, red, blue, "cal dem"},
        Picture{"PaletteWithAlpha", "png", DataModel::TypeRgbPalette, red.withAlpha(128),
                blue, "cal dem"},
        Picture{"Rgba", "png", DataModel::TypeRgb, red.withAlpha(128), blue,
                "cal dem pcx"}),
    [](auto const& info) { return info.param.name; });

TEST(Paper, ShowsThroughByTheAlpha) {
  // An alpha of 128 leaves 127 parts of white, so red becomes 255, 127, 127; an alpha of 0 leaves
  // plain white. All four models describe these same two pixels.
  RgbColor const colors[] = {red.withAlpha(128), black.withAlpha(0)};
  Bytes const bytes{255, 0, 0, 128, 0, 0, 0, 0};
  Bytes deep;
  // Doubling a byte gives the same value in 16 bits: 0x80 becomes 0x8080, and either byte order
  // reads it alike.
  for (auto const byte : bytes) deep.insert(deep.end(), {byte, byte});
  struct Case {
    std::shared_ptr<DataModel> model;
    Bytes pixels;
  };
  for (auto const& [model, pixels] :
       {Case{std::make_shared<RgbModel>(), bytes},
        Case{std::make_shared<RgbModel16i>(64), deep},
        Case{std::make_shared<RgbPaletteModel>(2, colors), {0, 1}},
        Case{std::make_shared<BitonalModel>(2, colors), {0x40}}}) {
    host::Rows rows =
        host::onPaper(std::make_unique<MemoryRows>(Size(2, 1), *model, pixels));
    EXPECT_FALSE(Orvi::isTransparent(*rows->dataModel()));
    EXPECT_EQ(collectRows(convertRows(rows, RgbModel())),
              (Bytes{255, 127, 127, 255, 255, 255, 255, 255}))
        << model->dataModelType();
  }
}

TEST_F(Convert, ScaledBitsKeepTheirColours) {
  make("bits.bmp", scan, {200, 200});
  Bytes file = readFile(path("bits.bmp"));
  // A BMP file starts with 14 bytes of file header and 40 of image header, so the colours begin at
  // 54.
  constexpr int palette = 54;  // of blue, green, red and a spare byte
  // Either colour may come first. The entry whose blue is 0 is black, and setting that byte to 255
  // turns the ink blue; the second entry starts 4 bytes later.
  bool const isInkFirst = file[palette] == 0;
  file[palette + (isInkFirst ? 0 : 4)] = 255;
  writeFile(path("bits.bmp"), file);
  for (char const* name : {"mixed.png", "picked.pcx"}) {
    ASSERT_EQ(convert("bits.bmp", name, "32x24"), "");
    expectPixels(name, {32, 24}, blue, white);
  }
}

TEST_F(Convert, ScaledDitheringKeepsItsTone) {
  // Alternating 0xAA and 0x55 makes a chessboard of single pixels. A block of 2 by 2 holds two
  // black and two white ones, so at half the size the whole image must be a mid grey.
  Bytes checks;
  for (int y = 0; y < size.height; ++y)
    checks.insert(checks.end(), size.width / 8, y % 2 ? 0x55 : 0xAA);
  host::write(std::make_unique<MemoryRows>(size, BitonalModel::whiteBlack(), checks),
              path("checks.tif"), nullptr);
  ASSERT_EQ(convert("checks.tif", "small.png", "32x24"), "");
  expectPixels("small.png", {32, 24}, {128, 128, 128}, {128, 128, 128});
}

TEST_F(Convert, LightLinesSurviveInAFaxThatGetsSmaller) {
  Bytes negative(size.width / 8 * size.height, 0xFF);
  // Row 4 starts at byte 4 * 8 = 32, and 0xF7 clears the bit of pixel 4. At half the size this is
  // pixel 2, 2, the one expectPixels takes for ink. It must stay white although three of its four
  // source pixels are black.
  negative[4 * size.width / 8] = 0xF7;  // a white pixel at 4, 4
  host::write(std::make_unique<MemoryRows>(size, BitonalModel::whiteBlack(), negative),
              path("negative.tif"), nullptr);
  ASSERT_EQ(convert("negative.tif", "small.cal", "32x24"), "");
  expectPixels("small.cal", {32, 24}, white, black);
}

TEST_F(Convert, APaletteIsNotWidenedForAlphasThatGetLost) {
  // Fully transparent red can't be kept in BMP and shows the white paper instead. This only
  // changes a colour of the palette, so the file must still have one.
  make("a.png", {"", "", DataModel::TypeRgbPalette, red.withAlpha(0), blue, ""}, {1, 1});
  ASSERT_EQ(convert("a.png", "b.bmp"), "");
  expectPixels("b.bmp", size, white, blue);
  EXPECT_EQ(
      FileReadDescriptor(host::specifier(path("b.bmp"))).dataModel()->dataModelType(),
      DataModel::TypeRgbPalette);
}

TEST_F(Convert, PixelsBeyondThePaletteAreTransparentOrBlack) {
  for (int const transparent : {4, 255}) {
    // Red and three more colours. Codes of 9 bits: clear, 0, `transparent`, end.
    Bytes gif{'G', 'I', 'F', '8', '9', 'a', 2, 0, 1, 0, 0x81, 0, 0, 255};
    // 13 bytes of header and four colours of 3 bytes make 25; the zeros added here complete red
    // and form three blacks.
    gif.resize(25);
    // The third code starts at bit 18, so its lower 6 bits go to the top of the third byte and the
    // rest to the fourth, where the 8 is the first bit of the end code. For 4 this gives 16 and 8,
    // for 255 it gives 252 and 11.
    int const low = transparent << 2 & 255, high = transparent >> 6 | 8;
    std::vector<int> const extension{'!', 0xF9, 4, 1, 0, 0, transparent, 0};
    std::vector<int> const image{',', 0, 0, 0, 0, 2,   0,    1, 0,  // 2 x 1 pixels
                                 0,   8, 5, 0, 1, low, high, 8, 0, ';'};
    for (auto const& part : {extension, image})
      gif.insert(gif.end(), part.begin(), part.end());
    writeFile(path("a.gif"), gif);
    for (std::string const name : {"a.png", "a.tif"}) {
      // Both passes write the same names; without this the second could read the result of the
      // first.
      std::filesystem::remove(path(name));
      ASSERT_EQ(convert("a.gif", name), "");
      FileReadDescriptor file = host::open(path(name));
      host::Rows rows = host::upright(file);
      EXPECT_EQ(collectRows(convertRows(rows, RgbModel())),
                (Bytes{255, 0, 0, 255, 0, 0, 0, 0}));
    }
  }
}

TEST_F(Convert, CalsTakesAFaxOnlyWithSquarePixels) {
  // 200 by 100 per inch makes pixels twice as high as wide. Doubling the rows from 48 to 96 brings
  // both directions to 200, and the format accepts the image.
  make("fax.tif", scan, {200, 100});
  EXPECT_THAT(convert("fax.tif", "flat.cal"), HasSubstr("square"));
  ASSERT_EQ(convert("fax.tif", "tall.cal", "64x96"), "");
  expectDensity("tall.cal", 200);
}

TEST_F(Convert, SignedHeightsStayNumbersAndGetNoPlaceOfTheirOwn) {
  writeFile(path("a.hdr"),
            "BYTEORDER I\nLAYOUT BIL\nNROWS 1\nNCOLS 4\nNBANDS 1\nNBITS 16\n"
            "PIXELTYPE SIGNEDINT\n");
  // Low byte first, these are -1, 1, -32768 and 256, so a reader that took them for unsigned or
  // swapped the bytes would be noticed.
  Bytes const heights{0xFF, 0xFF, 1, 0, 0, 0x80, 0, 1};
  writeFile(path("a.bil"), heights);
  for (char const* name : {"b.dds", "b.png"})
    EXPECT_THAT(convert("a.bil", name), HasSubstr("numbers"));
  ASSERT_EQ(convert("a.bil", "b.tif"), "");
  FileReadDescriptor file(host::specifier(path("b.tif")));
  EXPECT_TRUE(DataModel::isSigned(file.dataModel()->dataType()));
  EXPECT_EQ(collectRows(host::Rows(file.read())), heights);
  EXPECT_FALSE(placeOf("b.tif"));
}

TEST_F(Convert, TheClassesOfAGridStayNumbersInTiff) {
  std::filesystem::copy(TEST_DATA_FOLDER "/BAIGrid", path("soil"));
  ASSERT_EQ(convert("soil/hdr.adf", "soil.tif", "8x2"), "");
  FileReadDescriptor file = host::open(path("soil.tif"));
  auto const* const palette = dynamic_cast<RgbPaletteModel const*>(file.dataModel());
  ASSERT_TRUE(palette);
  EXPECT_EQ(palette->nearestColorIndex(red), 200);
  // The source is scaled, yet no value between 200 and 255 appears: class numbers are picked, not
  // mixed. 255 marks the cells without data, as the next check confirms.
  EXPECT_EQ(collectRows(host::upright(file)),
            (Bytes{200, 200, 200, 200, 200, 200, 200, 200,  //
                   200, 200, 200, 200, 255, 255, 255, 255}));
  EXPECT_EQ(noDataOf("soil.tif"), 255);
}

TEST_F(Convert, AnUnsignedPadValueIsNotNegative) {
  // The only pixel equals the pad value 65535, which would be -1 if its 16 bits were read as
  // signed.
  nitftest::Image const image{.rows = 1,
                              .columns = 1,
                              .bits = 16,
                              .compression = "NM",
                              .data = nitftest::masked({"\xFF\xFF"}, false, 16, 65535)};
  writeFile(path("a.ntf"), nitftest::File{{image}}.bytes());
  ASSERT_EQ(convert("a.ntf", "a.tif"), "");
  EXPECT_EQ(noDataOf("a.tif"), 65535);
}

TEST_F(Convert, GapsInAPhotoDoNotBarMixing) {
  std::string checks;
  // A chessboard of 16 and 240 averages 128 at half the size. The pad value 0 doesn't occur among
  // these pixels, so it must not keep them from being mixed.
  for (int i = 0; i < 16 * 16; ++i) checks += (i / 16 + i) % 2 ? '\xF0' : '\x10';
  nitftest::Image const image{.rows = 16,
                              .columns = 16,
                              .compression = "NM",
                              .data = nitftest::masked({checks}, false, 8, 0)};
  writeFile(path("a.ntf"), nitftest::File{{image}}.bytes());
  ASSERT_EQ(convert("a.ntf", "a.png", "8x8"), "");
  expectPixels("a.png", {8, 8}, {128, 128, 128}, {128, 128, 128});
}

TEST_F(Convert, MixedBitsHaveMoreSignificantOnes) {
  make("a.png", {"", "", DataModel::TypeBitonal, black, white, ""}, {1, 1});
  // Unscaled black and white need fewer bits than the PNG stores, and the file says so. Scaled
  // ones become real greys, so the property must be missing; *size == 0 is true for the empty
  // size.
  for (char const* const size : {"", "32x24"}) {
    std::string const name = std::string("b") + size + ".png";
    ASSERT_EQ(convert("a.png", name, size), "");
    FileReadDescriptor const file = host::open(path(name));
    std::unique_ptr<FormatCodecPropertySetIterator> const all(
        file.newPropertySetIterator());
    bool isFound = false;
    for (all->start(); !all->endOfList(); all->step())
      isFound |= dynamic_cast<PngGraySignificantBits*>(all->openProperty()) != nullptr;
    EXPECT_EQ(isFound, *size == 0);
  }
}

TEST_F(Convert, WhatIsLeftBehindIsSaid) {
  RgbGrayModel16i const deep(DataModel::DataUnsignedGray, 16);
  FileWriteDescriptor pages(&host::codecFor("a.tif"));
  pages.setFileSpecifier(host::specifier(path("a.tif")));
  // Two pages of 16 bits lose something twice on the way to PNG: the second page and the lower
  // bits. Both must be mentioned.
  for (int page = 1; page <= 2; ++page) {
    pages.createImageFrame(deep, size);
    ASSERT_EQ(pages.writeImageFrame(new MemoryRows(size, deep)), page);
  }
  // Completes the file before another process reads it, as the descriptor itself lives until the
  // end of the test.
  pages.closeFile();
  ASSERT_EQ(convert("a.tif", "a.png"), "");
  EXPECT_THAT(notes_, AllOf(HasSubstr("2 frames"), HasSubstr("8 bits")));
  ASSERT_EQ(convert("a.png", "b.tif"), "");
  EXPECT_EQ(notes_, "");
  // The bands are frames too, of which the first one has its colours.
  writeFile(path("a.hdr"), "LAYOUT BIP\nNROWS 1\nNCOLS 1\nNBANDS 3\nNBITS 8\n");
  writeFile(path("a.bip"), "abc");
  ASSERT_EQ(convert("a.bip", "c.tif"), "");
  EXPECT_EQ(notes_, "");
}

TEST_F(Convert, DamageIsToldInWords) {
  // The header announces 4 * 300 = 1200 numbers, but three follow.
  writeFile(path("a.asc"),
            "ncols 4\nnrows 300\nxllcorner 0\nyllcorner 0\ncellsize 1\n1 2 3");
  make("whole.png", photo, {1, 1});
  Bytes png = readFile(path("whole.png"));
  // The closing chunk of a PNG has 12 bytes, so cutting 40 removes more than the end mark.
  png.resize(png.size() - 40);
  writeFile(path("a.png"), png);
  // The complaint must name the source, not the file that was being written.
  EXPECT_THAT(convert("a.asc", "b.tif"), HasSubstr("a.asc: damaged"));
  for (char const* const to : {"b.bmp", "b.jp2", "b.jpg", "b.png", "b.tga", "b.tif"})
    EXPECT_THAT(convert("a.png", to), HasSubstr("a.png: damaged"));
}

struct System {
  int code;
  Place::Units units;
};

// Uses the corner and pixel size of worldFile, so expectPlace fits files made with either.
FormatCodecGeoCorrelation placeIn(System system) {
  FormatCodecGeoCorrelation place;
  place.setInsertionPoint({1000, 2000, 0});
  place.setResolution({2, 3});
  place.setHorizontalEPSGCode(system.code);
  place.setResolutionUnits(system.units);
  return place;
}

TEST_F(Convert, AWorldFileDoesNotDisplaceTheFilesOwnPlace) {
  auto const place = placeIn({32633, Place::Metres});
  make("a.tif", photo, {200, 200}, &place);
  // Contradicts the place inside the TIFF on purpose: had it won, the corner and the pixel size
  // would differ from what expectPlace wants.
  writeFile(path("a.tfw"), "1\n0\n0\n-1\n5\n5\n");
  ASSERT_EQ(convert("a.tif", "b.png"), "");
  expectPlace("b.png");
}

TEST_F(Convert, TheWorldFileOfTheSourceStaysItsOwn) {
  writeFile(path("a.hdr"), "LAYOUT BIP\nNROWS 2\nNCOLS 2\nNBANDS 1\nNBITS 8\n");
  writeFile(path("a.bip"), "abcd");
  // By the naming rule "bip" and "bmp" both lead to "bpw", so a.bmp would need the very file that
  // describes a.bip. The source's file must stay untouched and the lost place be mentioned; b.bmp
  // has no such clash and gets its place without a remark.
  writeFile(path("a.bpw"), worldFile);
  ASSERT_EQ(convert("a.bip", "a.bmp", "1x1"), "");
  EXPECT_THAT(notes_, HasSubstr("place on the map"));
  Bytes const kept = readFile(path("a.bpw"));
  EXPECT_EQ(std::string(kept.begin(), kept.end()), worldFile);
  ASSERT_EQ(convert("a.bip", "b.bmp", "1x1"), "");
  EXPECT_EQ(notes_, "");
}

TEST_F(Convert, TheCoordinateSystemGoesFromTiffToJp2AndBack) {
  for (System const system : {System{32633, Place::Metres},
                              {2263, Place::SurveyFeet},
                              {4326, Place::Degrees},
                              {4269, Place::Degrees}}) {
    std::string const name = std::to_string(system.code);
    SCOPED_TRACE(name);
    auto const given = placeIn(system);
    make(name + ".tif", photo, {200, 200}, &given);
    ASSERT_EQ(convert(name + ".tif", name + ".jp2"), "");
    // The way back also halves the image, so the pixel size must double while the code and the
    // units stay.
    ASSERT_EQ(convert(name + ".jp2", name + "b.tif", "32x24"), "");
    expectPlace(name + "b.tif", 2);
    auto const place = placeOf<FormatCodecGeoCorrelation>(name + "b.tif");
    ASSERT_TRUE(place);
    System got{};
    place->getHorizontalEPSGCode(got.code);
    place->getResolutionUnits(got.units);
    EXPECT_EQ(got.code, system.code);
    EXPECT_EQ(got.units, system.units);
  }
}

TEST_F(Convert, ASlantedMapIsNotStraightened) {
  Jpeg2000Correlation const slanted({.cell = {2, 3}, .skew = 0.25});
  make("a.jp2", photo, {}, &slanted);
  // These formats can't express the skew, so they must refuse instead of dropping it silently.
  for (char const* name : {"b.bmp", "b.tga"})
    EXPECT_NE(convert("a.jp2", name), "") << name;
  for (auto const& [from, to] : {std::pair("a.jp2", "b.jp2"), {"a.jp2", "b.tif"}}) {
    ASSERT_EQ(convert(from, to), "");
    auto const place = placeOf(to);
    // The cast to a reference throws if the place is of another class, which fails the test.
    EXPECT_NEAR(dynamic_cast<GeoTiffPlace&>(*place).skew(), 0.25, 1e-9) << to;
  }
}

}  // namespace
