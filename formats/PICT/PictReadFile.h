#pragma once

#include "formats/common/ReadFileBase.h"
#include "formats/common/RowIteratorBase.h"
#include "formats/PICT/PictReader.h"

class PictFormatCodec;

/// A PICT file. Each frame that is asked for reads it anew.
class PictReadFile : public CodecSupport::ReadFileBase {
 public:
  PictReadFile(PictFormatCodec const& codec, Orvi::FileSpecifier const& file,
               Orvi::FindFileInterface* finder);

  Orvi::ReadImageFileFrameInterface* getFrame(int index) override;
};

class PictReadFileFrame : public CodecSupport::ReadFrameBase {
 public:
  /// `reader` is valid.
  explicit PictReadFileFrame(PictReader reader);

  int index() const override;
  /// Copies nothing when asked for more entries than there are.
  void getPaletteEntries(int count, unsigned char* entries) override;
  Orvi::RowIteratorInterface* getRowIterator() override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;

 private:
  PictReader const reader_;
};

class PictRowIterator : public CodecSupport::RowIteratorBase {
 public:
  /// The reader stays the frame's.
  PictRowIterator(PictReader const& reader, int rows, int columns);

  void getRow(Orvi::DataBuffer* row) override;

 private:
  PictReader const& reader_;
};
