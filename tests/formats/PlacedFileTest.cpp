/*
 * Checks where an image lies on the ground when world files and other side files, or the image
 * itself, tell its place. The fixture writes a 4 x 2 bitmap with a world file beside it at 100 and
 * another one at 200, so the left edge that a test reads shows which source was used. The first
 * tests read: they cover finders, copies of descriptors and files that change in between. The
 * later ones write copies, tiles and crops with properties taken from a source descriptor, then
 * open the results and compare their places.
 */
#include <gtest/gtest.h>
#include <sys/resource.h>

#include <chrono>
#include <filesystem>
#include <memory>
#include <string>
#include <tuple>

#include "core/file/FileReadDescriptor.h"
#include "core/file/FileWriteDescriptor.h"
#include "core/model/BitonalModel.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbModel.h"
#include "core/property/FormatCodecExternalCorrelation.h"
#include "core/property/FormatCodecGeoCorrelation.h"
#include "core/property/FormatCodecPropertySetIterator.h"
#include "core/session/ORVISession.h"
#include "formats/common/geo/FormatCodecWorldCorrelation.h"
#include "formats/JPEG2000/Jpeg2000Properties.h"
#include "formats/OrviFormatCodecLibrary.h"
#include "tests/support/Rows.h"
#include "tests/support/TableFinder.h"
#include "tests/support/Thrown.h"

// Places that side files give, as a host meets them.

namespace {

using namespace Orvi;
using namespace testsupport;
using Library = OrviFormatCodecLibrary;

// The caller owns the property that getProperty returns, and can use it after the descriptor is
// gone. The result is null if the file has no place.
template <typename Descriptor>
std::unique_ptr<FormatCodecCorrelation> placeOf(Descriptor const& file) {
  return std::unique_ptr<FormatCodecCorrelation>(dynamic_cast<FormatCodecCorrelation*>(
      file.getProperty(FormatCodecPropertyInterface::CorrelationProperty)));
}

/// The left edge of a frame, or -1 without a place.
double leftOf(FileReadDescriptor const& file) {
  // The places in these tests begin at 100 or further right, so -1 can't be mistaken for one.
  auto const place = placeOf(file);
  if (!place) return -1;
  Point3d corner;
  place->getInsertionPoint(corner);
  return corner.x;
}

class PlacedFile : public testing::Test {
 protected:
  PlacedFile() {
    FileWriteDescriptor target(Library::getFormatCodec(Library::Bmp));
    target.setFileSpecifier(specifier(folder_ / "map.bmp"));
    target.createImageFrame(RgbGrayModel(), {4, 2});
    // The rows are handed over with the call and are not deleted here.
    target.writeImageFrame(new MemoryRows({4, 2}, RgbGrayModel()));
    writeWorldFile("map.bpw", 100);
    writeWorldFile("other.bpw", 200);
  }
  // Gives pixels of 2 x 2 without rotation. The last two numbers are the centre of the upper left
  // pixel, so its left edge of 100 is written as 101. The centre at 50 puts the upper edge at 51
  // and, two rows below, the lower one at 47.
  void writeWorldFile(char const* name, int left) {
    writeFile(folder_ / name, "2\n0\n0\n-2\n" + std::to_string(left + 1) + "\n50\n");
  }

  // Must stay before map_, whose initializer needs the folder's path.
  TemporaryFolder const folder_;
  FileSpecifier map_ = specifier(folder_ / "map.bmp");
};

TEST_F(PlacedFile, IsFoundThroughTheClientsFinderOrBesideTheImage) {
  FileReadDescriptor const file(map_);
  EXPECT_EQ(leftOf(file), 100);
  EXPECT_EQ(leftOf(FileReadDescriptor(file)), 100);

  // The finder lives on the heap because the session gives it back at the end, to be deleted by
  // the test.
  auto* const finder = new TableFinder;
  ORVISession& session = *ORVISession::Session();
  std::unique_ptr<FindFileInterface> const before(session.setFindFileInterface(finder));
  // The table is still empty. The world file beside the image doesn't count, since the client's
  // finder takes the place of that search.
  EXPECT_EQ(leftOf(FileReadDescriptor(map_)), -1);
  finder->files["bpw"] = folder_ / "other.bpw";
  EXPECT_EQ(leftOf(FileReadDescriptor(map_)), 200);
  delete session.setFindFileInterface(nullptr);
}

TEST_F(PlacedFile, IsNotOpenedWithoutItsPlaceWhenTooManyFilesAreOpen) {
  // Other threads have the last ones just then.
  struct Busy : TableFinder {
    // Once the world file is found, the soft limit drops to 0, so the very next attempt to open a
    // file fails. The hard limit stays, or the soft one could not be raised again.
    bool findFile(ImageFormatCodec const& codec, FileSpecifier const& image,
                  StringBuffer const& extension, FileSpecifier& found) override {
      bool const isFound = TableFinder::findFile(codec, image, extension, found);
      rlimit const now{isFound ? 0 : before.rlim_cur, before.rlim_max};
      setrlimit(RLIMIT_NOFILE, &now);
      return isFound;
    }
    rlimit before;
  } finder;
  // Has to come before the finder is used, which takes its limits from here.
  getrlimit(RLIMIT_NOFILE, &finder.before);
  finder.files["bpw"] = folder_ / "other.bpw";
  auto const thrown = thrownBy([&] { FileReadDescriptor(map_, &finder); });
  // Restored before the result is checked, as the rest of the program needs to open files too.
  setrlimit(RLIMIT_NOFILE, &finder.before);
  EXPECT_TRUE(thrown);
}

TEST_F(PlacedFile, HasCopiesInTheSamePlace) {
  TableFinder finder;
  finder.files["bpw"] = folder_ / "other.bpw";
  FileReadDescriptor const file(map_, &finder);
  EXPECT_EQ(leftOf(FileReadDescriptor(file)), 200);
  // The image itself has not changed, so a copy keeps the place that was read at first and does
  // not look into the world file again.
  writeWorldFile("other.bpw", 300);
  EXPECT_EQ(leftOf(FileReadDescriptor(file)), 200);
}

TEST_F(PlacedFile, IsReadAgainAsAClientWroteIt) {
  FileReadDescriptor const file(map_);
  std::unique_ptr<FormatCodecPropertyInterface> const property(
      file.getProperty(FormatCodecPropertyInterface::CorrelationProperty));
  // The cast to a reference throws if the place does not come from a side file.
  auto& place = dynamic_cast<FormatCodecExternalCorrelation&>(*property);
  place.setInsertionPoint({300, 50, 0});
  // Writing and reading must convert between corner and pixel centre in opposite ways; otherwise
  // the edge would come back beside 300.
  place.writeCorrelation();
  place.readCorrelation();
  Point3d corner;
  place.getInsertionPoint(corner);
  EXPECT_EQ(corner.x, 300);
}

TEST_F(PlacedFile, StaysThereWhenItIsOnlyTouched) {
  TableFinder finder;
  finder.files["bpw"] = folder_ / "other.bpw";
  FileReadDescriptor file(map_, &finder);
  // Gives the image another time with the same content. The file beside it says 100, so 200 shows
  // that the copy still asks the finder it was opened with.
  std::filesystem::last_write_time(folder_ / "map.bmp", {});
  EXPECT_EQ(leftOf(FileReadDescriptor(file)), 200);
  delete file.read();
  EXPECT_EQ(leftOf(file), 200);
}

TEST_F(PlacedFile, IsCopiedWhileOthersTouchIt) {
  struct Touch : TableFinder {
    bool findFile(ImageFormatCodec const&, FileSpecifier const& image,
                  StringBuffer const&, FileSpecifier&) override {
      // Each search makes the image an hour newer, so it looks changed again as soon as the side
      // files have been sought.
      std::filesystem::last_write_time(
          image.path(), std::filesystem::file_time_type(std::chrono::hours(++hours)));
      return false;
    }
    int hours = 0;
  } finder;
  // Opened before the finder is installed, so that it has its side files already.
  FileReadDescriptor const file(map_);
  ORVISession& session = *ORVISession::Session();
  FindFileInterface* const before = session.setFindFileInterface(&finder);
  EXPECT_NO_THROW(FileReadDescriptor{file});
  EXPECT_EQ(finder.hours, 0);  // it has the side files of the other
  // Now the copy has to search again. If it repeated that until the time stood still, it would
  // never end, for every search moves the time.
  std::filesystem::last_write_time(folder_ / "map.bmp", {});
  EXPECT_NO_THROW(FileReadDescriptor{file});
  EXPECT_GT(finder.hours, 0);
  // The finder is a local object, so the session must let go of it before the test returns. The
  // checks above don't stop the test when they fail, and this line is reached.
  session.setFindFileInterface(before);
}

TEST_F(PlacedFile, HasANewPlaceWhenItIsWrittenOver) {
  TableFinder finder;
  finder.files["bpw"] = folder_ / "other.bpw";
  // Two views of one image: the first finds map.bpw by itself, the second is led to other.bpw by
  // its finder.
  FileReadDescriptor const beside(map_), elsewhere(map_, &finder);
  writeWorldFile("map.bpw", 300);
  writeWorldFile("other.bpw", 400);
  // New world files alone change nothing; the image has to change as well.
  EXPECT_EQ(leftOf(beside), 100);
  writeFile(folder_ / "map.bmp", readFile(folder_ / "map.bmp"));
  // The same bytes are written back, perhaps within one tick of the file system's clock, so the
  // time is set by hand to make the change certain.
  std::filesystem::last_write_time(folder_ / "map.bmp", {});
  EXPECT_EQ(leftOf(beside), 300);
  EXPECT_EQ(leftOf(elsewhere), 400);
  // Who can't read the pixels keeps what was told of the old ones.
  writeFile(folder_ / "map.bmp", "");
  EXPECT_EQ(leftOf(beside), 300);
  EXPECT_TRUE(thrownBy([&] { delete FileReadDescriptor(beside).read(); }));
}

// Square tiles of a square map have its proportions, as a smaller copy has.
TEST_F(PlacedFile, ASmallerCopyCoversTheSameGroundAndATileItsPart) {
  FileReadDescriptor const source(map_);
  // The source covers 8 x 4 units. Half the pixels over the same ground are 4 wide, and 24 columns
  // give 8 / 24 = 1/3. The cropped frame has other proportions and keeps pixels of 2. The tile has
  // the size of the half copy, and only its moved left edge tells them apart.
  struct Case {
    char const* name;
    Size size;
    double left, pixel;
  } const cases[] = {{"whole", {4, 2}, 100, 2},
                     {"half", {2, 1}, 100, 4},
                     {"large", {24, 12}, 100, 1.0 / 3},
                     {"cropped", {1, 2}, 100, 2},
                     {"tile", {2, 1}, 104, 2}};
  for (auto const& [format, extension] : {std::pair(Library::Tiff, ".tif"),
                                          {Library::Jpeg2000, ".jp2"},
                                          {Library::Png, ".png"}})
    for (auto const& [name, size, left, pixel] : cases) {
      SCOPED_TRACE(std::string(name) + extension);
      FileSpecifier const file = specifier(folder_ / (std::string(name) + extension));
      FileWriteDescriptor target(Library::getFormatCodec(format));
      target.setFileSpecifier(file);
      target.createImageFrame(RgbGrayModel(), size);
      target.setProperties(&source);
      // Only the tile gets a place of its own; the others must derive theirs from the properties
      // of the source.
      if (left != 100) {
        auto const place = placeOf(source);
        place->setInsertionPoint({left, 50.0, 0.0});
        target.setProperty(place.get());
      }
      ASSERT_EQ(target.writeImageFrame(new MemoryRows(size, RgbGrayModel())), 1);
      FileReadDescriptor const copy(file);
      EXPECT_EQ(leftOf(copy), left);
      Vector2d got;
      placeOf(copy)->getResolution(got);
      EXPECT_NEAR(got.x, pixel, 1e-9);
      EXPECT_NEAR(got.y, pixel, 1e-9);
    }
  // What was cut can have nearly the proportions of its source: tiles without the row and
  // the column that they share with their neighbours, and shortened strips.
  for (auto const& [whole, cut] :
       {std::pair(Size(24, 12), Size(23, 11)), std::pair(Size(10, 60), Size(10, 55))}) {
    // Writes a TIFF with the properties of another file and, unless it is null, a place set after
    // them.
    auto const write = [&](char const* name, Size size, FileReadDescriptor const& from,
                           FormatCodecCorrelation const* place) {
      FileSpecifier const file = specifier(folder_ / name);
      FileWriteDescriptor target(Library::getFormatCodec(Library::Tiff));
      target.setFileSpecifier(file);
      target.createImageFrame(RgbGrayModel(), size);
      target.setProperties(&from);
      if (place) target.setProperty(place);
      target.writeImageFrame(new MemoryRows(size, RgbGrayModel()));
      return file;
    };
    // The place is set explicitly to keep pixels of 2. Without it, a sheet of 24 x 12 would pass
    // for an enlarged copy of the 4 x 2 source, as in the case above.
    FileReadDescriptor const sheet(
        write("sheet.tif", whole, source, placeOf(source).get()));
    Vector2d got;
    placeOf(FileReadDescriptor(write("cut.tif", cut, sheet, nullptr)))
        ->getResolution(got);
    // Taken for a scaled copy, 23 columns over the 48 units of the sheet would give pixels of
    // about 2.09.
    EXPECT_NEAR(got.x, 2, 1e-9);
    EXPECT_NEAR(got.y, 2, 1e-9);
  }
}

// Sets each place that the target offers on the target again, as a host does that copies
// properties one by one. The list keeps ownership of what openProperty returns.
void giveBackPlaces(FileWriteDescriptor& file) {
  std::unique_ptr<FormatCodecPropertySetIterator> const list(
      file.newPropertySetIterator());
  for (list->start(); !list->endOfList(); list->step())
    if (dynamic_cast<FormatCodecCorrelation*>(list->openProperty()))
      file.setProperty(list->openProperty());
}

TEST_F(PlacedFile, HasTilesWhereTheFirstOnesOwnPlaceIsMovedTo) {
  FileReadDescriptor const source(map_);
  struct Case {
    Library::AvailableFormats format;
    char const* extension;
    DataModel const& model;
  };
  // The cases hold references to these models, which therefore have to outlive the loop.
  RgbGrayModel const grey;
  RgbModel const colours(24);
  BitonalModel const bits = BitonalModel::whiteBlack();
  for (auto const& [format, extension, model] : {Case{Library::Bmp, ".bmp", grey},
                                                 {Library::Tiff, ".tif", grey},
                                                 {Library::Png, ".png", grey},
                                                 {Library::Jfif, ".jpg", grey},
                                                 {Library::Jpeg2000, ".jp2", grey},
                                                 {Library::Targa, ".tga", colours},
                                                 {Library::Pcx, ".pcx", grey},
                                                 {Library::Cals, ".cal", bits}}) {
    SCOPED_TRACE(extension);
    std::unique_ptr<FormatCodecCorrelation> place;
    Point3d corner;
    auto const tile = [&](double left) {
      return specifier(folder_ / (std::to_string(left) + extension));
    };
    for (double const left : {104, 108}) {
      FileWriteDescriptor target(Library::getFormatCodec(format));
      target.setFileSpecifier(tile(left));
      target.createImageFrame(model, {2, 1});
      target.setProperties(&source);
      // Only the first tile asks for a place. The second gets the same object, moved, and must
      // still write to its own files.
      if (!place) {
        giveBackPlaces(target);
        place = placeOf(target);
        ASSERT_TRUE(place);
        bool const canNameSystem = format == Library::Tiff || format == Library::Jpeg2000;
        EXPECT_EQ(dynamic_cast<FormatCodecGeoCorrelation*>(place.get()) != nullptr,
                  canNameSystem);
        // The place still has the lower left corner of the source, 51 - 2 x 2 = 47, although the
        // tile has just one row.
        place->getInsertionPoint(corner);
        EXPECT_EQ(corner, Point3d(100, 47, 0));
      }
      place->setInsertionPoint({left, 50.0, 0.0});
      EXPECT_TRUE(target.setProperty(place.get()));
      ASSERT_EQ(target.writeImageFrame(new MemoryRows({2, 1}, model)), 1);
    }
    // Read in a second pass, after both tiles are written: had the second one written into the
    // world file of the first, the first would now lie at 108.
    for (double const left : {104, 108}) {
      auto const written = placeOf(FileReadDescriptor(tile(left)));
      ASSERT_TRUE(written);
      written->getInsertionPoint(corner);
      EXPECT_EQ(corner, Point3d(left, 50.0, 0.0));
      Vector2d pixel;
      written->getResolution(pixel);
      EXPECT_EQ(pixel, Vector2d(2, 2));
      FormatCodecCorrelation::Units units;
      written->getResolutionUnits(units);
      EXPECT_EQ(units, FormatCodecCorrelation::NoUnits);  // a world file tells none
    }
  }
  for (auto const& file : std::filesystem::directory_iterator(folder_.path()))
    EXPECT_NE(file.path().extension(), ".res");
}

TEST_F(PlacedFile, LiesWhereAnyImagesWorldFileSaysIfNothingElseDoes) {
  auto const leftmost = [&] {  // and the last, which counts when a host copies all
    FileReadDescriptor const file(map_);
    std::unique_ptr<FormatCodecPropertySetIterator> const list(
        file.newPropertySetIterator());
    // Each place in the list overwrites the corner, so the last one remains, and it has to agree
    // with the place that getProperty picks.
    Point3d corner;
    for (list->start(); !list->endOfList(); list->step())
      if (auto* const place = dynamic_cast<FormatCodecCorrelation*>(list->openProperty()))
        place->getInsertionPoint(corner);
    EXPECT_EQ(corner.x, leftOf(file));
    return corner.x;
  };
  // The world file made for bitmaps goes before the general one, which counts only when map.bpw is
  // gone.
  writeWorldFile("map.wld", 500);
  EXPECT_EQ(leftmost(), 100);
  std::filesystem::remove(folder_ / "map.bpw");
  EXPECT_EQ(leftmost(), 500);
  // The table goes before map.wld, which is still there. The edge lies half a unit left of the
  // point given for pixel (0, 0).
  writeFile(folder_ / "map.tab", "(300.5, 50) (0, 0)\n");
  EXPECT_EQ(leftmost(), 300);

  FileWriteDescriptor target(Library::getFormatCodec(Library::Tiff));
  target.setFileSpecifier(specifier(folder_ / "map.tif"));
  target.createImageFrame(RgbGrayModel(), {4, 2});
  FormatCodecGeoCorrelation place;
  place.setInsertionPoint({700, 50, 0});
  place.setHorizontalEPSGCode(32632);
  target.setProperty(&place);
  target.writeImageFrame(new MemoryRows({4, 2}, RgbGrayModel()));
  // Leaves map.wld as the only rival from the earlier steps. It says 500, but the place written
  // with the TIFF wins.
  std::filesystem::remove(folder_ / "map.tab");
  map_ = specifier(folder_ / "map.tif");
  EXPECT_EQ(leftmost(), 700);
}

TEST_F(PlacedFile, IsNotMovedByACopyWithTheSameWorldFile) {
  TableFinder finder;
  // The source's world file has the very name that the target's will have, so a moved place
  // written for the copy would move the source too.
  finder.files["bpw"] = folder_ / "copy.pgw";
  writeWorldFile("copy.pgw", 200);
  FileReadDescriptor const source(map_, &finder);
  FileWriteDescriptor target(Library::getFormatCodec(Library::Png));
  target.setFileSpecifier(specifier(folder_ / "copy.png"));
  target.createImageFrame(RgbGrayModel(), {4, 2});
  target.setProperties(&source);
  auto const place = placeOf(target);
  // An unchanged place is accepted, as it would leave the shared file as it is.
  EXPECT_TRUE(target.setProperty(place.get()));
  place->setInsertionPoint({300, 50, 0});
  EXPECT_FALSE(target.setProperty(place.get()));
  // This place belongs to another image, yet setting it would change the same shared file, and so
  // it is refused as well.
  FormatCodecWorldCorrelation ofATile(specifier(folder_ / "tile.png"));
  ofATile.setInsertionPoint({300, 50, 0});
  EXPECT_FALSE(target.setProperty(&ofATile));
  target.writeImageFrame(new MemoryRows({4, 2}, RgbGrayModel()));
  EXPECT_EQ(leftOf(FileReadDescriptor(map_, &finder)), 200);
}

/// Properties of one frame each: a plain place, and the world file that it offers.
using NewPlace = std::unique_ptr<FormatCodecCorrelation> (*)(FileWriteDescriptor&);

// Has nothing from the target, neither a file nor a coordinate system; the parameter only serves
// the common signature.
std::unique_ptr<FormatCodecCorrelation> plainPlace(FileWriteDescriptor&) {
  return std::make_unique<FormatCodecCorrelation>();
}

// Returns a copy, since the list owns the original and ends with this function. The search has no
// end test, so the target must offer a world file.
std::unique_ptr<FormatCodecCorrelation> ownWorldFile(FileWriteDescriptor& file) {
  std::unique_ptr<FormatCodecPropertySetIterator> const list(
      file.newPropertySetIterator());
  while (!dynamic_cast<FormatCodecWorldCorrelation*>(list->openProperty())) list->step();
  return std::make_unique<FormatCodecWorldCorrelation>(
      dynamic_cast<FormatCodecWorldCorrelation&>(*list->openProperty()));
}

TEST_F(PlacedFile, LiesWhereItsLastPlaceSays) {
  Jpeg2000Correlation const jpeg2000({.lowerLeft = {100.0, 50.0, 0.0}, .cell = {2, 2}});
  FormatCodecGeoCorrelation geo;
  geo.setInsertionPoint({100, 50, 0});
  geo.setResolutionUnits(FormatCodecCorrelation::Metres);
  geo.setHorizontalEPSGCode(32633);
  // The same geographic place goes to formats that can store its code and to Bmp, which can't.
  std::tuple<Library::AvailableFormats, char const*, FormatCodecCorrelation const*> const
      cases[] = {{Library::Tiff, ".tif", &geo},
                 {Library::Jpeg2000, ".jp2", &geo},
                 {Library::Jpeg2000, ".jp2", &jpeg2000},
                 {Library::Bmp, ".bmp", &geo}};
  for (auto const& [format, extension, place] : cases)
    for (NewPlace const newPlace : {plainPlace, ownWorldFile}) {
      SCOPED_TRACE(extension);
      // The callback runs between the creation of the frame and its writing, when properties are
      // taken. Both kinds of new place use the same names, so an earlier file is removed first.
      auto const write = [&](std::string const& name, auto setPlace) {
        std::filesystem::remove(folder_ / name);
        FileWriteDescriptor target(Library::getFormatCodec(format));
        target.setFileSpecifier(specifier(folder_ / name));
        target.createImageFrame(RgbGrayModel(), {4, 2});
        setPlace(target);
        target.writeImageFrame(new MemoryRows({4, 2}, RgbGrayModel()));
      };
      write(std::string("whole") + extension,
            [&](auto& target) { target.setProperty(place); });
      FileReadDescriptor const source(
          specifier(folder_ / ("whole" + std::string(extension))));
      ASSERT_EQ(leftOf(source), 100);
      write(std::string("crop") + extension, [&](auto& target) {
        // The order matters: the source's place at 100 comes in with its properties, and the one
        // set afterwards has to replace it.
        target.setProperties(&source);
        auto const cropped = newPlace(target);
        cropped->setInsertionPoint({300, 50, 0});
        EXPECT_TRUE(target.setProperty(cropped.get()));
      });
      FileReadDescriptor const crop(
          specifier(folder_ / ("crop" + std::string(extension))));
      EXPECT_EQ(leftOf(crop), 300);
      std::unique_ptr<FormatCodecPropertyInterface> const read(
          crop.getProperty(FormatCodecPropertyInterface::CorrelationProperty));
      // Stays 0 if the place that was read has no code to offer.
      int code = 0;
      if (auto const* const own = dynamic_cast<FormatCodecGeoCorrelation*>(read.get()))
        own->getHorizontalEPSGCode(code);
      // The new place names no code, so 32633 can only come from the source's properties: moving
      // the crop must not lose the coordinate system.
      EXPECT_EQ(code, place == &geo && format != Library::Bmp ? 32633 : 0);
    }
}

}  // namespace
