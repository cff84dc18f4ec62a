#pragma once

#include <cstdint>

#include "core/base/Size.h"
#include "core/property/FormatCodecCorrelation.h"

namespace Orvi {

/// A correlation that names its coordinate system.
class FormatCodecGeoCorrelation : public FormatCodecCorrelation {
 public:
  /// What map coordinates refer to.
  enum PixelType : std::int32_t {
    UnknownPixelType = 0,
    PixelIsArea = 1,
    PixelIsPoint = 2
  };

  FormatCodecGeoCorrelation();

  FormatCodecPropertyInterface* clone() const override;
  virtual void getPixelType(PixelType& type) const;
  virtual void setPixelType(PixelType type);
  /// EPSG codes are 0 when there is none. GeoTIFF files also have 32767, for a system of
  /// their own.
  virtual bool hasHorizontalEPSGCode() const;
  virtual void getHorizontalEPSGCode(int& code) const;
  virtual void setHorizontalEPSGCode(int code);
  virtual bool hasVerticalEPSGCode() const;
  virtual void getVerticalEPSGCode(int& code) const;
  virtual void setVerticalEPSGCode(int code);
  virtual void getImageSize(Size& size) const;
  virtual void setImageSize(Size const& size);
  virtual bool hasVerticalUnits() const;
  virtual void getVerticalUnits(Units& units) const;
  virtual void setVerticalUnits(Units units);
  virtual bool hasVerticalResolution() const;
  /// Elevation units per stored unit.
  virtual void getVerticalResolution(double& resolution);
  virtual void SetVerticalResolution(double const& resolution);
  virtual bool hasGeoDescription() const;
  virtual void getGeoDescription(StringBuffer& text) const;
  virtual void setGeoDescription(StringBuffer const& text);

 protected:
  PixelType pixelType_ = PixelIsArea;
  int horizontalEpsgCode_ = 0;
  int verticalEpsgCode_ = 0;
  Size imageSize_;
  Units verticalUnits_ = NoUnits;
  double verticalResolution_ = 1;
  StringBuffer geoDescription_;
  bool hasVerticalResolution_ = false;
};

}  // namespace Orvi
