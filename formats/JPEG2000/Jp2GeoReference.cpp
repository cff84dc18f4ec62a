/*
 * Turns the contents of a GeoTIFF or GML box into a `Jp2GeoReference`, and such a place back into
 * a GeoTIFF box. Both readers first collect geometry, units and texts, let `nameSystems` replace
 * texts by codes, and then have `Systems` work out the code from those texts. The writer starts
 * with `Systems` and hands its codes to the tags and keys. libtiff works on a byte vector through
 * `BoxStream`, so the vector and the stream have to outlive the open TIFF. Readers answer none,
 * and the writer an empty box, when something essential fails.
 */
#include "formats/JPEG2000/Jp2GeoReference.h"

#include <geotiff.h>
#include <geovalues.h>
#include <xtiffio.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <memory>
#include <numbers>
#include <pugixml.hpp>

#include "formats/common/CodecSupport.h"
#include "formats/common/text/AsciiText.h"
#include "formats/TIFF/EpsgSystem.h"
#include "formats/TIFF/GeoTIFFUtils.h"
#include "formats/TIFF/StreamedXTIFF.h"

using CodecSupport::equalsIgnoringCase;
using Correlation = Orvi::FormatCodecCorrelation;

namespace {

constexpr char const* geodetic = "GEODETIC";
constexpr char const* wgs84 = "WGS84";
constexpr std::string_view codePrefix = "EPSG:";

// --- Systems

/// The code that a text names if it is one of that kind, else 0.
int codeOf(std::string_view text, EpsgSystem::Kind kind) {
  // "WGS84" and "EPSG:4326" both come to 4326.
  int code = equalsIgnoringCase(text, wgs84) ? GCS_WGS_84 : 0;
  if (CodecSupport::startsWithIgnoringCase(text, codePrefix)) {
    text.remove_prefix(codePrefix.size());
    code = CodecSupport::takeInt(text).value_or(0);
    // The number has to be the whole rest: "EPSG:32633 north" names nothing.
    if (!text.empty()) return 0;
  }
  // A code of the other kind doesn't count, so "EPSG:4326" as a projection gives 0.
  return EpsgSystem::find(code).kind == kind ? code : 0;
}

// GeoTIFF keys hold `KvUserDefined` where a system is described without a code, so it must not be
// written out as "EPSG:n".
bool isCode(int code) { return code > 0 && code != KvUserDefined; }

// The inverse of `codeOf`: 4326 becomes "WGS84", 32633 becomes "EPSG:32633".
std::string textOf(int code) {
  return code == GCS_WGS_84 ? wgs84 : std::string(codePrefix) + std::to_string(code);
}

/// Replaces the texts for which there is a code.
void nameSystems(Jp2GeoReference& place, bool isGeographic, int projectedCode,
                 int geographicCode) {
  // Without a usable code, the text that the caller has set stays. So a citation has to be in
  // place before this is called.
  if (isGeographic) {
    place.projection = geodetic;
  } else if (isCode(projectedCode)) {
    place.projection = textOf(projectedCode);
    // The base of a known projected system goes before the geographic code that came with it, so
    // that datum and projection can't contradict each other.
    if (int const base = EpsgSystem::find(projectedCode).base; isCode(base))
      geographicCode = base;
  }
  if (isCode(geographicCode)) place.datum = textOf(geographicCode);
}

/// These files have one kind of feet, and no angles but degrees.
Correlation::Units unitsToReport(Correlation::Units units) {
  if (units == Correlation::SurveyFeet) return Correlation::Feet;
  bool const isOtherAngle =
      units == Correlation::Radians || units == Correlation::ArcSeconds;
  // Other angles are reported as no units. `fromGeoTiff` then looks at the stored unit before it
  // keeps a code.
  return isOtherAngle ? Correlation::NoUnits : units;
}

// --- GeoTIFF

/// The contents of the box, for libtiff.
class BoxStream : public Orvi::SeekableDataStreamInterface {
 public:
  // Keeps a reference only: writing changes the caller's vector.
  explicit BoxStream(std::vector<std::uint8_t>& bytes) : bytes_(bytes) {}

  void read(int count, unsigned char* bytes, int& got) override {
    // The position may lie behind the end after a seek, which gives 0 bytes. With 10 bytes,
    // position 8 and a count of 4, it gives 2.
    got = std::clamp(size() - position_, 0, count);
    if (got > 0) std::copy_n(&bytes_[position_], got, bytes);
    position_ += got;
  }
  bool write(int count, unsigned char const* bytes) override {
    // Never shrinks the box, and fills a gap with zeros: 4 bytes written at position 12 of an 8
    // byte box make it 16 long, with zeros from 8 to 11.
    bytes_.resize(std::max(size(), position_ + count));
    std::copy_n(bytes, count, bytes_.begin() + position_);
    position_ += count;
    return true;
  }
  bool open(StreamMode) override { return true; }
  bool reset() override { return true; }
  void close() override {}
  int seek(int offset, SeekBase base) override {
    int const from = base == FromStart ? 0 : base == FromEnd ? size() : position_;
    // Compares before adding, so that the sum can't overflow. A target before the start fails and
    // leaves the position as it was; one behind the end is allowed, as `read` and `write` cope
    // with it.
    if (offset < -from || offset > std::numeric_limits<int>::max() - from) return -1;
    return position_ = from + offset;
  }

 private:
  int size() const { return static_cast<int>(bytes_.size()); }

  std::vector<std::uint8_t>& bytes_;
  int position_ = 0;
};

using Tiff = std::unique_ptr<TIFF, decltype(&XTIFFClose)>;

// Closing goes through the stream too, so declare the stream before the result, which is then
// destroyed first.
Tiff openTiff(BoxStream& stream, char const* mode) {
  return {StreamedXTIFF(&stream, "GeoJP2", mode), XTIFFClose};
}

// Only whether the tag is there matters. The array belongs to libtiff and must not be freed.
bool hasPixelScale(TIFF* file) {
  std::uint32_t count = 0;
  double* scale = nullptr;
  return TIFFGetField(file, TIFFTAG_GEOPIXELSCALE, &count, &scale) == 1;
}

/// Says the same without a negative height: mirrored rows are mirrored columns, turned by
/// half.
void makeHeightPositive(Orvi::Vector2d& cell, double& rotation) {
  if (cell.y >= 0) return;
  // A cell of (2, -3) with rotation 0 becomes (-2, 3) with rotation pi. The width may be negative
  // afterwards.
  cell.negate();
  rotation = std::fmod(rotation + std::numbers::pi, 2 * std::numbers::pi);
}

void readSystems(GTIF* keys, Jp2GeoReference& place) {
  // A key that is absent leaves the 0, which `isCode` rejects.
  auto const number = [keys](geokey_t key) {
    unsigned short value = 0;
    GTIFKeyGetSHORT(keys, key, &value, 0, 1);
    return value;
  };
  auto const citation = [keys](geokey_t key) -> std::string {
    // Zeroed, so that an absent key reads as an empty text and gives `unnamed`.
    std::array<char, 1024> text{};
    GTIFKeyGetASCII(keys, key, text.data(), text.size());
    return text[0] != 0 ? text.data() : Jp2GeoReference::unnamed;
  };
  place.projection = citation(GTCitationGeoKey);
  place.datum = citation(GeogCitationGeoKey);
  nameSystems(place, number(GTModelTypeGeoKey) == ModelTypeGeographic,
              number(ProjectedCSTypeGeoKey), number(GeographicTypeGeoKey));
}

/// The systems that the texts of a place name, or else its code.
struct Systems {
  // With no projection named, degrees are the only hint that the system is geographic.
  explicit Systems(Jp2GeoReference const& place)
      : isGeographic(equalsIgnoringCase(place.projection, geodetic) ||
                     (!Jp2GeoReference::isNamed(place.projection) &&
                      place.units == Correlation::Degrees)),
        projectedCode(codeOf(place.projection, EpsgSystem::Projected)),
        geographicCode(codeOf(place.datum, EpsgSystem::Geographic)) {
    EpsgSystem::Kind const kind = EpsgSystem::find(place.code).kind;
    // A single named text is enough to ignore the place's code, which could otherwise contradict
    // it.
    if (kind == EpsgSystem::Unknown || Jp2GeoReference::isNamed(place.datum) ||
        Jp2GeoReference::isNamed(place.projection))
      return;
    // The kind of the code overrules the guess from the units: 32633 is projected even if the
    // place is told in degrees.
    isGeographic = kind == EpsgSystem::Geographic;
    (isGeographic ? geographicCode : projectedCode) = place.code;
  }

  // 0 if that system has no code, even where a projection without one stands on a known datum.
  int horizontalCode() const { return isGeographic ? geographicCode : projectedCode; }

  bool isGeographic;
  int projectedCode;
  int geographicCode;
};

Correlation::Units unitsToWrite(Correlation::Units units, Systems const& systems) {
  // Feet are left out if the system itself counts in either kind of feet. Units that are missing
  // stay so beside a code; without one they become degrees or metres, as the system is geographic
  // or not.
  int const code = systems.horizontalCode();
  // The system knows which kind of feet it has.
  if (units == Correlation::Feet &&
      unitsToReport(GeoTIFFUtils::correlationUnits(EpsgSystem::find(code).unit)) == units)
    return Correlation::NoUnits;
  if (units != Correlation::NoUnits || code != 0) return units;
  return systems.isGeographic ? Correlation::Degrees : Correlation::Metres;
}

/// Adds the keys for what the horizontal code doesn't say.
bool describeSystems(TIFF* file, Jp2GeoReference const& place, Systems const& systems) {
  // Needs the keys that `writeTags` has stored, since it adds to them and removes one.
  auto const keys = GeoTIFFUtils::openKeys(file);
  if (!keys) return false;
  auto const set = [&](geokey_t key, int value) {
    GTIFKeySet(keys.get(), key, TYPE_SHORT, 1, value);
  };
  auto const cite = [&](geokey_t key, std::string const& text) {
    GTIFKeySet(keys.get(), key, TYPE_ASCII, 0, text.c_str());
  };
  if (systems.geographicCode == 0 && Jp2GeoReference::isNamed(place.datum))
    cite(GeogCitationGeoKey, place.datum);
  if (systems.horizontalCode() == 0) {
    // Holds for projected systems alone: a geographic one with a code would have had a horizontal
    // code. So the user-defined value set below never replaces a known datum.
    if (systems.geographicCode != 0) set(GeographicTypeGeoKey, systems.geographicCode);
    // A count of -1 makes `GTIFKeySet` delete the key for linear units.
    if (systems.isGeographic) {
      set(GTModelTypeGeoKey, ModelTypeGeographic);
      set(GeographicTypeGeoKey, KvUserDefined);
      // Without a code, the units were taken for lengths.
      GTIFKeySet(keys.get(), ProjLinearUnitsGeoKey, TYPE_SHORT, -1);
      set(GeogAngularUnitsGeoKey, place.units == Correlation::ArcSeconds
                                      ? Angular_Arc_Second
                                  : place.units == Correlation::Radians ? Angular_Radian
                                                                        : Angular_Degree);
    } else if (Jp2GeoReference::isNamed(place.projection)) {
      set(GTModelTypeGeoKey, ModelTypeProjected);
      set(ProjectedCSTypeGeoKey, KvUserDefined);
      // `readSystems` takes the projection from this same key.
      cite(GTCitationGeoKey, place.projection);
    }
  }
  // Puts the keys into the TIFF's tags, which has to happen before `writePixel` writes the
  // directory.
  return GTIFWriteKeys(keys.get()) == 1;
}

bool writePixel(TIFF* file) {
  std::uint8_t pixel = 0;
  // The size and layout have to be set before the strip, and the directory comes last because it
  // stores all tags set so far.
  return TIFFSetField(file, TIFFTAG_IMAGEWIDTH, 1) &&
         TIFFSetField(file, TIFFTAG_IMAGELENGTH, 1) &&
         TIFFSetField(file, TIFFTAG_BITSPERSAMPLE, 8) &&
         TIFFSetField(file, TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_MINISBLACK) &&
         TIFFSetField(file, TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG) &&
         TIFFWriteEncodedStrip(file, 0, &pixel, 1) == 1 && TIFFWriteDirectory(file);
}

// --- GML

/// Whatever the prefix of its namespace.
bool isCalled(pugi::xml_node node, std::string_view name) {
  std::string_view const whole = node.name();
  // Without a colon, `npos` + 1 wraps to 0 and the whole name is compared; "gml:origin" is cut to
  // "origin".
  return whole.substr(whole.find(':') + 1) == name;
}

pugi::xml_node findBelow(pugi::xml_node top, std::string_view name) {
  // Gives an empty node when nothing matches. Searching that again is harmless, so callers can
  // chain searches and check only the final values.
  return top.find_node([name](pugi::xml_node node) { return isCalled(node, name); });
}

std::optional<Orvi::Vector2d> pairOf(pugi::xml_node node, bool isNorthFirst) {
  std::string_view text = node.text().get();
  auto const first = CodecSupport::takeDouble(text);
  // The numbers may be separated by a comma or not.
  if (text.starts_with(',')) text.remove_prefix(1);
  auto const second = CodecSupport::takeDouble(text);
  if (!first || !second) return std::nullopt;
  // Geographic EPSG systems put latitude first: "52 13" becomes x 13, y 52.
  return isNorthFirst ? Orvi::Vector2d(*second, *first) : Orvi::Vector2d(*first, *second);
}

/// Of the first name like "urn:ogc:def:crs:EPSG::4326" in a grid, else 0.
int codeOfGrid(pugi::xml_node grid) {
  auto const isNamed = [](pugi::xml_node node) { return !!node.attribute("srsName"); };
  // The grid's own attribute goes before those of nodes below it. Where there is none, the name is
  // empty and the answer 0.
  std::string_view const name =
      (isNamed(grid) ? grid : grid.find_node(isNamed)).attribute("srsName").value();
  if (name.find("EPSG") == name.npos && name.find("epsg") == name.npos) return 0;
  // Takes the digits at the end, whatever stands before them, so "EPSG::4326" and "epsg.xml#4326"
  // both give 4326.
  return CodecSupport::intOf(name.substr(name.find_last_not_of("0123456789") + 1));
}

}  // namespace

bool Jp2GeoReference::isNamed(std::string_view text) {
  return !text.empty() && !equalsIgnoringCase(text, unnamed);
}

std::optional<Jp2GeoReference> Jp2GeoReference::fromGeoTiff(std::vector<std::uint8_t> box,
                                                            Orvi::Size size) {
  BoxStream stream(box);
  Tiff const file = openTiff(stream, "r");
  if (!file) return std::nullopt;
  // The size is that of the JPEG 2000 image, as the TIFF in the box may have just one pixel.
  GeoTIFFUtils const tags(file.get(), size);
  auto const keys = GeoTIFFUtils::openKeys(file.get());
  if (!keys || !tags.isValidGeoTiff()) return std::nullopt;

  Jp2GeoReference place;
  tags.getResolution(place.cell.x, place.cell.y);
  tags.getRotation(place.rotation);
  tags.getSkew(place.skew);
  Orvi::Point2d upperLeft, upperRight, corner, lowerRight;
  tags.cornerPoints(upperLeft, upperRight, corner, lowerRight);
  if (tags.needsXFlip()) place.cell.x = -place.cell.x;
  // In the first case, the lower left corner is mirrored at the upper left one: with y 100 above
  // and 130 for the corner, it moves to 70.
  if (tags.needsYFlip()) {
    // Writers give the height in a pixel scale either sign: rows go south anyway. A
    // matrix means what it says.
    if (hasPixelScale(file.get()))
      corner = {2 * upperLeft.x - corner.x, 2 * upperLeft.y - corner.y};
    else
      place.cell.y = -place.cell.y;
  }
  // Has to follow the flips, which settle the sign of the height.
  makeHeightPositive(place.cell, place.rotation);
  place.lowerLeft.set(corner.x, corner.y, 0.0);

  tags.getHorizontalResolutionUnits(place.units);
  place.units = unitsToReport(place.units);
  readSystems(keys.get(), place);
  // Reads the texts that `readSystems` has just set, so it can't come earlier.
  int const code = Systems(place).horizontalCode();
  int const unit = tags.getStoredUnit().code;
  // Radians, for example, were turned into no units. The code is then kept only if no unit is
  // stored or the stored one is the system's own; otherwise it would give the coordinates a wrong
  // unit.
  if (place.units != Correlation::NoUnits || unit == 0 ||
      unit == EpsgSystem::find(code).unit)
    place.code = code;
  return place;
}

std::optional<Jp2GeoReference> Jp2GeoReference::fromGml(std::span<std::uint8_t const> box,
                                                        Orvi::Size size) {
  pugi::xml_document document;
  if (!document.load_buffer(box.data(), box.size())) return std::nullopt;
  pugi::xml_node const grid = findBelow(document, "RectifiedGrid");
  int const code = codeOfGrid(grid);
  EpsgSystem const& system = EpsgSystem::find(code);
  // Also decides the order of the coordinates in all pairs below.
  bool const isGeographic = system.kind == EpsgSystem::Geographic;

  pugi::xml_node const origin = findBelow(grid, "origin");
  auto centre = pairOf(findBelow(origin, "pos"), isGeographic);
  if (!centre) centre = pairOf(findBelow(origin, "coordinates"), isGeographic);
  Jp2GeoReference place;
  // Replaces the default of 1 by 1, so that a missing offset vector is noticed below.
  place.cell = {0, 0};
  for (pugi::xml_node const child : grid.children()) {
    if (!isCalled(child, "offsetVector")) continue;
    auto const offset = pairOf(child, isGeographic);
    // The zero tells which side a vector gives, whatever their order: (10, 0) is a width of 10,
    // (0, -10) a height of 10. A slanted vector sets neither, so a rotated grid is refused.
    if (offset && offset->y == 0) place.cell.x = offset->x;
    if (offset && offset->x == 0) place.cell.y = -offset->y;
  }
  if (!centre || place.cell.x <= 0 || place.cell.y <= 0) return std::nullopt;

  // The origin is the centre of the upper left pixel. With centre (505, 995), cells of 10 and 100
  // rows, the corner is at 505 - 5 = 500 and 995 - 10 * 99.5 = 0.
  place.lowerLeft.set(centre->x - place.cell.x / 2,
                      centre->y - place.cell.y * (size.height - 0.5), 0.0);
  place.units = unitsToReport(GeoTIFFUtils::correlationUnits(system.unit));
  nameSystems(place, isGeographic, code, isGeographic ? code : 0);
  // A number that `EpsgSystem` doesn't know stays in the projection's text, but gives the code 0.
  place.code = Systems(place).horizontalCode();
  return place;
}

std::vector<std::uint8_t> Jp2GeoReference::toGeoTiff(Orvi::Size size) const {
  std::vector<std::uint8_t> box;
  BoxStream stream(box);
  // Writes in little-endian order.
  Tiff file = openTiff(stream, "wl");
  if (!file) return {};
  Systems const systems(*this);
  GeoTIFFUtils tags(file.get(), size);
  tags.setHorizontalEpsgCode(systems.horizontalCode());
  tags.setHorizontalResolutionUnits(unitsToWrite(units, systems));
  // Nobody would believe a negative height in a pixel scale.
  Orvi::Vector2d sides = cell;
  // Copies, since the place itself must keep its cell and rotation.
  double angle = rotation;
  makeHeightPositive(sides, angle);
  tags.setResolution(sides.x, sides.y);
  tags.setRotation(angle);
  tags.setSkew(skew);
  tags.setTiePoint(lowerLeft);
  // Stops at the first failure. The order matters: tags, then the keys that build on them, then
  // the directory.
  bool const isWritten = tags.writeTags() &&
                         describeSystems(file.get(), *this, systems) &&
                         writePixel(file.get());
  // Closing can still write to the box, so it has to be done before the box is cleared or
  // returned.
  file.reset();
  if (!isWritten) box.clear();
  return box;
}
