#pragma once

#include "formats/common/ReadFileBase.h"
#include "formats/common/RowIteratorBase.h"
#include "formats/PICT/PictReader.h"

class PictFormatCodec;

/// A PICT file. Each frame that is asked for reads it anew.
class PictReadFile : public CodecSupport::ReadFileBase {
 public:
  PictReadFile(PictFormatCodec const& codec, Orvi::FileSpecifier const& file,
               CodecSupport::SideFiles sideFiles);

  Orvi::ReadImageFileFrameInterface* getFrame(int index) override;

 private:
  CodecSupport::SideFiles sideFiles_;
};

class PictReadFileFrame : public CodecSupport::ReadFrameBase {
 public:
  /// `reader` is valid.
  PictReadFileFrame(PictReader reader, CodecSupport::SideFiles sideFiles);

  int index() const override;
  /// Copies nothing when asked for more entries than there are.
  void getPaletteEntries(int count, unsigned char* entries) override;
  Orvi::RowIteratorInterface* getRowIterator() override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;

 private:
  PictReader const reader_;
  CodecSupport::SideFiles sideFiles_;
};

class PictRowIterator : public CodecSupport::RowIteratorBase {
 public:
  /// The reader stays the frame's.
  PictRowIterator(PictReader const& reader, int rows, int columns);

  void getRow(Orvi::DataBuffer* row) override;

 private:
  PictReader const& reader_;
};
