/*
 * Checks how places on the map and coordinate systems pass between TIFF tags and
 * GeoTiffCorrelation, in both directions. The GeoTiff fixture keeps a file of 10 by 20 pixels open
 * for writing. Tests either set tags on that handle and ask a correlation for corners, units and
 * names, or fill a correlation, write it and read the tags back. They write no pixels and never
 * reopen a file. The second constructor argument is false where the place comes from the file and
 * true where a test starts from defaults.
 */
#include "formats/TIFF/GeoTiffCorrelation.h"

#include <gtest/gtest.h>
#include <tiffio.h>

#include <cmath>
#include <cstdlib>
#include <map>
#include <numbers>
#include <vector>

#include "formats/common/ReadFileBase.h"
#include "formats/TIFF/EpsgSystem.h"
#include "formats/TIFF/GeoTIFFUtils.h"
#include "tests/support/TemporaryFolder.h"

using Correlation = Orvi::FormatCodecCorrelation;
using GeoCorrelation = Orvi::FormatCodecGeoCorrelation;
using Numbers = std::vector<double>;
/// Keys with one short value.
using Keys = std::map<int, int>;

namespace {

// Tags of the TIFF directory itself. KeyNumbers holds the doubles to which entries of KeyDirectory
// can point.
enum Tag {
  Scale = 33550,
  TiePoints = 33922,
  Matrix = 34264,
  KeyDirectory = 34735,
  KeyNumbers = 34736
};
// Not tags but numbers of entries inside KeyDirectory. The separate enums pair each kind with its
// own overload of set.
enum Key {
  ModelType = 1024,
  RasterType = 1025,
  GeographicType = 2048,
  EllipsoidUnits = 2052,
  AngularUnits = 2054,
  ProjectedType = 3072,
  LinearUnits = 3076,
  LinearUnitSize = 3077,
  VerticalType = 4096,
  VerticalUnits = 4099,
};

// Tags that a test sets on file_ stay set for the rest of that test, so later steps build on
// earlier ones unless they set the tag again.
class GeoTiff : public testing::Test {
 protected:
  static constexpr int width = 10, height = 20;

  /// A new file, open at its first directory.
  GeoTiff() : file_(newFile("a.tif")) {}

  using File = std::unique_ptr<TIFF, decltype(&TIFFClose)>;
  // Opening with "w" empties a file of the same name, so tests can ask for "b.tif" again in a
  // loop. The pointer closes the file.
  File newFile(char const* name) const {
    File file(TIFFOpen((folder_ / name).c_str(), "w"), &TIFFClose);
    TIFFSetField(file.get(), TIFFTAG_IMAGEWIDTH, width);
    TIFFSetField(file.get(), TIFFTAG_IMAGELENGTH, height);
    return file;
  }
  // Inside the class the plain name tiff means this method, so the type of libtiff needs the word
  // struct.
  struct tiff* tiff() const {
    return file_.get();
  }

  void set(Tag tag, Numbers const& numbers) const {
    // An empty list leaves the tag unset instead of storing one without values; the cases use this
    // to leave tags out.
    if (!numbers.empty()) TIFFSetField(tiff(), tag, numbers.size(), numbers.data());
  }
  Numbers numbers(Tag tag) const { return numbers(tag, tiff()); }
  static Numbers numbers(Tag tag, struct tiff* file) {
    // libtiff keeps the array it points to, so the numbers are copied out before a later write can
    // change them. A missing tag gives an empty list.
    std::uint16_t count = 0;
    double const* first = nullptr;
    if (!TIFFGetField(file, tag, &count, &first)) return {};
    return {first, first + count};
  }

  // Replaces the whole directory, so keys of an earlier call are gone. A header of 1, 1, 0 and the
  // number of keys comes first, then four shorts a key: its number, 0 for a value stored in place,
  // a count of 1, and the value. {RasterType, 2} alone becomes 1, 1, 0, 1, 1025, 0, 1, 2. The map
  // keeps the keys in ascending order, as GeoTIFF wants them.
  void set(Keys const& keys) const {
    std::vector<std::uint16_t> directory{1, 1, 0,
                                         static_cast<std::uint16_t>(keys.size())};
    for (auto const& [key, value] : keys)
      for (int const field : {key, 0, 1, value})
        directory.push_back(static_cast<std::uint16_t>(field));
    TIFFSetField(tiff(), KeyDirectory, directory.size(), directory.data());
  }
  Keys keys() const { return keys(tiff()); }
  // Skips the header and takes only entries whose second short is 0. The others point into another
  // tag, and their last short is an index, not a value; tests look at those through numbers.
  static Keys keys(struct tiff* file) {
    std::uint16_t count = 0;
    std::uint16_t const* directory = nullptr;
    Keys keys;
    if (TIFFGetField(file, KeyDirectory, &count, &directory))
      for (int i = 4; i < count; i += 4)
        if (directory[i + 1] == 0) keys[directory[i]] = directory[i + 3];
    return keys;
  }

  /// Of a directory whose tag tells of transposed rows.
  Orvi::Orientation orientation() const {
    // Transposed is the answer of no case that has a place. If it comes back, orient has left the
    // orientation of the file alone.
    CodecSupport::FrameFormat format{.orientation = Orvi::OrientationTransposed};
    GeoTIFFUtils::orient(tiff(), format);
    return format.orientation;
  }

  // The third short of the header, or -1 without a directory.
  int minorRevision() const {
    std::uint16_t count = 0;
    std::uint16_t const* directory = nullptr;
    return TIFFGetField(tiff(), KeyDirectory, &count, &directory) ? directory[2] : -1;
  }

  // Must stay declared before file_: newFile needs the folder while the fixture is built, and the
  // file is closed before the folder goes.
  testsupport::TemporaryFolder const folder_;
  File const file_;
};

void expectNear(Orvi::Point2d const& point, Orvi::Point2d const& expected) {
  EXPECT_NEAR(point.x, expected.x, 1e-9);
  EXPECT_NEAR(point.y, expected.y, 1e-9);
}

// Corners are those of the picture as stored. A matrix maps column and row to x and y: QuarterTurn
// has x = 3 × row + 100 and y = 2 × column + 900, so column 10, row 20 lies at (160, 920). Its
// insertion point is the lower left corner of the picture, column 0 and row 20, at (160, 900).
struct PlaceCase {
  char const* name;
  Numbers scale, tiePoints, matrix;
  int rasterType;
  Orvi::Point2d upperLeft, lowerRight, insertion;
  Orvi::Vector2d resolution;
  double rotation;
  Orvi::Orientation orientation;
};

// Takes the parameter from WithParamInterface, so the GeoTiff fixture itself stays usable with
// TEST_F.
class GeoTiffPlace : public GeoTiff, public testing::WithParamInterface<PlaceCase> {};

TEST_P(GeoTiffPlace, IsRead) {
  PlaceCase const& place = GetParam();
  set(Scale, place.scale);
  set(TiePoints, place.tiePoints);
  set(Matrix, place.matrix);
  set({{RasterType, place.rasterType}});

  // Built only after all tags are set. The orientation is asked of GeoTIFFUtils separately below,
  // and both must read the same tags alike.
  GeoTiffCorrelation const correlation(tiff(), false);
  EXPECT_TRUE(correlation.isValid());
  expectNear(correlation.upperLeft(), place.upperLeft);
  expectNear(correlation.lowerRight(), place.lowerRight);
  Orvi::Point3d corner;
  correlation.getInsertionPoint(corner);
  expectNear({corner.x, corner.y}, place.insertion);
  Orvi::Vector2d resolution;
  correlation.getResolution(resolution);
  // Steps stay positive even where the scale is negative; the direction shows in the orientation
  // instead.
  EXPECT_EQ(resolution, place.resolution);
  double rotation;
  correlation.getRotation(rotation);
  EXPECT_NEAR(rotation, place.rotation, 1e-12);
  EXPECT_EQ(orientation(), place.orientation);
}

// Column 0, row 0 lies at x = 100, y = 900; the third number of each half is the height.
Numbers const tiePoint{0, 0, 0, 100, 900, 0};

// With steps of 2, the 10 columns end at 100 + 20 = 120 and the 20 rows at 900 − 40 = 860.
// TiePointInside names another pixel of the same place: 110 − 5 × 2 = 100 and 880 + 10 × 2 = 900.
// Raster type 2 puts the tie point in the middle of a pixel, so the corner of Points lies half a
// step further out, at (99, 901). With the matrix, half steps of 1.5 and 1 give (98.5, 899).
INSTANTIATE_TEST_SUITE_P(
    Tiff, GeoTiffPlace,
    testing::Values(PlaceCase{"NorthUp",
                              {2, 2, 0},
                              tiePoint,
                              {},
                              1,
                              {100, 900},
                              {120, 860},
                              {100, 860},
                              {2, 2},
                              0,
                              Orvi::OrientationTopDown},
                    PlaceCase{"TiePointInside",
                              {2, 2, 0},
                              {5, 10, 0, 110, 880, 0},
                              {},
                              1,
                              {100, 900},
                              {120, 860},
                              {100, 860},
                              {2, 2},
                              0,
                              Orvi::OrientationTopDown},
                    PlaceCase{"Points",
                              {2, 2, 0},
                              tiePoint,
                              {},
                              2,
                              {99, 901},
                              {119, 861},
                              {99, 861},
                              {2, 2},
                              0,
                              Orvi::OrientationTopDown},
                    PlaceCase{"SouthUp",
                              {2, -2, 0},
                              tiePoint,
                              {},
                              1,
                              {100, 900},
                              {120, 940},
                              {100, 900},
                              {2, 2},
                              0,
                              Orvi::OrientationUpsideDown},
                    PlaceCase{"SouthUpMatrix",
                              {},
                              {},
                              {2, 0, 0, 100, 0, 3, 0, 900, 0, 0, 0, 0, 0, 0, 0, 1},
                              1,
                              {100, 900},
                              {120, 960},
                              {100, 900},
                              {2, 3},
                              0,
                              Orvi::OrientationUpsideDown},
                    PlaceCase{"EastFirst",
                              {-2, 2, 0},
                              tiePoint,
                              {},
                              1,
                              {100, 900},
                              {80, 860},
                              {80, 860},
                              {2, 2},
                              0,
                              Orvi::OrientationMirrored},
                    PlaceCase{"QuarterTurn",
                              {},
                              {},
                              {0, 3, 0, 100, 2, 0, 0, 900, 0, 0, 0, 0, 0, 0, 0, 1},
                              1,
                              {100, 900},
                              {160, 920},
                              {160, 900},
                              {2, 3},
                              std::numbers::pi / 2,
                              Orvi::OrientationTopDown},
                    PlaceCase{"QuarterTurnOfPoints",
                              {},
                              {},
                              {0, 3, 0, 100, 2, 0, 0, 900, 0, 0, 0, 0, 0, 0, 0, 1},
                              2,
                              {98.5, 899.0},
                              {158.5, 919.0},
                              {158.5, 899.0},
                              {2, 3},
                              std::numbers::pi / 2,
                              Orvi::OrientationTopDown}),
    [](auto const& info) { return info.param.name; });

// The raster type has a default because only one case needs points.
struct NoPlaceCase {
  char const* name;
  Numbers scale, tiePoints, matrix;
  int modelType;
  int rasterType = 1;
};

/// From pixels to places, without a turn.
Numbers steps(double x, double y, double left, double top) {
  // Four rows of four. Both steps are positive, so y grows with each row: taken as a place, such a
  // matrix turns the picture upside down. That is why a mere identity must not count as one.
  return {x, 0, 0, left, 0, y, 0, top, 0, 0, 0, 0, 0, 0, 0, 1};
}

class GeoTiffWithoutPlace : public GeoTiff,
                            public testing::WithParamInterface<NoPlaceCase> {};

TEST_P(GeoTiffWithoutPlace, IsNoCorrelation) {
  NoPlaceCase const& place = GetParam();
  set(Scale, place.scale);
  set(TiePoints, place.tiePoints);
  set(Matrix, place.matrix);
  set({{ModelType, place.modelType}, {RasterType, place.rasterType}});
  // The file does have GeoTIFF tags. They just don't yield a place, and the orientation must then
  // stay what it was.
  EXPECT_TRUE(GeoTIFFUtils(tiff()).isGeoTIFF());
  EXPECT_FALSE(GeoTiffCorrelation(tiff(), false).isValid());
  EXPECT_EQ(orientation(), Orvi::OrientationTransposed);
}

// These fail for different reasons: no tags for a place, two tie points, a geocentric model, a
// scale with two numbers instead of three, a step of zero or NaN, and sixteen zeros as matrix.
// IdentityOfPoints is an identity too: raster type 2 moves its corner by half a pixel, from 0.5 to
// 0. PartOfAPicture and ReducedPicture keep the pixel grid of a larger picture, with whole offsets
// or nearly equal steps from zero.
INSTANTIATE_TEST_SUITE_P(
    Tiff, GeoTiffWithoutPlace,
    testing::Values(NoPlaceCase{"OnlyKeys", {}, {}, {}, 1},
                    NoPlaceCase{"SeveralTiePoints",
                                {2, 2, 0},
                                {0, 0, 0, 100, 900, 0, 9, 9, 0, 118, 882, 0},
                                {},
                                1},
                    NoPlaceCase{"Geocentric", {2, 2, 0}, tiePoint, {}, 3},
                    NoPlaceCase{"ScaleCutOff", {2, 2}, tiePoint, {}, 1},
                    NoPlaceCase{"NoScale", {0, 2, 0}, tiePoint, {}, 1},
                    NoPlaceCase{"NotANumber", {std::nan(""), 2, 0}, tiePoint, {}, 1},
                    NoPlaceCase{"EmptyMatrix", {}, {}, Numbers(16), 1},
                    // Copies of pictures that have none.
                    NoPlaceCase{"Identity", {}, {}, steps(1, 1, 0, 0), 0},
                    NoPlaceCase{"IdentityInASystem", {}, {}, steps(1, 1, 0, 0), 2},
                    NoPlaceCase{"IdentityOfPoints", {}, {}, steps(1, 1, 0.5, 0.5), 1, 2},
                    NoPlaceCase{"PartOfAPicture", {}, {}, steps(1, 1, 30, 10), 0},
                    NoPlaceCase{"ReducedPicture", {}, {}, steps(2, 2.0125, 0, 0), 0}),
    [](auto const& info) { return info.param.name; });

TEST_F(GeoTiff, GridsThatBeginInTheSouthStayOnTheMap) {
  // The counterparts of the matrices refused above. Steps of 1 from (30, 10) mean nothing with
  // model type 0 but are a place with model type 1. Without a model type, fractions of a degree, a
  // corner at (-180, -90), large coordinates or signed samples must be enough.
  struct {
    int modelType;
    Numbers matrix;
    int sampleFormat = SAMPLEFORMAT_UINT;
  } const cases[] = {{2, steps(0.25, 0.25, -10, -5)},
                     {0, steps(0.25, 0.25, -10, -5)},
                     {0, steps(1, 1, -180, -90)},
                     {1, steps(1, 1, 30, 10)},
                     {2, steps(2, 2, 0, 0)},
                     {0, steps(1, 1, 500000, 4000000)},
                     {0, steps(1, 1, 5, 35), SAMPLEFORMAT_INT},
                     {2, steps(1, 1, 0, 0), SAMPLEFORMAT_IEEEFP}};
  for (auto const& [modelType, matrix, sampleFormat] : cases) {
    // Set in each round, as the tag would otherwise keep the value of the round before.
    TIFFSetField(tiff(), TIFFTAG_SAMPLEFORMAT, sampleFormat);
    set({{ModelType, modelType}});
    set(Matrix, matrix);
    EXPECT_EQ(orientation(), Orvi::OrientationUpsideDown)
        << matrix[0] << ' ' << matrix[3];
  }
  // A float copy of a small picture.
  set({{ModelType, 0}});
  // The matrix from zero and the float samples of the last round still stand; only the model type
  // has changed, from 2 to 0. Float samples alone therefore don't make an identity a place.
  EXPECT_EQ(orientation(), Orvi::OrientationTransposed);
}

// The code and units are what the correlation must report for these keys, also where the file
// names no units.
struct SystemCase {
  char const* test;
  Keys keys;
  int code;
  Correlation::Units units;
  char const* name;  // null: a text says that there is none
};

class GeoTiffSystem : public GeoTiff, public testing::WithParamInterface<SystemCase> {};

TEST_P(GeoTiffSystem, IsRead) {
  set(Scale, {2, 2, 0});
  set(TiePoints, tiePoint);
  set(GetParam().keys);
  // The place is the same in all cases, so differences come from the keys alone.
  GeoTiffCorrelation const correlation(tiff(), false);
  int code;
  correlation.getHorizontalEPSGCode(code);
  EXPECT_EQ(code, GetParam().code);
  Correlation::Units units;
  correlation.getResolutionUnits(units);
  EXPECT_EQ(units, GetParam().units);
  Orvi::StringBuffer name;
  correlation.getCoordinateSystemDescription(name);
  // Without a name the description is the library's own text for that, looked up here so the test
  // doesn't depend on its wording.
  EXPECT_EQ(name.toUtf8(),
            GetParam().name ? GetParam().name : CodecSupport::codecText(14179).toUtf8());
}

// Metres and SurveyFeet give no units, so these come from the system. A LinearUnits key goes
// before them: 2225 is in survey feet, yet 9002 makes it feet. Code 32767 stands for a system of
// the file's own, which has no name to look up. There EllipsoidUnits serve when LinearUnits are
// missing.
INSTANTIATE_TEST_SUITE_P(
    Tiff, GeoTiffSystem,
    testing::Values(
        SystemCase{"None", {}, 0, Correlation::NoUnits, nullptr},
        SystemCase{"Metres",
                   {{ModelType, 1}, {ProjectedType, 32633}},
                   32633,
                   Correlation::Metres,
                   "WGS 84 / UTM zone 33N"},
        SystemCase{"SurveyFeet",
                   {{ModelType, 1}, {ProjectedType, 2225}},
                   2225,
                   Correlation::SurveyFeet,
                   "NAD83 / California zone 1 (ftUS)"},
        SystemCase{"UnitsOfTheFile",
                   {{ModelType, 1}, {ProjectedType, 2225}, {LinearUnits, 9002}},
                   2225,
                   Correlation::Feet,
                   "NAD83 / California zone 1 (ftUS)"},
        SystemCase{"Degrees",
                   {{ModelType, 2}, {GeographicType, 4326}},
                   4326,
                   Correlation::Degrees,
                   "WGS 84"},
        SystemCase{"OwnSystem",
                   {{ModelType, 1}, {ProjectedType, 32767}, {LinearUnits, 9003}},
                   32767,
                   Correlation::SurveyFeet,
                   nullptr},
        SystemCase{"UnitsOfTheEllipsoid",
                   {{ModelType, 1}, {ProjectedType, 32767}, {EllipsoidUnits, 9002}},
                   32767,
                   Correlation::Feet,
                   nullptr}),
    [](auto const& info) { return info.param.test; });

/// A correlation to write, lower left corner at (100, 200).
GeoTiffCorrelation placed(tiff* file, int code, Correlation::Units units) {
  // With 20 rows of 3 the upper edge lies at 200 + 60 = 260. Heights get no units, so the keys a
  // test finds come from its own code and units or from what it adds.
  GeoTiffCorrelation correlation(file, true);
  correlation.setInsertionPoint({100.0, 200.0, 0.0});
  correlation.setResolution({2, 3});
  correlation.setHorizontalEPSGCode(code);
  correlation.setResolutionUnits(units);
  correlation.setVerticalUnits(Correlation::NoUnits);
  return correlation;
}

TEST_F(GeoTiff, WritesScaleAndTiePoint) {
  auto correlation = placed(tiff(), 0, Correlation::Feet);
  correlation.setScale({1.5, 1});
  EXPECT_TRUE(correlation.write(tiff()));
  // The insertion point is the lower left corner, while the tie point is the upper left one, hence
  // 260. The scale multiplies the resolution: 2 × 1.5 = 3 and 3 × 1 = 3.
  EXPECT_EQ(numbers(TiePoints), (Numbers{0, 0, 0, 100, 260, 0}));
  EXPECT_EQ(numbers(Scale), (Numbers{3, 3, 0}));
  EXPECT_EQ(numbers(Matrix), Numbers());

  correlation.setPixelType(GeoCorrelation::PixelIsPoint);
  EXPECT_TRUE(correlation.write(tiff()));
  // For points the tie point moves to the middle of the first pixel, half a step of 3 to the right
  // and down: 101.5 and 258.5. Without a system there is no model type, but the units are still
  // told.
  EXPECT_EQ(numbers(TiePoints), (Numbers{0, 0, 0, 101.5, 258.5, 0}));
  EXPECT_EQ(keys(), (Keys{{RasterType, 2}, {LinearUnits, 9002}}));
}

TEST_F(GeoTiff, WritesAMatrixWhenTurned) {
  auto correlation = placed(tiff(), 0, Correlation::Metres);
  // The first writing leaves a scale and tie point in the file. The second needs a matrix and has
  // to remove that scale, or the file would describe two places.
  EXPECT_TRUE(correlation.write(tiff()));
  correlation.setRotation(std::numbers::pi / 2);
  EXPECT_TRUE(correlation.write(tiff()));
  auto const matrix = numbers(Matrix);
  // The lower left corner stays at (100, 200) through the turn: column 0, row 20 gives x = 3 × 20
  // + 40 = 100 and y = 200.
  Numbers const expected{0, 3, 0, 40, 2, 0, 0, 200, 0, 0, 1, 0, 0, 0, 0, 1};
  ASSERT_EQ(matrix.size(), expected.size());
  for (std::size_t i = 0; i < matrix.size(); ++i)
    EXPECT_NEAR(matrix[i], expected[i], 1e-12) << i;
  EXPECT_EQ(numbers(Scale), Numbers()) << "that of the first writing";
}

TEST_F(GeoTiff, SlantedColumnsAreCopied) {
  // The columns step by (2, 0.1) and the rows by (0.5, -3), which are not at right angles: 2 × 0.5
  // − 0.1 × 3 = 0.7. Resolution and rotation can't express this, so a copy has to carry the matrix
  // along.
  Numbers const slanted{2,   0.5, 0, 100,  //
                        0.1, -3,  0, 900,  //
                        0,   0,   1, 0,    //
                        0,   0,   0, 1};
  set(Matrix, slanted);
  EXPECT_TRUE(GeoTiffCorrelation(tiff(), false).write(tiff()));
  auto const written = numbers(Matrix);
  ASSERT_EQ(written.size(), slanted.size());
  for (std::size_t i = 0; i < written.size(); ++i)
    EXPECT_NEAR(written[i], slanted[i], 1e-9) << i;
}

// The keys leave out RasterType, which the test adds.
struct KeyCase {
  char const* name;
  int code;
  Correlation::Units units;
  Keys keys;
};

class GeoTiffKeys : public GeoTiff, public testing::WithParamInterface<KeyCase> {};

TEST_P(GeoTiffKeys, AreWritten) {
  EXPECT_TRUE(placed(tiff(), GetParam().code, GetParam().units).write(tiff()));
  Keys expected = GetParam().keys;
  // Wherever a key is written, RasterType goes with it. An empty list stays empty: where nothing
  // is known, not even that key may appear.
  if (!expected.empty()) expected[RasterType] = 1;
  EXPECT_EQ(keys(), expected);
}

// The kind of system decides the units key, and units that don't suit it give way: metres for 4326
// become degrees (9102), and degrees for 25832 become metres (9001). 4647 is projected although
// its neighbours are geographic, so the range of a code isn't enough to tell. Without a system the
// units are written as they were set, even degrees. NoUnits with a system takes the system's own,
// 9105 for 4807.
INSTANTIATE_TEST_SUITE_P(
    Tiff, GeoTiffKeys,
    testing::Values(
        KeyCase{"Projected",
                32633,
                Correlation::Metres,
                {{ModelType, 1}, {ProjectedType, 32633}, {LinearUnits, 9001}}},
        KeyCase{"ProjectedAmongGeographic",
                4647,
                Correlation::Metres,
                {{ModelType, 1}, {ProjectedType, 4647}, {LinearUnits, 9001}}},
        KeyCase{"ProjectedInNoRange",
                5514,
                Correlation::Metres,
                {{ModelType, 1}, {ProjectedType, 5514}, {LinearUnits, 9001}}},
        KeyCase{"SurveyFeet",
                2225,
                Correlation::SurveyFeet,
                {{ModelType, 1}, {ProjectedType, 2225}, {LinearUnits, 9003}}},
        KeyCase{"Geographic",
                4326,
                Correlation::Degrees,
                {{ModelType, 2}, {GeographicType, 4326}, {AngularUnits, 9102}}},
        KeyCase{"LongitudesAreNoMetres",
                4326,
                Correlation::Metres,
                {{ModelType, 2}, {GeographicType, 4326}, {AngularUnits, 9102}}},
        KeyCase{"EastingsAreNoDegrees",
                25832,
                Correlation::Degrees,
                {{ModelType, 1}, {ProjectedType, 25832}, {LinearUnits, 9001}}},
        KeyCase{"DegreesOfNoSystem", 0, Correlation::Degrees, {{LinearUnits, 9102}}},
        KeyCase{"UnitsWithoutName",  // grads
                4807,
                Correlation::NoUnits,
                {{ModelType, 2}, {GeographicType, 4807}, {AngularUnits, 9105}}},
        KeyCase{"NothingKnown", 0, Correlation::NoUnits, {}}),
    [](auto const& info) { return info.param.name; });

TEST_F(GeoTiff, KeysTellWhateverIsKnown) {
  // Each case adds one fact to a correlation without a system or units, so any key found is due to
  // that fact. The lambdas capture nothing and so convert to plain function pointers.
  struct {
    char const* name;
    void (*tell)(GeoTiffCorrelation&);
    bool isKnown;
  } const cases[] = {
      {"points", [](auto& place) { place.setPixelType(place.PixelIsPoint); }, true},
      {"text", [](auto& place) { place.setGeoDescription(Orvi::StringBuffer(L"Plan")); },
       true},
      {"system of heights", [](auto& place) { place.setVerticalEPSGCode(5783); }, true},
      {"feet of height", [](auto& place) { place.setVerticalUnits(place.Feet); }, true},
      // As grids written as text have.
      {"heights", [](auto& place) { place.setVerticalUnits(place.GridMetres); }, false},
  };
  for (auto const& [name, tell, isKnown] : cases) {
    // A new file each round, or keys of an earlier case would remain and hide a missing one.
    File const file = newFile("b.tif");
    auto correlation = placed(file.get(), 0, Correlation::NoUnits);
    tell(correlation);
    EXPECT_TRUE(correlation.write(file.get()));
    // Grid metres for heights must bring no keys at all, not even RasterType; each of the other
    // facts must bring some.
    EXPECT_EQ(keys(file.get()).empty(), !isKnown) << name;
  }
}

TEST_F(GeoTiff, WritesTextsAndHeights) {
  auto correlation = placed(tiff(), 25832, Correlation::Metres);
  correlation.setVerticalEPSGCode(5783);
  correlation.setVerticalUnits(Correlation::Metres);
  correlation.setGeoDescription(Orvi::StringBuffer(L"Site plan"));
  EXPECT_TRUE(correlation.write(tiff()));
  auto const written = keys();
  EXPECT_EQ(written.at(VerticalType), 5783);
  EXPECT_EQ(written.at(VerticalUnits), 9001);
  EXPECT_EQ(minorRevision(), 1) << "GDAL looks for heights from there on";

  // Reads from the same open file, so the description has to come back through the tags and not
  // from the first object.
  GeoTiffCorrelation const again(tiff(), false);
  Orvi::StringBuffer text;
  again.getGeoDescription(text);
  EXPECT_EQ(text.toUtf8(), "Site plan");
}

TEST_F(GeoTiff, UnitsWithoutANameAreCopiedUnlessTheClientSetsOthers) {
  set(Scale, {2, 2, 0});
  set(TiePoints, tiePoint);
  // Codes for which Correlation has no unit of its own. They must survive as numbers from the
  // file, although the client can't see them as units.
  for (int const unit : {9036, 9096, 9005}) {
    set(Keys{{ModelType, 1}, {ProjectedType, 32632}, {LinearUnits, unit}});
    GeoTiffCorrelation source(tiff(), false);
    File const copy = newFile("b.tif");
    EXPECT_TRUE(source.write(copy.get()));
    // The brackets work on a temporary map, so a missing key reads as 0 and fails the comparison
    // instead of throwing.
    EXPECT_EQ(keys(copy.get())[LinearUnits], unit);
    // Units the client sets take precedence over those remembered from the file, also when the
    // same copy is written again.
    source.setResolutionUnits(GeoTiffCorrelation::Metres);
    EXPECT_TRUE(source.write(copy.get()));
    EXPECT_EQ(keys(copy.get())[LinearUnits], 9001);
  }
}

TEST_F(GeoTiff, AUnitOfTheFilesOwnIsCopiedWithItsSize) {
  set(Scale, {2, 2, 0});
  set(TiePoints, tiePoint);
  set(KeyNumbers, {20.1168});
  // The header and four entries, 20 shorts in a row. The last entry points into KeyNumbers: one
  // number, at index 0, which is the 20.1168 set above.
  std::uint16_t const directory[][4] = {{1, 1, 0, 4},
                                        {ModelType, 0, 1, 1},
                                        {ProjectedType, 0, 1, 32632},
                                        {LinearUnits, 0, 1, 32767},
                                        {LinearUnitSize, KeyNumbers, 1, 0}};
  TIFFSetField(tiff(), KeyDirectory, 20, directory);
  File const copy = newFile("b.tif");
  EXPECT_TRUE(GeoTiffCorrelation(tiff(), false).write(copy.get()));
  // 32767 means a unit defined by the file itself, which says nothing without its size. The key
  // and the number have to arrive together.
  EXPECT_EQ(keys(copy.get())[LinearUnits], 32767);
  EXPECT_EQ(numbers(KeyNumbers, copy.get()), Numbers{20.1168});
}

// The parameter is the model type. It must be copied even when it is 32767, which is neither
// projected nor geographic.
class GeoTiffOwnSystem : public GeoTiff, public testing::WithParamInterface<int> {};

TEST_P(GeoTiffOwnSystem, IsCopied) {
  constexpr int projection = 3075, parallel = 3078, numbersTag = 34736;
  Keys expected{{ModelType, GetParam()},
                {RasterType, 1},
                {ProjectedType, 32767},
                {projection, 8},
                {LinearUnits, 9003}};
  // The header counts six keys: the five of expected and the parallel added below.
  std::vector<std::uint16_t> directory{1, 1, 0, 6};
  for (auto const& [key, value] : expected)
    for (int const field : {key, 0, 1, value})
      directory.push_back(static_cast<std::uint16_t>(field));
  // Kept out of expected because keys skips entries that point into another tag. The copied 33.5
  // is checked on its own at the end.
  for (int const field : {parallel, numbersTag, 1, 0})
    directory.push_back(static_cast<std::uint16_t>(field));
  TIFFSetField(tiff(), KeyDirectory, directory.size(), directory.data());
  set(Tag(numbersTag), {33.5});
  set(Scale, {2, 2, 0});
  set(TiePoints, tiePoint);
  GeoTiffCorrelation const source(tiff(), false);

  File const copy = newFile("b.tif");
  EXPECT_TRUE(source.write(copy.get()));
  EXPECT_EQ(keys(copy.get()), expected);
  EXPECT_EQ(numbers(Tag(numbersTag), copy.get()), Numbers{33.5});
}

INSTANTIATE_TEST_SUITE_P(Tiff, GeoTiffOwnSystem, testing::Values(1, 32767),
                         [](auto const& info) {
                           return info.param == 1 ? "Projected" : "OfNoKnownKind";
                         });

TEST(EpsgSystemTest, UnitsAreKnownWithoutTheDatabase) {
  // PROJ looks for its database in these folders, under the newer and the older name of the
  // variable. With both leading nowhere, find has to answer without it.
  for (char const* const folder : {"PROJ_DATA", "PROJ_LIB"})
    setenv(folder, "/nowhere", true);
  EpsgSystem const& arizona = EpsgSystem::find(2223);
  EXPECT_EQ(arizona.kind, EpsgSystem::Projected);
  // Feet and survey feet differ by only two millionths, so 9002 and 9003 are easily mixed up
  // unnoticed.
  EXPECT_EQ(arizona.unit, 9002);
  EXPECT_EQ(EpsgSystem::find(32034).unit, 9003);
  EXPECT_EQ(EpsgSystem::find(23030).unit, EpsgSystem::metre);
  EXPECT_EQ(EpsgSystem::find(28992).name, "RD Netherlands New");
  EXPECT_EQ(EpsgSystem::find(4258).unit, EpsgSystem::degree);
  // The variables hold for the whole process, so they are removed before other tests look for the
  // database.
  for (char const* const folder : {"PROJ_DATA", "PROJ_LIB"}) unsetenv(folder);
}

TEST_F(GeoTiff, APlaceWithoutACoordinateSystemIsCopiedWithoutOne) {
  set(Scale, {2, 2, 0});
  set(TiePoints, tiePoint);
  File const copy = newFile("b.tif");
  EXPECT_TRUE(GeoTiffCorrelation(tiff(), false).write(copy.get()));
  EXPECT_EQ(numbers(Scale, copy.get()), (Numbers{2, 2, 0}));
  // No RasterType either: the source had no keys, and the copy must not claim any.
  EXPECT_EQ(keys(copy.get()), Keys());
}

TEST_F(GeoTiff, UntouchedDefaultsAreNotWritten) {
  // With true the correlation is valid before anything is set. Writing it succeeds but leaves no
  // tags, or every plain TIFF would turn into a GeoTIFF at no real place.
  GeoTiffCorrelation const correlation(tiff(), true);
  EXPECT_TRUE(correlation.isValid());
  EXPECT_TRUE(correlation.write(tiff()));
  EXPECT_FALSE(GeoTIFFUtils(tiff()).isGeoTIFF());
}

TEST_F(GeoTiff, DamagedKeysAreIgnored) {
  // The model type as four doubles, where two bytes are expected.
  std::uint16_t const directory[] = {1, 1, 0, 1, ModelType, 34736, 4, 0};
  // Much too large for the short that a model type is, so taking over the raw bytes or converting
  // the value would give nonsense. The key is dropped, while the place from scale and tie point
  // still counts.
  Numbers const doubles(4, 1e300);
  TIFFSetField(tiff(), KeyDirectory, 8, directory);
  TIFFSetField(tiff(), 34736, 4, doubles.data());
  set(Scale, {2, 2, 0});
  set(TiePoints, tiePoint);
  GeoTiffCorrelation const correlation(tiff(), false);
  EXPECT_TRUE(correlation.isValid());
  EXPECT_FALSE(correlation.hasHorizontalEPSGCode());
}

}  // namespace
