#pragma once

#include <memory>

#include "formats/common/WriteFileBase.h"
#include "formats/DEM/DEMBuilder.h"
#include "formats/DEM/DemCorrelation.h"
#include "formats/DEM/DemProperty.h"

/// Float elevations to be written. They are held whole, since the file has them by
/// columns. Of the properties set, the first DemCorrelation and DemVoidData shape the
/// file. Later places move that one, and leave its coordinate system unless
/// they name another.
class DemWriteFileFrame : public CodecSupport::WriteFrameBase {
 public:
  using WriteFrameBase::WriteFrameBase;

  // These throw for anything but floats.
  bool setDataModel(Orvi::DataModelAttributes::DataModelType type) override;
  bool setBitsPerPixel(int bits) override;
  bool setBitsUsedPerPixel(int bits) override;
  bool setNumPaletteEntries(int count) override;
  bool setPaletteEntries(unsigned char* entries) override;

  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;
  using WriteFrameBase::getProperty;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::StringBuffer const& name) override;
  bool setProperty(Orvi::FormatCodecPropertyInterface const* property) override;
  /// Correlations go too.
  void resetProperties() override;
  bool requiredPropertiesSet() const override;

  /// Pulls all rows into a new data set. False when that can't be written.
  bool buildDEM(Orvi::RowIteratorInterface* rows);
  /// Whether that was because the client stopped the rows.
  bool wasStopped() const { return wasStopped_; }
  bool setDEMProperties();
  /// The first that was set with this id, or null. It stays the frame's.
  Orvi::FormatCodecPropertyInterface* getDemProperty(DemProperty::DemPropertyId id) const;

  DEMDataSet const* dataSet() const { return dataSet_.get(); }
  int height() const { return format_.rows; }
  int width() const { return format_.columns; }

 private:
  /// The place that shapes the file; null before there is one.
  DemCorrelation* place() const;
  bool beginProfiles();
  bool fillProfiles(Orvi::RowIteratorInterface& rows);

  std::unique_ptr<DEMBuilder> dataSet_;
  std::unique_ptr<CodecSupport::PropertyList> properties_ =
      std::make_unique<CodecSupport::PropertyList>();
  bool wasStopped_ = false;
};

class DemWriteFile : public CodecSupport::WriteFileBase {
 public:
  using WriteFileBase::WriteFileBase;

  Orvi::WriteImageFileFrameInterface* newWriteImageFileFrameInterface() override;
  int writeImageFileFrame(Orvi::WriteImageFileFrameInterface* frame,
                          Orvi::RowIteratorInterface* rows) override;

 private:
  bool isWritten_ = false;
};
