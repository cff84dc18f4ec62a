#pragma once

#include <string_view>

#include "core/property/FormatCodecGeoCorrelation.h"
#include "formats/common/geo/CorrelationCSInfo.h"
#include "formats/NITF/NITFProperties.h"

class NITFDataSet;
class NITFImageHeader;

/// The lower-left corner of an image and its coordinate system, on WGS 84. It tells
/// neither the size of a pixel nor a rotation: the resolution is 1 by 1.
class NITFCorrelation
    : public NITFPropertyOf<NITFCorrelation, Orvi::FormatCodecGeoCorrelation>,
      public Orvi::CornerOnly {
 public:
  explicit NITFCorrelation(NITFPropertyId id = CornerCorrelation);

  /// A new one from the subheader's corners; null without them.
  static NITFCorrelation* createCorrelation(NITFDataSet const* dataSet, int frame);
  /// A new one from rational polynomials; null without them, and when the corners are in
  /// degrees too.
  static NITFCorrelation* createCorrelationRPC00B(NITFDataSet const* dataSet, int frame);

  bool hasCoordinateSystemDescription() const override;
  void getCoordinateSystemDescription(Orvi::StringBuffer& text) const override;

 private:
  NITFCorrelation(NITFPropertyId id, NITFImageHeader const& image);
  void placeInDegrees(Orvi::Point3d const& corner);
  void placeInZone(Orvi::Point3d const& corner, int zone,
                   CorrelationCSInfo::UTM_Hemisphere hemisphere);
  bool placeByMgrs(std::string_view corner);
  void placeByUtm(NITFImageHeader const& image);

  Orvi::StringBuffer coordinateSystem_;
};
