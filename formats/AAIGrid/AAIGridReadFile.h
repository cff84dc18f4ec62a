#pragma once

#include "formats/AAIGrid/AAIGridFile.h"
#include "formats/common/read/GridRowIteratorBase.h"
#include "formats/common/ReadFileBase.h"

class AAIGridFormatCodec;

/// An open grid. It outlives its frames and their rows.
class AAIGridReadFile : public CodecSupport::ReadFileBase {
 public:
  /// Throws when the file can't be opened.
  AAIGridReadFile(AAIGridFormatCodec const& codec, Orvi::FileSpecifier const& file,
                  Orvi::FindFileInterface* finder);

  /// Null for a grid that isn't usable.
  Orvi::ReadImageFileFrameInterface* getFrame(int index) override;

 private:
  AAIGridFile grid_;
};

class AAIGridReadFileFrame : public CodecSupport::ReadFrameBase {
 public:
  /// Of a usable grid.
  AAIGridReadFileFrame(AAIGridFile* grid, bool guessesUnits);

  Orvi::RowIteratorInterface* getRowIterator() override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;

 private:
  AAIGridFile* const grid_;
  bool const guessesUnits_;
};

class AAIGridRowIterator : public CodecSupport::GridRowIteratorBase {
 public:
  explicit AAIGridRowIterator(AAIGridFile* grid);

 private:
  bool readRow(int row, std::span<std::uint8_t> pixels) override;

  AAIGridFile* const grid_;
};
