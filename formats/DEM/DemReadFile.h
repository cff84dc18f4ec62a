#pragma once

#include "formats/common/read/GridRowIteratorBase.h"
#include "formats/common/ReadFileBase.h"
#include "formats/DEM/DEMDataSet.h"

/// An open DEM file. It outlives its frames and their rows.
class DemReadFile : public CodecSupport::ReadFileBase {
 public:
  DemReadFile(Orvi::ImageFormatCodec const& codec, Orvi::FileSpecifier const& file,
              Orvi::FindFileInterface* finder);

  /// The elevations and their overview; none for what is no DEM.
  int numFrames() const override;
  Orvi::ReadImageFileFrameInterface* getFrame(int index) override;

 private:
  DEMDataSet const dataSet_;
};

/// Its rows are the profiles: columns of the picture, from the bottom up.
class DemReadFileFrame : public CodecSupport::ReadFrameBase {
 public:
  DemReadFileFrame(DEMDataSet const* dataSet, int index);

  int index() const override { return index_; }
  Orvi::RowIteratorInterface* getRowIterator() override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;

 private:
  DEMDataSet const* const dataSet_;
  int const index_;
};
