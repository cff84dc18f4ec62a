/*
 * Holds what a georeferenced image says about its coordinate system: codes, units, resolution,
 * size and a description. Each setter stores its value unchecked. Callers ask the matching "has"
 * method first where there is one, since the getters also hand out the defaults.
 */
#include "core/property/FormatCodecGeoCorrelation.h"

namespace Orvi {

FormatCodecGeoCorrelation::FormatCodecGeoCorrelation() = default;

FormatCodecPropertyInterface* FormatCodecGeoCorrelation::clone() const {
  return new FormatCodecGeoCorrelation(*this);
}

void FormatCodecGeoCorrelation::getPixelType(PixelType& type) const { type = pixelType_; }

void FormatCodecGeoCorrelation::setPixelType(PixelType type) { pixelType_ = type; }

// Absence is encoded in the value itself, so setting 0 removes the code again. The vertical code
// works the same way.
bool FormatCodecGeoCorrelation::hasHorizontalEPSGCode() const {
  return horizontalEpsgCode_ != 0;
}

void FormatCodecGeoCorrelation::getHorizontalEPSGCode(int& code) const {
  code = horizontalEpsgCode_;
}

void FormatCodecGeoCorrelation::setHorizontalEPSGCode(int code) {
  horizontalEpsgCode_ = code;
}

bool FormatCodecGeoCorrelation::hasVerticalEPSGCode() const {
  return verticalEpsgCode_ != 0;
}

void FormatCodecGeoCorrelation::getVerticalEPSGCode(int& code) const {
  code = verticalEpsgCode_;
}

void FormatCodecGeoCorrelation::setVerticalEPSGCode(int code) {
  verticalEpsgCode_ = code;
}

void FormatCodecGeoCorrelation::getImageSize(Size& size) const { size = imageSize_; }

void FormatCodecGeoCorrelation::setImageSize(Size const& size) { imageSize_ = size; }

// NoUnits doubles as the mark for "not set"; passing it to setVerticalUnits() clears the units.
bool FormatCodecGeoCorrelation::hasVerticalUnits() const {
  return verticalUnits_ != NoUnits;
}

void FormatCodecGeoCorrelation::getVerticalUnits(Units& units) const {
  units = verticalUnits_;
}

void FormatCodecGeoCorrelation::setVerticalUnits(Units units) { verticalUnits_ = units; }

bool FormatCodecGeoCorrelation::hasVerticalResolution() const {
  return hasVerticalResolution_;
}

// Yields 1 as long as nothing was set.
void FormatCodecGeoCorrelation::getVerticalResolution(double& resolution) {
  resolution = verticalResolution_;
}

void FormatCodecGeoCorrelation::SetVerticalResolution(double const& resolution) {
  verticalResolution_ = resolution;
  // The flag is needed because 1 is both the default and a valid resolution: without it, an
  // explicit 1 would look like none. No setter takes the flag back.
  hasVerticalResolution_ = true;
}

// Presence follows from the stored text, so there is no flag to keep in step with it.
bool FormatCodecGeoCorrelation::hasGeoDescription() const {
  return geoDescription_.numDataBytes() > 0;
}

void FormatCodecGeoCorrelation::getGeoDescription(StringBuffer& text) const {
  text = geoDescription_;
}

void FormatCodecGeoCorrelation::setGeoDescription(StringBuffer const& text) {
  geoDescription_ = text;
}

}  // namespace Orvi
