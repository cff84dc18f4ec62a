#pragma once

#include "formats/BAIGrid/BAIGridDataset.h"
#include "formats/common/read/GridRowIteratorBase.h"
#include "formats/common/ReadFileBase.h"

/// An open coverage. It outlives its frames and their rows.
class BAIGridReadFile : public CodecSupport::ReadFileBase {
 public:
  /// Throws when a file that it needs can't be opened.
  BAIGridReadFile(Orvi::ImageFormatCodec const& codec, Orvi::FileSpecifier const& file,
                  Orvi::FindFileInterface* finder);

  // A coverage that isn't usable has neither files nor a frame.
  int numFilesInClosureSet() const override;
  Orvi::FileSpecifier getClosureSetMember(int index) const override;
  Orvi::ReadImageFileFrameInterface* getFrame(int index) override;

 private:
  BAIGridDataset coverage_;
};

class BAIGridReadFileFrame : public CodecSupport::ReadFrameBase {
 public:
  /// Of a usable coverage.
  explicit BAIGridReadFileFrame(BAIGridDataset* coverage);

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
