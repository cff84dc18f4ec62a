#pragma once

#include <vector>

#include "formats/common/read/GridRowIteratorBase.h"
#include "formats/common/ReadFileBase.h"
#include "formats/DTED/DTEDDataSet.h"

/// An open DTED file. It outlives its frames and their rows.
class DtedReadFile : public CodecSupport::ReadFileBase {
 public:
  DtedReadFile(Orvi::ImageFormatCodec const& codec, Orvi::FileSpecifier const& file,
               Orvi::FindFileInterface* finder);

  /// The file, and at level 0 those of its mean, least and greatest elevations.
  int numFilesInClosureSet() const override;
  Orvi::FileSpecifier getClosureSetMember(int index) const override;
  /// None for what is no DTED file.
  int numFrames() const override;
  Orvi::ReadImageFileFrameInterface* getFrame(int index) override;

 private:
  DTEDDataSet const dataSet_;
  std::vector<Orvi::FileSpecifier> files_;
};

/// Its rows are the profiles: columns of the picture, from the bottom up.
class DtedReadFileFrame : public CodecSupport::ReadFrameBase {
 public:
  explicit DtedReadFileFrame(DTEDDataSet const* dataSet);

  Orvi::RowIteratorInterface* getRowIterator() override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;

 private:
  DTEDDataSet const* const dataSet_;
};

class DtedRowIteratorData16 : public CodecSupport::GridRowIteratorBase {
 public:
  /// `rows` counts the profiles.
  DtedRowIteratorData16(DTEDDataSet const* dataSet, int rows, int columns);

 private:
  bool readRow(int row, std::span<std::uint8_t> pixels) override;

  DTEDDataSet const* const dataSet_;
};
