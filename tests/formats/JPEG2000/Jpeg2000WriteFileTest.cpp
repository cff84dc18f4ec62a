/*
 * Checks what the JPEG 2000 codec writes: pixels, compression, boxes, and the place on the map. A
 * test calls begin for a fresh file_ and frame_, hands over properties with set, and calls write,
 * which feeds rows of noise to the codec. The result is read back through the codec or, for
 * places, through Jp2Image, which shows what is inside a.jp2 itself. A place ends up either there
 * or in the world file a.j2w, and many tests check which of the two it is. The order of the set
 * calls matters, since a later property can replace an earlier one.
 */
#include "formats/JPEG2000/Jpeg2000WriteFile.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "core/file/FileReadDescriptor.h"
#include "core/property/FormatCodecTransparency.h"
#include "formats/common/CodecSupport.h"
#include "formats/common/RowIteratorBase.h"
#include "formats/JPEG2000/Jp2Image.h"
#include "formats/JPEG2000/Jpeg2000FormatCodec.h"
#include "tests/formats/JPEG2000/Jp2TestFiles.h"
#include "tests/support/FullDisk.h"
#include "tests/support/Rows.h"
#include "tests/support/SessionTest.h"
#include "tests/support/Thrown.h"

namespace {

using namespace jp2test;
using namespace Orvi;
using testsupport::readFile;
using testsupport::specifier;
using Correlation = FormatCodecCorrelation;
using Type = Jpeg2000CompressionType;

template <typename Call>
int failureOf(Call call) {
  return testsupport::typeThrownBy<FormatCodecException>(call);
}

/// The hardest there is to compress.
class Noise : public CodecSupport::RowIteratorBase {
 public:
  // stopsAt is the row at which incrementRowPointer returns false, which makes the writer give up.
  // The default -1 is not reached by counting up, so such rows don't stop the writer.
  Noise(Size size, int pixelBytes, int stopsAt = -1)
      : RowIteratorBase(size.height, size.width, size.width * pixelBytes),
        stopsAt_(stopsAt) {}

  // The row number is passed to randomBytes, so a test can produce the same bytes again and
  // compare them with what it reads.
  void getRow(DataBuffer* row) override {
    std::ranges::copy(testsupport::randomBytes(rowBytes_, currentRow_), row->dataPtr());
  }
  bool incrementRowPointer() override { return ++currentRow_ != stopsAt_; }

 private:
  int const stopsAt_;
};

class Jpeg2000Writing : public testsupport::SessionTest {
 protected:
  // Removes a.jp2 first, because writing over an existing file throws. A world file is left alone,
  // so tests that write several times have to remove it themselves.
  void begin(Size size = {40, 30}, int pixelBytes = 1) {
    std::filesystem::remove(path_);
    file_.reset(codec_.writeImage());
    file_->setFileName(specifier(path_));
    frame_.reset(file_->newWriteImageFileFrameInterface());
    frame_->setDimensions(size.height, size.width);
    frame_->setDataModel(pixelBytes == 1 ? DataModelAttributes::TypeRgbGray
                                         : DataModelAttributes::TypeRgb);
    frame_->setBitsUsedPerPixel(8 * pixelBytes);
  }
  // Expects the property to be accepted. Tests of a refusal call setProperty directly.
  void set(FormatCodecPropertyInterface const& property) {
    EXPECT_TRUE(frame_->setProperty(&property));
  }
  // The rows are taken by value, so a new try starts with an iterator of its own. Their size has
  // to fit the one given to begin, and the defaults of both agree.
  int write(Noise rows = {{40, 30}, 1}) {
    return file_->writeImageFileFrame(frame_.get(), &rows);
  }
  // Opens the file anew and ignores a world file, so an empty result means that a.jp2 itself holds
  // no place.
  std::optional<Jp2GeoReference> placeWritten() {
    return Jp2Image::open(specifier(path_))->readGeoReference();
  }
  // Looks for a.j anywhere in the name, so a.jp2, a.j2w and leftover files with longer names such
  // as a.jp2.x are counted alike.
  auto numFiles() {
    return std::ranges::count_if(
        std::filesystem::directory_iterator(folder_.path()), [](auto const& entry) {
          return entry.path().filename().string().find("a.j") != std::string::npos;
        });
  }

  Jpeg2000FormatCodec const codec_{};
  std::filesystem::path const path_ = folder_ / "a.jp2", world_ = folder_ / "a.j2w";
  std::unique_ptr<WriteImageFileInterface> file_;
  std::unique_ptr<WriteImageFileFrameInterface> frame_;
};

TEST_F(Jpeg2000Writing, LosesNothingAtAnySize) {
  // Several sizes lie just beyond a power of two, such as 33, 1025 and 2049, where a division into
  // blocks or tiles would leave a remainder of one.
  for (Size const size :
       {Size(1, 1), {2, 31}, {33, 32}, {1025, 3}, {5, 2049}, {1030, 1025}})
    for (int const pixelBytes : {1, 4}) {
      begin(size, pixelBytes);
      ASSERT_EQ(write({size, pixelBytes}), 1) << size.width;
      FileReadDescriptor file(specifier(path_), &codec_);
      std::unique_ptr<RowProviderInterface> const rows(file.read());
      ASSERT_EQ(rows->size(), size);
      DataBuffer row(rows->bytesPerRow());
      for (int y = 0; y < size.height; ++y) {
        Bytes expected = testsupport::randomBytes(size.width * pixelBytes, y);
        // The fourth byte is noise when it is written but is not kept; it comes back as 255. With
        // one byte per pixel the loop doesn't run.
        for (int x = 0; pixelBytes == 4 && x < size.width; ++x) expected[4 * x + 3] = 255;
        rows->getNextRow(row);
        ASSERT_TRUE(std::equal(expected.begin(), expected.end(), row.dataPtr()))
            << size.width << ' ' << y;
      }
    }
}

TEST_F(Jpeg2000Writing, SaysThatItTakesNoAlpha) {
  begin({40, 30}, 4);
  FormatCodecTransparency const alpha(FormatCodecTransparency::AlphaChannel);
  EXPECT_FALSE(frame_->setProperty(&alpha));
}

TEST_F(Jpeg2000Writing, HasTheBoxesThatOtherProgramsWrite) {
  begin();
  write();
  Bytes const ours = readFile(path_), theirs = bytesOf("degrees.jp2");
  // Signature box 12 bytes, file type box 20, and header box 8 + 22 + 15 = 45 make 77. The header
  // includes the picture's size, so begin's default has to match that of the sample.
  std::size_t const headerEnd = 77;
  EXPECT_EQ(Bytes(ours.begin(), ours.begin() + headerEnd),
            Bytes(theirs.begin(), theirs.begin() + headerEnd));
  // The next box starts with its length, which has to reach exactly to the end of the file:
  // nothing may stand between header and picture when no place was set.
  EXPECT_EQ(CodecSupport::loadBig<std::uint32_t>(&ours[headerEnd]),
            ours.size() - headerEnd);
}

TEST_F(Jpeg2000Writing, ReachesTheChosenRatio) {
  for (auto const& [type, ratio] :
       {std::pair(Type::High, 4), {Type::Medium, 10}, {Type::Low, 25}}) {
    begin({400, 300}, 4);
    set(Jpeg2000Compression(type));
    ASSERT_EQ(write({{400, 300}, 4}), 1);
    // Three bytes per pixel count, as the fourth isn't stored: 360000 in all, so Type::High should
    // give about 90000 bytes and Type::Low about 14400. Noise hardly shrinks without loss, so the
    // size shows that the ratio is being enforced.
    EXPECT_NEAR(400.0 * 300 * 3 / std::filesystem::file_size(path_), ratio, ratio * 0.1);
  }
}

struct SystemCase {
  char const* name;
  char const *datum, *projection;
  // The defaults below copy this and the two texts, so these members have to be declared before
  // them.
  Correlation::Units units;
  // As they come back, where that differs.
  Correlation::Units unitsRead = units;
  char const *datumRead = datum, *projectionRead = projection;
};

class Jpeg2000Systems : public Jpeg2000Writing,
                        public testing::WithParamInterface<SystemCase> {};

TEST_P(Jpeg2000Systems, ComeBackWithThePlace) {
  SystemCase const& system = GetParam();
  // The datum is set before the place and the projection after it, so the place must not discard a
  // text on either side.
  begin();
  set(Jpeg2000StringProperty(AsciiStringBuffer(system.datum),
                             Jpeg2000StringProperty::Datum));
  Jpeg2000Correlation correlation;
  correlation.setInsertionPoint({12, 34, 0});
  // The cell is resolution times scale: 0.5 * 2 = 1 across and 0.25 * 2 = 0.5 up.
  correlation.setResolution({0.5, 0.25});
  correlation.setScale({2, 2});
  correlation.setRotation(0.3);
  correlation.setResolutionUnits(system.units);
  set(correlation);
  set(Jpeg2000StringProperty(AsciiStringBuffer(system.projection),
                             Jpeg2000StringProperty::Projection));
  ASSERT_EQ(write(), 1);

  auto const place = placeWritten();
  ASSERT_TRUE(place);
  EXPECT_NEAR(place->lowerLeft.x, 12, 1e-9);
  EXPECT_NEAR(place->lowerLeft.y, 34, 1e-9);
  EXPECT_NEAR(place->cell.x, 1, 1e-12);
  EXPECT_NEAR(place->cell.y, 0.5, 1e-12);
  EXPECT_NEAR(place->rotation, 0.3, 1e-12);
  EXPECT_EQ(place->units, system.unitsRead);
  EXPECT_EQ(place->datum, system.datumRead);
  EXPECT_EQ(place->projection, system.projectionRead);
  // One file means that no world file was written, even where the units differ from the system's.
  // A Jpeg2000Correlation goes inside regardless, unlike the FormatCodecGeoCorrelation further
  // down.
  EXPECT_EQ(numFiles(), 1);
}

INSTANTIATE_TEST_SUITE_P(
    Jpeg2000, Jpeg2000Systems,
    testing::Values(
        SystemCase{"None", "RAW", "RAW", Correlation::NoUnits, Correlation::Metres},
        SystemCase{"DatumAlone", "WGS84", "RAW", Correlation::Metres},
        SystemCase{"DegreesAlone", "RAW", "RAW", Correlation::Degrees,
                   Correlation::Degrees, "RAW", "GEODETIC"},
        SystemCase{"Geographic", "EPSG:4258", "GEODETIC", Correlation::NoUnits,
                   Correlation::Degrees},
        SystemCase{"GeographicByName", "Mars 2000", "GEODETIC", Correlation::Degrees},
        SystemCase{"FeetUnderACodeInMetres", "WGS84", "EPSG:32632", Correlation::Feet},
        SystemCase{"CodeImpliesDatumAndUnits", "Other", "EPSG:2263", Correlation::NoUnits,
                   Correlation::Feet, "EPSG:4269"},
        SystemCase{"Names", "AGD66", "TMAMG55", Correlation::Metres},
        SystemCase{"NameOnACode", "EPSG:4267", "EPSG:999999", Correlation::Feet}),
    [](auto const& info) { return info.param.name; });

TEST_F(Jpeg2000Writing, AMirroredImageStaysInItsPlace) {
  // Finds the corner opposite to lowerLeft by turning the picture's diagonal. For the cell (2, -3)
  // without rotation that is (12 + 80, 34 - 90) = (92, -56).
  auto const upperRightOf = [](Jp2GeoReference const& place) {
    double const x = 40 * place.cell.x, y = 30 * place.cell.y;
    double const cos = std::cos(place.rotation), sin = std::sin(place.rotation);
    return Point2d(place.lowerLeft.x + x * cos - y * sin,
                   place.lowerLeft.y + x * sin + y * cos);
  };
  for (Vector2d const& cell : {Vector2d(2, -3), {-2, 3}, {-2, -3}})
    for (double const rotation : {0.0, 0.3}) {
      Jp2GeoReference const given{
          .lowerLeft = {12.0, 34.0, 0.0}, .cell = cell, .rotation = rotation};
      auto const read = Jp2GeoReference::fromGeoTiff(given.toGeoTiff({40, 30}), {40, 30});
      ASSERT_TRUE(read);
      SCOPED_TRACE(testing::Message() << cell.x << ' ' << cell.y << ' ' << rotation);
      EXPECT_NEAR(read->lowerLeft.x, 12, 1e-9);
      EXPECT_NEAR(read->lowerLeft.y, 34, 1e-9);
      EXPECT_LT(upperRightOf(*read).distance(upperRightOf(given)), 1e-9);
      // The cell may come back in another form as long as the corners agree: (2, -3) covers the
      // same ground as (-2, 3) turned by 180 degrees, whose height is positive.
      EXPECT_GT(read->cell.y, 0);
    }
}

TEST_F(Jpeg2000Writing, FeetAreSurveyFeetWhereTheSystemHasThose) {
  for (auto const& [projection, unit] :
       {std::pair("EPSG:2263", 9003), {"EPSG:2222", 9002}}) {
    // The units are Feet both times, so the difference in the key has to come from the projection.
    Bytes const tags =
        Jp2GeoReference{.units = Correlation::Feet, .projection = projection}.toGeoTiff(
            {1, 1});
    Bytes key{0x04, 0x0c, 0, 0, 1, 0, 0, 0};  // ProjLinearUnitsGeoKey, one value
    // The last two bytes of the key are its value, stored low byte first like the rest of it.
    CodecSupport::storeLittle<std::uint16_t>(&key[6], unit);
    EXPECT_NE(std::search(tags.begin(), tags.end(), key.begin(), key.end()), tags.end())
        << projection;
  }
}

TEST_F(Jpeg2000Writing, OtherCorrelationsGoToAWorldFileThatNoBoxHides) {
  // The plain correlation comes last and replaces the JPEG 2000 one, so the file must not keep a
  // place that would win over the world file when read.
  begin();
  set(Jpeg2000Correlation());
  set(Correlation());
  ASSERT_EQ(write(), 1);
  EXPECT_FALSE(placeWritten());
  // Proves that the world file was written, and clears it away so that the count at the end of the
  // second part can be 1.
  EXPECT_TRUE(std::filesystem::remove(world_));

  begin();
  set(Correlation());
  set(Jpeg2000StringProperty(AsciiStringBuffer("WGS84"), Jpeg2000StringProperty::Datum));
  // Drops both the place and the datum, so neither a box nor a world file may follow.
  frame_->resetProperties();
  ASSERT_EQ(write(), 1);
  EXPECT_FALSE(placeWritten());
  EXPECT_EQ(numFiles(), 1);
}

TEST_F(Jpeg2000Writing, OtherPlacesGoIntoTheFileInTheUnitsOfAKnownSystem) {
  struct {
    int code;
    Correlation::Units units;
    bool isInside;
  } const cases[] = {
      {32632, Correlation::Metres, true},    {32632, Correlation::Feet, false},
      {2263, Correlation::SurveyFeet, true}, {4258, Correlation::Degrees, true},
      {2263, Correlation::Feet, true},        // as JP2 files call them all
      {4258, Correlation::ArcSeconds, true},  // as degrees
      {32767, Correlation::Metres, false},   {0, Correlation::Metres, false}};
  // A place goes inside when its code is known and its units suit that system; otherwise it goes
  // beside the file. 32632 is in metres, so feet send it to the world file.
  for (auto const& [code, units, isInside] : cases) {
    SCOPED_TRACE(testing::Message() << code << ' ' << units);
    FormatCodecGeoCorrelation place;
    place.setInsertionPoint({12, 34, 0});
    place.setHorizontalEPSGCode(code);
    place.setResolutionUnits(units);
    begin();
    set(place);
    ASSERT_EQ(write(), 1);
    ASSERT_EQ(placeWritten().has_value(), isInside);
    // remove returns whether there was a world file, so this checks that the place went to just
    // one of the two, and it clears the folder for the next round.
    EXPECT_EQ(std::filesystem::remove(world_), !isInside);
    // Where the place is outside there is no code to read, and the comparison is of the code with
    // itself.
    EXPECT_EQ(isInside ? placeWritten()->code : code, code);
  }
}

TEST_F(Jpeg2000Writing, TheTextsOfASystemWinOverTheCodeOfItsPlaceOnly) {
  // The same place set again keeps the projection text, so 25832 wins over 32632. A place with
  // another code, 32633, is a new system and makes the text void.
  FormatCodecGeoCorrelation place;
  place.setHorizontalEPSGCode(32632);
  begin();
  set(place);
  set(Jpeg2000StringProperty(AsciiStringBuffer("EPSG:25832"),
                             Jpeg2000StringProperty::Projection));
  set(place);
  ASSERT_EQ(write(), 1);
  EXPECT_EQ(placeWritten()->code, 25832);

  begin();
  set(place);
  set(Jpeg2000StringProperty(AsciiStringBuffer("EPSG:25832"),
                             Jpeg2000StringProperty::Projection));
  place.setHorizontalEPSGCode(32633);
  set(place);
  ASSERT_EQ(write(), 1);
  EXPECT_EQ(placeWritten()->code, 32633);

  // In other units than the system's a world file has to do.
  begin();
  set(place);
  place.setResolutionUnits(Correlation::Feet);
  set(place);
  ASSERT_EQ(write(), 1);
  EXPECT_FALSE(placeWritten());
}

TEST_F(Jpeg2000Writing, ATileCanBeginWhereTheSystemDoes) {
  // A corner at zero has to replace the old (-4, 8) and not pass for a corner that was left unset.
  for (int const code : {0, 32632}) {  // beside the file, and inside
    FormatCodecGeoCorrelation place;
    place.setInsertionPoint({-4, 8, 0});
    place.setHorizontalEPSGCode(code);
    begin();
    set(place);
    std::unique_ptr<FormatCodecPropertyInterface> const property(
        frame_->getProperty(FormatCodecPropertyInterface::CorrelationProperty));
    auto& own = dynamic_cast<Correlation&>(*property);
    own.setInsertionPoint({});
    set(own);
    std::unique_ptr<FormatCodecPropertyInterface> const again(
        frame_->getProperty(FormatCodecPropertyInterface::CorrelationProperty));
    Point3d corner;
    dynamic_cast<Correlation&>(*again).getInsertionPoint(corner);
    EXPECT_EQ(corner, Point3d()) << code;
  }
}

TEST_F(Jpeg2000Writing, ABlankPlaceThatComesBackMovesNothing) {
  begin();
  // Asked for before the place is set, so its list holds blank values. Setting them back
  // afterwards must not wipe out the place, although a corner deliberately set to zero does count
  // in the test above.
  std::unique_ptr<FormatCodecPropertySetIterator> const asked(
      frame_->newPropertySetIterator());
  FormatCodecGeoCorrelation place;
  place.setInsertionPoint({12, 34, 0});
  place.setHorizontalEPSGCode(32632);
  set(place);
  for (asked->start(); !asked->endOfList(); asked->step()) set(*asked->openProperty());
  ASSERT_EQ(write(), 1);
  EXPECT_EQ(placeWritten()->lowerLeft, Point3d(12, 34, 0));
}

TEST_F(Jpeg2000Writing, ASystemIsToldWithThePlaceOrNotAtAll) {
  Jpeg2000StringProperty const datum(AsciiStringBuffer("WGS84"),
                                     Jpeg2000StringProperty::Datum);
  // A datum without a place leaves nothing in the file. With a plain correlation it draws the
  // place inside, where that correlation alone would have gone to a world file.
  begin();
  set(datum);
  ASSERT_EQ(write(), 1);
  EXPECT_FALSE(placeWritten());

  begin();
  Correlation place;
  place.setInsertionPoint({12, 34, 0});
  set(place);
  set(datum);
  ASSERT_EQ(write(), 1);
  ASSERT_TRUE(placeWritten());
  EXPECT_EQ(placeWritten()->lowerLeft, Point3d(12, 34, 0));
  EXPECT_EQ(placeWritten()->datum, "WGS84");
}

TEST_F(Jpeg2000Writing, APlaceWhoseWorldFileIsAnotherImagesGoesIntoTheFile) {
  auto const source = specifier(folder_ / "a.j2k");
  testsupport::writeFile(folder_ / "a.j2k", "");
  // The name a.j2w serves a.j2k and would serve a.jp2 as well, so writing the place there would
  // overwrite the other picture's file.
  testsupport::writeFile(world_, "2\n0\n0\n-2\n101\n899\n");
  auto const found = CodecSupport::findSideFiles(codec_, source, nullptr);
  CodecSupport::readSideFiles(found.get(), 60, 80);
  begin();
  set(*CodecSupport::firstValidCorrelation(found.get()));
  ASSERT_EQ(write(), 1);
  ASSERT_TRUE(placeWritten());
  EXPECT_EQ(placeWritten()->cell, Vector2d(2, 2));
  // The world file gives the centre of the upper left pixel, (101, 899). Left is 101 - 1 = 100,
  // the top 899 + 1 = 900, and 60 rows of 2 lead down to 780.
  EXPECT_EQ(placeWritten()->lowerLeft, Point3d(100, 780, 0));
}

TEST_F(Jpeg2000Writing, AFailureChangesNoFileAndAllowsAnotherTry) {
  Size const size(200, 100);
  begin(size);
  set(Correlation());
  testsupport::writeFile(world_, "old");
  // begin has removed a.jp2, so this puts one in the way. The write has to throw and leave its
  // content as it was.
  testsupport::writeFile(path_, "old");
  Bytes const old = readFile(world_);
  auto const thrown = testsupport::thrownBy([&] { write({size, 1}); });
  EXPECT_TRUE(thrown);
  EXPECT_EQ(readFile(path_), old);
  std::filesystem::remove(path_);

  // Rows that stop at 50 end the write with 0 and no exception, while rows of another width are
  // refused with 3.
  EXPECT_EQ(write({size, 1, 50}), 0);
  EXPECT_EQ(failureOf([&] { write({{201, 100}, 1}); }), 3);

  // The picture has 200 * 100 = 20000 bytes of noise. 500 is far below that and 21000 slightly
  // above, and both have to fail in the same way.
  for (rlim_t const room : {500, 21000}) {
    int const failure = testsupport::withRoomFor(room, [&] {
      return failureOf([&] { write({size, 1}); });
    });
    EXPECT_EQ(failure, 8) << room;
  }
  // The old world file is the one that remains: no a.jp2 and no partly written file may be left
  // behind.
  EXPECT_EQ(numFiles(), 1);
  EXPECT_EQ(readFile(world_), old);

  // The same file_ and frame_ are used again after the failures. Once this has succeeded, a
  // further write answers 0 instead of throwing over the existing a.jp2.
  EXPECT_EQ(write({size, 1}), 1);
  EXPECT_NE(readFile(world_), old);
  EXPECT_EQ(write({size, 1}), 0);
}

TEST_F(Jpeg2000Writing, RefusesOtherPixelsAndAMissingName) {
  begin({40, 30}, 4);
  EXPECT_EQ(failureOf([&] { frame_->setDataModel(DataModelAttributes::TypeRgbPalette); }),
            7);
  EXPECT_EQ(failureOf([&] { frame_->setBitsPerPixel(24); }), 7);
  EXPECT_EQ(failureOf([&] { frame_->setBitsUsedPerPixel(8); }), 7);
  EXPECT_EQ(failureOf([&] { frame_->setNumPaletteEntries(2); }), 6);
  // The refused calls above must leave the frame at four bytes per pixel, so rows of one byte
  // don't fit it.
  EXPECT_EQ(failureOf([&] { write({{40, 30}, 1}); }), 3);
  // The new file_ is given no name, while frame_ is still the one set up before. The write answers
  // 0 and does not throw.
  file_.reset(codec_.writeImage());
  EXPECT_EQ(write({{40, 30}, 4}), 0);
}

}  // namespace
