/*
 * Finds out where a TIFF image lies on the map from its GeoTIFF tags, and writes such tags. On
 * reading, the constructor reduces scale and tie point, or a matrix, to toModel_, which takes
 * columns and rows, counted from the outer corner of the first pixel, to map coordinates; corners,
 * rotation, skew and resolution are worked out from it. Units, codes and names come from the keys.
 * On writing, writeTags() puts down what written_ holds: old tags are removed, then follow the
 * file's own system, the place and the keys, in this order.
 */
#include "formats/TIFF/GeoTIFFUtils.h"

#include <geotiff.h>
#include <geovalues.h>
#include <xtiffio.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <span>

#include "formats/common/ReadFileBase.h"
#include "formats/TIFF/EpsgSystem.h"

using Units = GeoTIFFUtils::Units;
using PixelType = GeoTIFFUtils::PixelType;
using Correlation = Orvi::FormatCodecCorrelation;
using GeoCorrelation = Orvi::FormatCodecGeoCorrelation;

namespace {

// With isAngle, lengths can be kept from becoming the units of longitudes, and angles those of
// metres.
struct UnitRow {
  int epsg;
  Units units;
  bool isAngle;
};

/// For writing, the first row with the units counts.
constexpr UnitRow unitRows[] = {
    {9001, Correlation::Metres, false},
    {9002, Correlation::Feet, false},
    {9003, Correlation::SurveyFeet, false},
    {9004, Correlation::Feet, false},  // American, Clarke's and Indian feet
    {9005, Correlation::Feet, false},
    {9006, Correlation::Feet, false},
    {9101, Correlation::Radians, true},
    {9102, Correlation::Degrees, true},
    {9104, Correlation::ArcSeconds, true},
    // Degrees that people write with minutes and seconds; in files they are decimal.
    {9107, Correlation::Degrees, true},
    {9108, Correlation::Degrees, true},
    {9110, Correlation::Degrees, true},
    {9122, Correlation::Degrees, true},
};

// NoUnits has no row, so it counts as nothing to write.
bool hasCode(Units units) {
  return std::ranges::find(unitRows, units, &UnitRow::units) != std::end(unitRows);
}

/// Of coordinates that are angles or not, and usually in some unit; 0: not known.
int epsgUnits(Units units, bool areAngles, int usual) {
  // Units that fit the kind of coordinates win, even over a different usual unit. Metres given for
  // longitudes don't fit: with a usual 9122 they become 9102, with a usual 9105 they become 9105.
  // Without a usual unit, those that have no row become KvUserDefined.
  auto const row = std::ranges::find(unitRows, units, &UnitRow::units);
  bool const isKnown = row != std::end(unitRows);
  // Longitudes aren't metres, but clients leave the units as they find them.
  if (usual != 0 && !(isKnown && row->isAngle == areAngles))
    return GeoTIFFUtils::correlationUnits(usual) == Correlation::Degrees
               ? EpsgSystem::degree
               : usual;
  return isKnown ? row->epsg : KvUserDefined;
}

/// The numbers of one of the tags that libgeotiff describes to libtiff.
template <typename Number = double>
std::span<Number const> numbersOf(tiff* file, std::uint32_t tag) {
  // The numbers stay in libtiff's memory, so the span is good only until the tag is set or unset.
  std::uint16_t count = 0;
  Number const* numbers = nullptr;
  if (!TIFFGetField(file, tag, &count, &numbers) || !numbers) return {};
  return {numbers, count};
}

bool hasGeoTags(tiff* file) {
  return !numbersOf(file, TIFFTAG_GEOPIXELSCALE).empty() ||
         !numbersOf(file, TIFFTAG_GEOTIEPOINTS).empty() ||
         !numbersOf(file, TIFFTAG_GEOTRANSMATRIX).empty() ||
         !numbersOf<std::uint16_t>(file, TIFFTAG_GEOKEYDIRECTORY).empty();
}

int extentOf(tiff* file, std::uint32_t tag) {
  // Stays 0 if the tag is missing; an extent too large for an int is cut to 2147483647.
  std::uint32_t extent = 0;
  TIFFGetField(file, tag, &extent);
  return static_cast<int>(
      std::min<std::uint32_t>(extent, std::numeric_limits<int>::max()));
}

bool isUsable(Orvi::Matrix2d const& matrix) {
  // The determinant alone wouldn't do: a NaN differs from 0 as well, and the offsets have no part
  // in it.
  return std::ranges::all_of(matrix.m, [](double term) { return std::isfinite(term); }) &&
         matrix.det() != 0;
}

/// And not colours, or classes.
bool holdsNumbers(tiff* file) {
  // A file without the tag counts as having unsigned samples, and so as colours or classes.
  std::uint16_t format = SAMPLEFORMAT_UINT;
  TIFFGetFieldDefaulted(file, TIFFTAG_SAMPLEFORMAT, &format);
  return format == SAMPLEFORMAT_INT || format == SAMPLEFORMAT_IEEEFP;
}

void ignoreMessage(gtiff*, int, char const*, ...) {}

}  // namespace

void GeoTIFFUtils::KeysDeleter::operator()(gtiff* keys) const noexcept { GTIFFree(keys); }

GeoTIFFUtils::Keys GeoTIFFUtils::openKeys(tiff* file) {
  return Keys(GTIFNewEx(file, ignoreMessage, nullptr));
}

// NoUnits can also mean a unit that is known but has no name for clients, such as 9105.
Units GeoTIFFUtils::correlationUnits(int epsg) {
  auto const row = std::ranges::find(unitRows, epsg, &UnitRow::epsg);
  return row == std::end(unitRows) ? Correlation::NoUnits : row->units;
}

GeoTIFFUtils::GeoTIFFUtils(tiff* file)
    : GeoTIFFUtils(file, {extentOf(file, TIFFTAG_IMAGEWIDTH),
                          extentOf(file, TIFFTAG_IMAGELENGTH)}) {}

GeoTIFFUtils::GeoTIFFUtils(tiff* file, Orvi::Size size) : file_(file), size_(size) {
  // libgeotiff clears a quarter of a megabyte for its keys, however few there are.
  if (hasGeoTags(file)) keys_ = openKeys(file);
  // Without keys nothing is read, so the file then counts as having neither tags nor a place.
  if (keys_) readPlace();
}

void GeoTIFFUtils::orient(tiff* file, CodecSupport::FrameFormat& format) {
  GeoTIFFUtils const place(file);
  format.isPlacedAsStored = !place.isValidGeoTiff();
  if (format.isPlacedAsStored) return;
  // At most one of the two flips is set, so the order of the questions doesn't matter.
  format.orientation = place.needsXFlip()   ? Orvi::OrientationMirrored
                       : place.needsYFlip() ? Orvi::OrientationUpsideDown
                                            : Orvi::OrientationTopDown;
}

void GeoTIFFUtils::readPlace() {
  auto const scale = numbersOf(file_, TIFFTAG_GEOPIXELSCALE);
  auto const tiePoints = numbersOf(file_, TIFFTAG_GEOTIEPOINTS);
  auto const transformation = numbersOf(file_, TIFFTAG_GEOTRANSMATRIX);
  hasTags_ = true;

  Orvi::Matrix2d matrix;
  // Scale and a single tie point come before a matrix. Several tie points aren't used: then a
  // matrix has to be there, or the image has no place.
  if (scale.size() == 3 && tiePoints.size() == 6) {
    // A tie point sets a pixel against a place on the map, and the origin is counted back from it.
    // With a scale of 10 and pixel 2, 3 at 500000, 4600000, the origin is 499980, 4600030. The
    // sign of m[4] is turned because rows run south while the map's y runs north.
    matrix.m[0] = scale[0];
    matrix.m[2] = tiePoints[3] - tiePoints[0] * scale[0];
    matrix.m[4] = -scale[1];
    matrix.m[5] = tiePoints[4] + tiePoints[1] * scale[1];
    // Both together are a half turn.
    mirrorsColumns_ = scale[0] < 0 && scale[1] > 0;
    mirrorsRows_ = scale[0] > 0 && scale[1] < 0;
  } else if (transformation.size() == 16) {
    // Of the 4 by 4 matrix, stored row by row, only the terms of column, row and offset count: 0,
    // 1 and 3 for x, and 4, 5 and 7 for y. Heights are left out.
    std::copy_n(transformation.data(), 2, matrix.m);
    matrix.m[2] = transformation[3];
    std::copy_n(transformation.data() + 4, 2, matrix.m + 3);
    matrix.m[5] = transformation[7];
    // An upright picture has a negative determinant, as rows run against y: 10 times -10 is -100.
    // A positive one means a mirrored picture, which is treated as mirrored in its rows, whatever
    // its rotation.
    mirrorsRows_ = matrix.det() > 0;
  } else {
    return;
  }
  if (!isUsable(matrix)) return;
  PixelType type;
  // Half a step back in both directions leads from the centre to the corner: with pixels of 10 and
  // a centre at 500005, 4599995 the origin becomes 500000, 4600000.
  if (getPixelType(type) && type == GeoCorrelation::PixelIsPoint) {
    // The tags then speak of the pixels' centres.
    matrix.m[2] -= (matrix.m[0] + matrix.m[1]) / 2;
    matrix.m[5] -= (matrix.m[3] + matrix.m[4]) / 2;
  }
  if (!isWithinPicture(matrix)) toModel_ = matrix;
}

/// Whether it only tells which pixels of another picture these are. Scripts that copy a
/// picture ask for its place, get the identity where it has none, and store that.
bool GeoTIFFUtils::isWithinPicture(Orvi::Matrix2d const& matrix) const {
  auto const& m = matrix.m;
  // Pixels of another picture are counted rightwards and downwards, so both scales are positive
  // and nothing is turned. Usual maps, with y running north, leave here.
  if (m[0] <= 0 || m[1] != 0 || m[3] != 0 || m[4] <= 0) return false;
  bool const isFromItsCorner = m[2] == 0 && m[5] == 0;
  bool const hasItsPixels = m[0] == 1 && m[4] == 1;
  // Grids of latitudes that go north are stored so, too.
  bool const canBeDegrees = holdsNumbers(file_) && m[2] + m[0] * size_.width <= 360 &&
                            m[5] + m[4] * size_.height <= 90;
  int const system = key(GTModelTypeGeoKey);
  // The plain identity is no place, even with a system, unless it can be a grid of degrees and the
  // keys say geographic.
  if (isFromItsCorner && hasItsPixels)
    return !(canBeDegrees && system == ModelTypeGeographic);
  if (canBeDegrees || system != 0) return false;
  // Maps without a system can count metres northwards, but hardly from so near.
  constexpr double largestPicture = 100000;
  auto const isPixel = [](double offset) {
    return offset >= 0 && offset < largestPicture && offset == std::floor(offset);
  };
  // A scale of 2 from the corner is a reduced picture, and a scale of 1 from 640, 480 a piece of a
  // larger one. An offset of 500000 is too far for that, and remains a place on a map.
  return isFromItsCorner || (hasItsPixels && isPixel(m[2]) && isPixel(m[5]));
}

// Needs toModel_; the callers test it first.
Orvi::Point2d GeoTIFFUtils::rasterToModel(double column, double row) const {
  return Orvi::Point2d(column, row).transformBy(*toModel_);
}

// 0 stands for no keys as well as for a missing key, so callers needn't test keys_ themselves.
int GeoTIFFUtils::key(int number) const {
  unsigned short value = 0;
  return keys_ &&
                 GTIFKeyGetSHORT(keys_.get(), static_cast<geokey_t>(number), &value, 0, 1)
             ? value
             : 0;
}

// Also true for tags that give no usable place, for which isValidGeoTiff() is false.
bool GeoTIFFUtils::isGeoTIFF() const { return hasTags_; }

bool GeoTIFFUtils::isValidGeoTiff() const {
  // Geocentric coordinates are measured from the centre of the earth, so x and y alone are no
  // place on a map.
  return toModel_ && key(GTModelTypeGeoKey) != ModelTypeGeocentric;
}

bool GeoTIFFUtils::needsXFlip() const { return mirrorsColumns_; }

bool GeoTIFFUtils::needsYFlip() const { return mirrorsRows_; }

bool GeoTIFFUtils::cornerPoints(Orvi::Point2d& upperLeft, Orvi::Point2d& upperRight,
                                Orvi::Point2d& lowerLeft,
                                Orvi::Point2d& lowerRight) const {
  if (!toModel_) return false;
  // These are the corners as stored, without regard to flips: in a file whose rows run north,
  // upperLeft is in the south.
  upperLeft = rasterToModel(0, 0);
  upperRight = rasterToModel(size_.width, 0);
  lowerLeft = rasterToModel(0, size_.height);
  lowerRight = rasterToModel(size_.width, size_.height);
  return true;
}

Orvi::Point2d GeoTIFFUtils::insertionPoint() const {
  if (!toModel_) return {};
  // The lower left corner of the picture as it is shown. If the rows are mirrored, the first
  // stored row is the lowest, so it lies at row 0; if the columns are, the left edge is at the
  // last column.
  return rasterToModel(needsXFlip() ? size_.width : 0, needsYFlip() ? 0 : size_.height);
}

bool GeoTIFFUtils::getRotation(double& rotation) const {
  if (!toModel_) return false;
  // The direction is taken along the shown row. In a mirrored file, -10 times a width of -100
  // gives 1000, so an upright picture has the angle 0 and not a half turn.
  double const width = needsXFlip() ? -size_.width : size_.width;
  rotation = Orvi::Vector2d(toModel_->m[0] * width, toModel_->m[3] * width).angle();
  return true;
}

bool GeoTIFFUtils::getSkew(double& skew) const {
  if (!toModel_) return false;
  // Flips change the signs of both products.
  auto const& m = toModel_->m;
  // The inverse of writePlace(), where the dot product of the two steps goes with the sine of the
  // skew and the determinant with its negative cosine. Steps of 10, 0 and 10, -10 give 100 and
  // -100, and so 45 degrees, in radians. isUsable() has ruled out a determinant of 0.
  skew = -std::atan((m[0] * m[1] + m[3] * m[4]) / toModel_->det());
  return true;
}

bool GeoTIFFUtils::getResolution(double& x, double& y) const {
  if (!toModel_) return false;
  // The length of the step that a column or a row makes on the map, so it has no sign and holds
  // under rotation: 3 and 4 give 5.
  x = std::hypot(toModel_->m[0], toModel_->m[3]);
  y = std::hypot(toModel_->m[1], toModel_->m[4]);
  return true;
}

GeoTIFFUtils::StoredUnit GeoTIFFUtils::getStoredUnit() const {
  bool const isGeographic = key(GTModelTypeGeoKey) == ModelTypeGeographic;
  StoredUnit unit{key(isGeographic ? GeogAngularUnitsGeoKey : ProjLinearUnitsGeoKey)};
  // Only a unit of the file's own has a size in the keys. keys_ can't be null here, since the code
  // came out of it.
  if (unit.code == KvUserDefined)
    GTIFKeyGetDOUBLE(keys_.get(),
                     isGeographic ? GeogAngularUnitSizeGeoKey : ProjLinearUnitSizeGeoKey,
                     &unit.size, 0, 1);
  return unit;
}

bool GeoTIFFUtils::getHorizontalResolutionUnits(Units& units) const {
  bool const isGeographic = key(GTModelTypeGeoKey) == ModelTypeGeographic;
  int unit = getStoredUnit().code;
  int code;
  // What the file says comes first, then the usual unit of its system, and at last degrees or the
  // linear unit of the geographic system.
  if (unit == 0 && getHorizontalEpsgCode(code)) unit = EpsgSystem::find(code).unit;
  if (unit == 0) unit = isGeographic ? EpsgSystem::degree : key(GeogLinearUnitsGeoKey);
  units = correlationUnits(unit);
  // True means that the file has a unit, which can still be NoUnits for the client.
  return unit != 0;
}

bool GeoTIFFUtils::getVerticalResolutionUnits(Units& units) const {
  int const unit = key(VerticalUnitsGeoKey);
  units = correlationUnits(unit);
  return unit != 0;
}

bool GeoTIFFUtils::getHorizontalEpsgCode(int& code) const {
  switch (key(GTModelTypeGeoKey)) {
    case ModelTypeProjected:
      code = key(ProjectedCSTypeGeoKey);
      break;
    case ModelTypeGeographic:
    case ModelTypeGeocentric:
      code = key(GeographicTypeGeoKey);
      break;
    default:
      code = 0;
      return false;
  }
  // A model without a code is a system that the file describes itself; only a missing or foreign
  // model gives false.
  if (code == 0) code = KvUserDefined;
  return true;
}

bool GeoTIFFUtils::getVerticalEpsgCode(int& code) const {
  code = key(VerticalCSTypeGeoKey);
  return code != 0;
}

bool GeoTIFFUtils::getPixelType(PixelType& type) const {
  int const raster = key(GTRasterTypeGeoKey);
  // The type is set in each case, so it is UnknownPixelType when the result is false.
  type = raster == RasterPixelIsArea    ? GeoCorrelation::PixelIsArea
         : raster == RasterPixelIsPoint ? GeoCorrelation::PixelIsPoint
                                        : GeoCorrelation::UnknownPixelType;
  return type != GeoCorrelation::UnknownPixelType;
}

bool GeoTIFFUtils::getCitation(Orvi::StringBuffer& text) const {
  std::array<char, 1024> citation{};
  // An empty citation counts as none, and the text is then left untouched.
  if (!keys_ ||
      !GTIFKeyGetASCII(keys_.get(), GTCitationGeoKey, citation.data(),
                       static_cast<int>(citation.size())) ||
      citation[0] == 0)
    return false;
  text = Orvi::AsciiStringBuffer(citation.data());
  return true;
}

bool GeoTIFFUtils::getCoordinateSystemName(Orvi::StringBuffer& name) const {
  int code;
  if (!getHorizontalEpsgCode(code)) return false;
  std::string const& known = EpsgSystem::find(code).name;
  // A system of the file's own gets here as well, since find() knows nothing of KvUserDefined. Its
  // citation then serves as the name.
  if (known.empty()) return getCitation(name);
  name = Orvi::StringBuffer::fromUtf8(known);
  return true;
}

GeoTIFFUtils::StoredKeys GeoTIFFUtils::getOwnSystem() const {
  int code;
  bool const isKnown = getHorizontalEpsgCode(code) && code != KvUserDefined;
  // A system with an EPSG code needs no copy, as the code is enough to write it again. The empty
  // result is what hasOwnSystem() takes for none.
  if (isKnown || key(GTModelTypeGeoKey) == 0) return {};
  // The raw keys are copied, because the spans point into memory that libtiff gives up when
  // writeTags() unsets the tags.
  auto const directory = numbersOf<std::uint16_t>(file_, TIFFTAG_GEOKEYDIRECTORY);
  auto const numbers = numbersOf(file_, TIFFTAG_GEODOUBLEPARAMS);
  char const* texts = nullptr;
  TIFFGetField(file_, TIFFTAG_GEOASCIIPARAMS, &texts);
  return {code,
          {directory.begin(), directory.end()},
          {numbers.begin(), numbers.end()},
          texts ? texts : ""};
}

bool GeoTIFFUtils::writeTags() {
  if (!written_.tiePoint) return false;
  // What an earlier correlation of this directory has written.
  for (std::uint32_t const tag :
       {TIFFTAG_GEOPIXELSCALE, TIFFTAG_GEOTIEPOINTS, TIFFTAG_GEOTRANSMATRIX,
        TIFFTAG_GEOKEYDIRECTORY, TIFFTAG_GEODOUBLEPARAMS, TIFFTAG_GEOASCIIPARAMS})
    TIFFUnsetField(file_, tag);
  // The tags of the own system have to be set before the keys are opened: libgeotiff reads them
  // then, and writeKeys() adds to them or replaces single ones.
  if (hasOwnSystem() && !writeOwnSystem()) return false;
  keys_ = openKeys(file_);
  return keys_ && writePlace() && writeKeys();
}

bool GeoTIFFUtils::hasOwnSystem() const {
  StoredKeys const& own = written_.ownSystem;
  // The copied system counts only while the code is still the one it was read with. Once a client
  // chooses another code, it is left out.
  return !own.directory.empty() && own.horizontalCode == written_.horizontalCode;
}

bool GeoTIFFUtils::writeOwnSystem() {
  auto const& [code, directory, numbers, texts] = written_.ownSystem;
  // Only the directory is needed; the other two tags are set where the system has numbers or
  // texts.
  return TIFFSetField(file_, TIFFTAG_GEOKEYDIRECTORY, directory.size(),
                      directory.data()) == 1 &&
         (numbers.empty() || TIFFSetField(file_, TIFFTAG_GEODOUBLEPARAMS, numbers.size(),
                                          numbers.data()) == 1) &&
         (texts.empty() ||
          TIFFSetField(file_, TIFFTAG_GEOASCIIPARAMS, texts.c_str()) == 1);
}

bool GeoTIFFUtils::writePlace() {
  double const rowAngle = written_.rotation, columnAngle = rowAngle + written_.skew;
  Orvi::Vector2d const& size = written_.resolution;
  Orvi::Point3d const& corner = *written_.tiePoint;
  // One column leads to the right along the rotated row, one row leads down. Without angles and
  // with pixels of 10 the steps are 10, 0 and 0, -10.
  Orvi::Vector2d const right(size.x * std::cos(rowAngle), size.x * std::sin(rowAngle));
  Orvi::Vector2d const down(size.y * std::sin(columnAngle),
                            -size.y * std::cos(columnAngle));
  // Of points, the centre of the first pixel is written.
  double const inset = written_.pixelType == GeoCorrelation::PixelIsPoint ? 0.5 : 0;
  // The tie point given is the lower left corner, but the tags start from the first row, so the
  // whole height is climbed: from 500000, 4599000 with 100 rows of 10 to 500000, 4600000. For
  // points the result is 500005, 4599995, which readPlace() takes back to the corner.
  double const x = corner.x - down.x * size_.height + inset * (right.x + down.x);
  double const y = corner.y - down.y * size_.height + inset * (right.y + down.y);

  // Scale and tie point can't express a rotation or a skew, so these need the matrix.
  if (rowAngle != 0 || columnAngle != 0) {
    double const matrix[] = {right.x, down.x, 0, x,         // x of the map
                             right.y, down.y, 0, y,         // y
                             0,       0,      1, corner.z,  // height
                             0,       0,      0, 1};
    return TIFFSetField(file_, TIFFTAG_GEOTRANSMATRIX, 16, matrix) == 1;
  }
  double const tiePoint[] = {0, 0, 0, x, y, corner.z};
  // The scale of y is positive for rows that run south, as readPlace() expects.
  double const scale[] = {size.x, size.y, 0};
  return TIFFSetField(file_, TIFFTAG_GEOTIEPOINTS, 6, tiePoint) == 1 &&
         TIFFSetField(file_, TIFFTAG_GEOPIXELSCALE, 3, scale) == 1;
}

bool GeoTIFFUtils::hasKeysToWrite() const {
  // Pixels that are areas are the default and no reason for keys, nor is a unit called
  // KvUserDefined that has no size.
  auto const& [unit, size] = written_.storedUnit;
  return written_.pixelType == GeoCorrelation::PixelIsPoint || hasOwnSystem() ||
         written_.horizontalCode != 0 || hasVerticalCode() ||
         !written_.citation.empty() || hasCode(written_.horizontalUnits) ||
         hasCode(written_.verticalUnits) || size > 0 ||
         (unit != 0 && unit != KvUserDefined);
}

bool GeoTIFFUtils::hasVerticalCode() const {
  return written_.verticalCode > 0 && written_.verticalCode <= KvUserDefined;
}

bool GeoTIFFUtils::writeKeys() {
  // Other programs make a system of any key, and can't convert it into others.
  if (!hasKeysToWrite()) return true;
  auto const set = [this](geokey_t number, int value) {
    GTIFKeySet(keys_.get(), number, TYPE_SHORT, 1, value);
  };
  set(GTRasterTypeGeoKey, written_.pixelType == GeoCorrelation::PixelIsPoint
                              ? RasterPixelIsPoint
                              : RasterPixelIsArea);

  int const code = written_.horizontalCode;
  EpsgSystem const& system = EpsgSystem::find(code);
  // A code that find() doesn't know sets no model, so the keys of an own system stay as they were
  // read.
  if (system.kind == EpsgSystem::Geographic) {
    set(GTModelTypeGeoKey, ModelTypeGeographic);
    set(GeographicTypeGeoKey, code);
  } else if (system.kind == EpsgSystem::Projected) {
    set(GTModelTypeGeoKey, ModelTypeProjected);
    set(ProjectedCSTypeGeoKey, code);
  }
  if (hasVerticalCode()) {
    set(VerticalCSTypeGeoKey, written_.verticalCode);
    // Other programs ignore the systems of heights in older versions.
    GTIFSetVersionNumbers(keys_.get(), GEOTIFF_SPEC_1_1_VERSION,
                          GEOTIFF_SPEC_1_1_KEY_REVISION, GEOTIFF_SPEC_1_1_MINOR_REVISION);
  }
  if (!written_.citation.empty())
    GTIFKeySet(keys_.get(), GTCitationGeoKey, TYPE_ASCII, 0, written_.citation.c_str());
  // A system of the file's own keeps units that have no name here.
  if (written_.horizontalUnits != Correlation::NoUnits || !hasOwnSystem()) {
    // key() reads back what was set above, or what came with the own system, so the model has to
    // be in keys_ before this line.
    bool const isGeographic = key(GTModelTypeGeoKey) == ModelTypeGeographic;
    int const usual = isGeographic && system.unit == 0 ? EpsgSystem::degree : system.unit;
    // A unit taken over as it was stored goes before the client's units, because those can't name
    // each one.
    auto const [unit, size] = written_.storedUnit;
    set(isGeographic ? GeogAngularUnitsGeoKey : ProjLinearUnitsGeoKey,
        unit != 0 ? unit : epsgUnits(written_.horizontalUnits, isGeographic, usual));
    if (size > 0)
      GTIFKeySet(keys_.get(),
                 isGeographic ? GeogAngularUnitSizeGeoKey : ProjLinearUnitSizeGeoKey,
                 TYPE_DOUBLE, 1, size);
  }
  // Heights have no usual unit here, so units without a row are written as KvUserDefined.
  if (written_.verticalUnits != Correlation::NoUnits)
    set(VerticalUnitsGeoKey, epsgUnits(written_.verticalUnits, false, 0));
  // Until this call the keys are only in keys_; it turns them into tags of the TIFF directory.
  return GTIFWriteKeys(keys_.get()) == 1;
}
