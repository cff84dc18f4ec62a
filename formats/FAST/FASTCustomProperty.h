#pragma once

#include <cstdint>

/// What the properties of FAST frames are known by.
class FASTCustomProperty {
 public:
  enum FASTPropertyId : std::int32_t {
    /// One choice of an exclusive set.
    Choice = 0,
    BandType = 1,
    BandFilename = 2,
    ReqId = 3,
    LocationFirst = 4,
    AcquisitionDateFirst = 5,
    LookAngle = 6,
    LocationLast = 7,
    ProductType = 8,
    ProductSize = 9,
    TypeOfProcessing = 10,
    Resampling = 11,
    Bias = 12,
    Gain = 13,
    MapProjectionType = 14,
    Ellipsoid = 15,
    Datum = 16,
    USGSParams = 17,
    ZoneNum = 18,
    CenterPixelNumber = 19,
    CenterLineNumber = 20,
    Offset = 21,
    OrientationAngle = 22,
    SunElevationAngle = 23,
    SunAzimuthAngle = 24,
    Correlation = 25,
    /// Has a name, but no frame has such a property.
    Reserved = 26,
    Samples = 27,
  };

  explicit FASTCustomProperty(FASTPropertyId id) : fastId_(id) {}
  virtual ~FASTCustomProperty() = default;

  FASTPropertyId getFASTId() const { return fastId_; }

 private:
  FASTPropertyId fastId_;
};
