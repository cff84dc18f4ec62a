#pragma once

/// What GeoTIFF tags say of a place, and world files can't: in TIFF files, and in JP2
/// files, which hold the same tags.
class GeoTiffPlace {
 public:
  virtual ~GeoTiffPlace() = default;
  /// How much further than the rows the columns are turned, in radians.
  double skew() const { return skew_; }

 protected:
  double skew_ = 0;
};
