/*
 * Holds the values that place an image on a map: insertion point, scale, rotation, resolution and
 * its units. Setters store what they get without checks or conversion, so changing the units
 * leaves the resolution numbers as they were, and valid_ isn't recomputed. Derived classes can
 * override the accessors or write the fields themselves.
 */
#include "core/property/FormatCodecCorrelation.h"

namespace Orvi {

// Scale and resolution start at 1, so an untouched correlation means one map unit per pixel,
// unscaled.
FormatCodecCorrelation::FormatCodecCorrelation() : scale_(1, 1), resolution_(1, 1) {
  identifier_ = CorrelationProperty;
  dataType_ = StructuredValue;
  usage_ = CorrelationUsage;
  level_ = OrdinaryLevel;
}

FormatCodecPropertyInterface* FormatCodecCorrelation::clone() const {
  return new FormatCodecCorrelation(*this);
}

void FormatCodecCorrelation::getInsertionPoint(Point3d& point) const {
  point = insertionPoint_;
}

void FormatCodecCorrelation::setInsertionPoint(Point3d const& point) {
  insertionPoint_ = point;
}

void FormatCodecCorrelation::getScale(Vector2d& scale) const { scale = scale_; }

void FormatCodecCorrelation::setScale(Vector2d const& scale) { scale_ = scale; }

void FormatCodecCorrelation::getRotation(double& rotation) const { rotation = rotation_; }

void FormatCodecCorrelation::setRotation(double const& rotation) { rotation_ = rotation; }

void FormatCodecCorrelation::getResolution(Vector2d& resolution) const {
  resolution = resolution_;
}

void FormatCodecCorrelation::setResolution(Vector2d const& resolution) {
  resolution_ = resolution;
}

void FormatCodecCorrelation::getResolutionUnits(Units& units) const {
  units = resolutionUnits_;
}

void FormatCodecCorrelation::setResolutionUnits(Units units) { resolutionUnits_ = units; }

// A class that has a description needs to override this and the getter below together.
bool FormatCodecCorrelation::hasCoordinateSystemDescription() const { return false; }

void FormatCodecCorrelation::getCoordinateSystemDescription(StringBuffer& text) const {
  text = AsciiStringBuffer("");
}

bool FormatCodecCorrelation::isValid() const { return valid_; }

}  // namespace Orvi
