/*
 * Copies corner, scale, rotation and resolution from one correlation to another, and turns seconds
 * of arc into degrees in place.
 */
#include "formats/common/geo/PlaceValues.h"

namespace CodecSupport {

using Correlation = Orvi::FormatCodecCorrelation;

void copyPlace(Correlation const& from, Correlation& to) {
  Orvi::Point3d point;
  Orvi::Vector2d vector;
  double rotation;
  from.getInsertionPoint(point);
  to.setInsertionPoint(point);
  from.getScale(vector);
  to.setScale(vector);
  from.getRotation(rotation);
  to.setRotation(rotation);
  from.getResolution(vector);
  to.setResolution(vector);
}

void replaceArcSeconds(Correlation& place) {
  constexpr double perDegree = 3600;
  Correlation::Units units;
  place.getResolutionUnits(units);
  // A second call changes nothing, because the first one leaves degrees behind.
  if (units != Correlation::ArcSeconds) return;
  Orvi::Point3d corner;
  Orvi::Vector2d pixel;
  place.getInsertionPoint(corner);
  place.getResolution(pixel);
  place.setInsertionPoint({corner.x / perDegree, corner.y / perDegree, corner.z});
  // The scale stays: the size of a pixel is scale times resolution, so dividing both would divide
  // it twice.
  place.setResolution({pixel.x / perDegree, pixel.y / perDegree});
  place.setResolutionUnits(Correlation::Degrees);
}

}  // namespace CodecSupport
