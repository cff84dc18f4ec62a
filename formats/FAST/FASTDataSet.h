#pragma once

#include <cstdint>

#include "core/base/Point3d.h"
#include "core/base/Vector2d.h"
#include "core/property/FormatCodecCorrelation.h"
#include "formats/FAST/FASTHeader.h"

/// A header file and its bands. Each usable band is a frame; what takes a frame's index
/// without naming it answers the same for all.
class FASTDataSet {
 public:
  enum DataSetType : std::int32_t { Panchromatic = 0, Reflective = 1, Thermal = 2 };

  /// Looks for the band files, also through the finder, which it doesn't keep.
  FASTDataSet(FASTFormatCodec const& codec, Orvi::FileSpecifier const& headerFile,
              DataSetType type, Orvi::FindFileInterface* finder = nullptr);
  virtual ~FASTDataSet() = default;

  /// An Orvi::ImageFormatCodec::Decodability.
  int isDecodable() const { return decodability_; }
  Orvi::FileSpecifier const& headerFile() const { return headerFile_; }
  DataSetType type() const { return type_; }

  int getNumFrames() const { return static_cast<int>(adm_.usableBands.size()); }
  AdmHeader::_FASTBand const* getFrame(int frame) const {
    return &adm_.usableBands[frame];
  }
  char getBandCode(int frame) const { return getFrame(frame)->code; }
  /// False for a ninth band: the header has eight pairs.
  bool getBiasGain(int frame, double& bias, double& gain) const;

  void dimensions(int, int& rows, int& columns) const;
  /// How many of the rows the band files hold.
  int numStoredRows() const { return adm_.storedRows; }
  char const* getReqId(int) const { return adm_.reqId.c_str(); }
  char const* getLocationFirst(int) const { return adm_.locationFirst.c_str(); }
  char const* getAcquisitionDateFirst(int) const { return adm_.acquisitionDate.c_str(); }
  double getLookAngle(int) const { return adm_.lookAngle; }
  char const* getLocationLast(int) const { return adm_.locationLast.c_str(); }
  int getProductType(int) const { return adm_.productType; }
  int getProductSize(int) const { return adm_.productSize; }
  int getTypeOfProcessing(int) const { return adm_.typeOfProcessing; }
  int getResampling(int) const { return adm_.resampling; }

  void getResolution_2(int, Orvi::Vector2d& resolution) const;
  void getResolutionUnits_2(int, Orvi::FormatCodecCorrelation::Units& units) const;
  /// The lower left corner as the header has it.
  void getInsertionPoint_2(int, Orvi::Point3d& point) const;
  void getRotation_2(int, double& rotation) const { rotation = 0; }
  void getScale_2(int, Orvi::Vector2d& scale) const { scale.set(1, 1); }

  int getMapProjectionType(int) const { return geo_.projection; }
  /// A CorrelationCSInfo::ReferenceSystem.
  int getReferenceSystem(int) const;
  char const* getEllipsoid(int) const { return geo_.ellipsoid.c_str(); }
  char const* getDatum(int) const { return geo_.datum.c_str(); }
  /// A CorrelationCSInfo::ReferenceDatum.
  int getReferenceDatum(int) const;
  /// 15 terminated texts, 25 bytes apart.
  char const* getUSGSParams(int) const { return geo_.parameters.data(); }
  int getZoneNum(int) const { return geo_.zone; }
  int getCenterPixelNumber(int) const { return geo_.centerPixel; }
  int getCenterLineNumber(int) const { return geo_.centerLine; }
  int getOffset(int) const { return geo_.offset; }
  double getOrientationAngle(int) const { return geo_.orientationAngle; }
  double getSunElevationAngle(int) const { return geo_.sunElevationAngle; }
  double getSunAzimuthAngle(int) const { return geo_.sunAzimuthAngle; }

 private:
  bool parse();

  Orvi::FileSpecifier headerFile_;
  DataSetType type_;
  AdmHeader adm_;
  RadioHeader radio_;
  GeoHeader geo_;
  int decodability_;
};
