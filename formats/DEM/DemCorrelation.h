#pragma once

#include "core/property/FormatCodecGeoCorrelation.h"
#include "formats/common/CodecProperty.h"
#include "formats/DEM/DemProperty.h"

class DEMDataSet;
class DEMHeader;
class DEMHeaderBuilder;

/// Where a DEM lies on the map. To be written, it needs a geo description and an EPSG
/// code that the format can name.
class DemCorrelation
    : public CodecSupport::CodecProperty<DemCorrelation, Orvi::FormatCodecGeoCorrelation,
                                         DemProperty> {
 public:
  /// In metres.
  DemCorrelation();

  /// A new one; null without a header.
  static DemCorrelation* createCorrelation(DEMDataSet const* dataSet);
  /// The other way: puts what a DEM can hold of it into the header of so many points.
  void describe(DEMHeaderBuilder& header, int rows, int columns) const;
  static double conversionValueFromUSSurveyFootToMeters() { return 0.3048006096; }

  bool hasCoordinateSystemDescription() const override { return true; }
  void getCoordinateSystemDescription(Orvi::StringBuffer& text) const override {
    text = systemDescription_;
  }

 private:
  void takeSystem(DEMHeader const& header);
  void describeSystem(DEMHeaderBuilder& header) const;

  Orvi::StringBuffer systemDescription_;
};
