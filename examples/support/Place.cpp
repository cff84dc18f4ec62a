#include "examples/support/Place.h"

#include <cmath>
#include <cstdlib>
#include <stdexcept>
#include <string>

#include "examples/support/Host.h"
#include "formats/JPEG2000/Jpeg2000Properties.h"
#include "formats/TIFF/EpsgSystem.h"
#include "formats/TIFF/GeoTiffCorrelation.h"

namespace host {

namespace {

using Target = Orvi::FileWriteDescriptor;
using Place = Orvi::FormatCodecCorrelation;
using GeoPlace = Orvi::FormatCodecGeoCorrelation;

/// In the words of JP2 files, whatever the class of the place.
Jp2GeoReference geometryOf(Place const& place) {
  if (auto const* const own = dynamic_cast<Jpeg2000Correlation const*>(&place))
    return own->place();
  Jp2GeoReference geometry;
  Orvi::Vector2d pixel, scale;
  place.getInsertionPoint(geometry.lowerLeft);
  place.getResolution(pixel);
  place.getScale(scale);
  geometry.cell = {pixel.x * scale.x, pixel.y * scale.y};
  place.getRotation(geometry.rotation);
  place.getResolutionUnits(geometry.units);
  if (auto const* const tiff = dynamic_cast<GeoTiffCorrelation const*>(&place))
    geometry.skew = tiff->skew();
  return geometry;
}

/// A scaled image covers the same ground with other pixels.
void scale(Place& place, Orvi::Size old, Orvi::Size size) {
  Orvi::Vector2d pixel;
  place.getResolution(pixel);
  place.setResolution({pixel.x * old.width / size.width,  //
                       pixel.y * old.height / size.height});
}

/// JP2 files name their system in two texts, and take a place of their own class only.
/// False without an EPSG code in its usual units: a world file has to do.
bool setWithTexts(Place const& place, Target& target) {
  int code = 0;
  if (auto const* const geo = dynamic_cast<GeoPlace const*>(&place))
    geo->getHorizontalEPSGCode(code);
  if (code == 0) return false;
  EpsgSystem const system = EpsgSystem::find(code);
  Jp2GeoReference geometry = geometryOf(place);
  if (geometry.units == Place::NoUnits ||
      geometry.units != GeoTIFFUtils::correlationUnits(system.unit))
    return false;
  geometry.units = Place::NoUnits;  // those of the system, which may be any kind of feet

  auto const set = [&](Jpeg2000StringProperty::TypeId type, std::string const& text) {
    Jpeg2000StringProperty const property(Orvi::AsciiStringBuffer(text.c_str()), type);
    target.setProperty(&property);
  };
  std::string const name = "EPSG:" + std::to_string(code);
  bool const isGeographic = system.kind == EpsgSystem::Geographic;
  set(Jpeg2000StringProperty::Projection, isGeographic ? "GEODETIC" : name);
  if (isGeographic) set(Jpeg2000StringProperty::Datum, name);
  Jpeg2000Correlation const own(geometry);
  return target.setProperty(&own);
}

/// Of "WGS84 / EPSG:32632", "EPSG:4269 / GEODETIC" and the like; 0 when there is none.
int epsgCodeOf(Jpeg2000Correlation const& place) {
  Orvi::StringBuffer description;
  place.getCoordinateSystemDescription(description);
  std::string const text = utf8(description);
  if (text == "WGS84 / GEODETIC") return 4326;
  std::string const prefix = text.ends_with(" / GEODETIC") ? "EPSG:" : " / EPSG:";
  auto const found = text.find(prefix);
  return found == text.npos ? 0 : std::atoi(text.c_str() + found + prefix.size());
}

/// The other way: TIFF files take a place with the code as a number. False without one.
bool setWithCode(Place const& place, Target& target) {
  auto const* const given = dynamic_cast<Jpeg2000Correlation const*>(&place);
  int const code = given ? epsgCodeOf(*given) : 0;
  if (code == 0) return false;
  GeoPlace geo;
  static_cast<Place&>(geo) = place;
  geo.setHorizontalEPSGCode(code);
  // JP2 files have one name for all kinds of feet.
  auto const usual = GeoTIFFUtils::correlationUnits(EpsgSystem::find(code).unit);
  if (given->place().units == Place::Feet &&
      (usual == Place::Feet || usual == Place::SurveyFeet))
    geo.setResolutionUnits(Place::NoUnits);
  return target.setProperty(&geo);
}

/// Whether its upper corners lie more than half a pixel from those of a rectangle.
bool isSlanted(Place const& place, Orvi::Size size) {
  Jp2GeoReference const geometry = geometryOf(place);
  return std::abs(std::sin(geometry.skew) * geometry.cell.y * size.height) >
         std::abs(geometry.cell.x) / 2;
}

}  // namespace

bool copyPlace(Place& place, Orvi::Size old, Target& target, Orvi::Size size) {
  auto const& codec = *target.formatCodec();
  // Some files offer a place that says nothing. DDS takes any property, and writes none.
  if (dynamic_cast<Orvi::CornerOnly*>(&place) || geometryOf(place) == Jp2GeoReference() ||
      isFormat(codec, {".dds"}))
    return false;
  if (size != old) scale(place, old, size);

  bool const isJp2 = isFormat(codec, {".jp2"}), isTiff = isFormat(codec, {".tif"});
  if (isJp2 && setWithTexts(place, target)) return true;
  bool const isTaken =
      (isTiff && setWithCode(place, target)) || target.setProperty(&place);
  bool const keepsSlant = (isJp2 && dynamic_cast<Jpeg2000Correlation*>(&place)) ||
                          (isTiff && dynamic_cast<GeoTiffCorrelation*>(&place));
  if (isTaken && !keepsSlant && isSlanted(place, size))
    throw std::runtime_error(pathOf(target) + ": it can't lie slanted on the map");
  if (!isTaken) note(pathOf(target), "its place on the map can't be written");
  return true;
}

}  // namespace host
