#pragma once

#include <cstdint>

#include "core/base/Point3d.h"
#include "core/base/StringBuffer.h"
#include "core/base/Vector2d.h"
#include "core/property/FormatCodecPropertyInterface.h"

namespace Orvi {

/// Where an image lies on a map.
class FormatCodecCorrelation : public FormatCodecPropertyInterface {
 public:
  enum Units : std::int32_t {
    NoUnits = 0,
    /// Of the heights in a grid written as text.
    GridMetres = 1,
    Centimetres = 3,
    Metres = 4,
    Inches = 6,
    Feet = 7,
    SurveyFeet = 8,
    Radians = 23,
    ArcSeconds = 24,
    Degrees = 25,
  };

  FormatCodecCorrelation();

  FormatCodecPropertyInterface* clone() const override;
  /// The outer corner of the lower left pixel.
  virtual void getInsertionPoint(Point3d& point) const;
  virtual void setInsertionPoint(Point3d const& point);
  /// Factors applied to the resolution.
  virtual void getScale(Vector2d& scale) const;
  virtual void setScale(Vector2d const& scale);
  /// In radians, counter-clockwise.
  virtual void getRotation(double& rotation) const;
  virtual void setRotation(double const& rotation);
  /// Map units per pixel.
  virtual void getResolution(Vector2d& resolution) const;
  virtual void setResolution(Vector2d const& resolution);
  virtual void getResolutionUnits(Units& units) const;
  virtual void setResolutionUnits(Units units);
  virtual bool hasCoordinateSystemDescription() const;
  virtual void getCoordinateSystemDescription(StringBuffer& text) const;
  /// Whether the values can be used.
  virtual bool isValid() const;

 protected:
  // Codecs set these directly.
  Point3d insertionPoint_;
  Vector2d scale_;
  double rotation_ = 0;
  Vector2d resolution_;
  Units resolutionUnits_ = NoUnits;
  bool valid_ = true;
};

/// Correlations that know one corner, but no size of the pixels, derive from it: no other
/// image can be put there.
struct CornerOnly {
  virtual ~CornerOnly() = default;
};

}  // namespace Orvi
