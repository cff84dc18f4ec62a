#include "examples/support/Place.h"

#include <cmath>
#include <stdexcept>

#include "examples/support/Host.h"
#include "formats/TIFF/GeoTiffPlace.h"

namespace host {

namespace {

using Target = Orvi::FileWriteDescriptor;
using Place = Orvi::FormatCodecCorrelation;

Orvi::Vector2d pixelOf(Place const& place) {
  Orvi::Vector2d pixel, scale;
  place.getResolution(pixel);
  place.getScale(scale);
  return {pixel.x * scale.x, pixel.y * scale.y};
}

/// Some files offer a place that says nothing.
bool isBlank(Place const& place) {
  Orvi::Point3d corner;
  double rotation = 0;
  Place::Units units = Place::NoUnits;
  place.getInsertionPoint(corner);
  place.getRotation(rotation);
  place.getResolutionUnits(units);
  return corner == Orvi::Point3d() && pixelOf(place) == Orvi::Vector2d(1, 1) &&
         rotation == 0 && units == Place::NoUnits;
}

/// A scaled image covers the same ground with other pixels.
void scale(Place& place, Orvi::Size old, Orvi::Size size) {
  Orvi::Vector2d pixel;
  place.getResolution(pixel);
  place.setResolution({pixel.x * old.width / size.width,  //
                       pixel.y * old.height / size.height});
}

/// Whether its upper corners lie more than half a pixel from those of a rectangle.
bool isSlanted(Place const* place, Orvi::Size size) {
  auto const* const own = dynamic_cast<GeoTiffPlace const*>(place);
  if (!own) return false;
  Orvi::Vector2d const pixel = pixelOf(*place);
  return std::abs(std::sin(own->skew()) * pixel.y * size.height) > std::abs(pixel.x) / 2;
}

}  // namespace

bool copyPlace(Place& place, Orvi::Size old, Target& target, Orvi::Size size) {
  // DDS takes any property, and writes none.
  if (dynamic_cast<Orvi::CornerOnly*>(&place) || isBlank(place) ||
      isFormat(*target.formatCodec(), {".dds"}))
    return false;
  if (size != old) scale(place, old, size);
  if (!target.setProperty(&place))
    note(pathOf(target), "its place on the map can't be written");
  else if (isSlanted(&place, size) &&
           !isSlanted(propertyOf<Place>(target, Place::CorrelationProperty).get(), size))
    throw std::runtime_error(pathOf(target) + ": it can't lie slanted on the map");
  return true;
}

}  // namespace host
