#pragma once

#include "formats/BAIGrid/BAIGridDataset.h"
#include "formats/common/read/GridFrameBase.h"

/// An open coverage. It outlives its frames and their rows.
class BAIGridReadFile : public CodecSupport::ReadFileBase {
 public:
  /// Throws when a file that it needs can't be opened.
  BAIGridReadFile(Orvi::ImageFormatCodec const& codec, Orvi::FileSpecifier const& file,
                  CodecSupport::SideFiles sideFiles);

  // A coverage that isn't usable has neither files nor a frame.
  int numFilesInClosureSet() const override;
  Orvi::FileSpecifier getClosureSetMember(int index) const override;
  Orvi::ReadImageFileFrameInterface* getFrame(int index) override;

 private:
  CodecSupport::SideFiles const sideFiles_;
  BAIGridDataset coverage_;
};

class BAIGridReadFileFrame : public CodecSupport::GridFrameBase {
 public:
  /// Of a usable coverage.
  BAIGridReadFileFrame(BAIGridDataset* coverage,
                       CorrelationPropertySetIterator const* sideFiles);

  Orvi::RowIteratorInterface* getRowIterator() override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;

 private:
  BAIGridDataset* const coverage_;
};

/// The rows of a damaged tile throw.
class BAIGridRowIterator : public CodecSupport::GridRowIteratorBase {
 public:
  explicit BAIGridRowIterator(BAIGridDataset* coverage);

 private:
  bool readRow(int row, std::span<std::uint8_t> pixels) override;

  BAIGridDataset* const coverage_;
};
