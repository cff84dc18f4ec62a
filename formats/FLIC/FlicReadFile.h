#pragma once

#include "formats/common/ReadFileBase.h"
#include "formats/common/RowIteratorBase.h"
#include "formats/FLIC/FlicDecoder.h"

class FlicFormatCodec;

/// An animation. It tells how many frames it has, but gives the first one only.
class FlicReadFile : public CodecSupport::ReadFileBase {
 public:
  /// Throws when the file can't be opened.
  FlicReadFile(FlicFormatCodec const& codec, Orvi::FileSpecifier const& file);

  int numFrames() const override;
  Orvi::ReadImageFileFrameInterface* getFrame(int index) override;

 private:
  int const numFrames_;
};

class FlicPropertySetIterator : public Orvi::FormatCodecPropertySetIterator {};

class FlicReadFileFrame : public CodecSupport::ReadFrameBase {
 public:
  /// Decodes the picture; throws when that fails.
  explicit FlicReadFileFrame(Orvi::FileSpecifier const& file);

  Orvi::RowIteratorInterface* getRowIterator() override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;

 private:
  FlicPicture picture_;
};

class FlicRowIterator : public CodecSupport::RowIteratorBase {
 public:
  /// The picture stays the frame's.
  FlicRowIterator(FlicPicture const& picture, int rows, int columns);

  void getRow(Orvi::DataBuffer* row) override;

 private:
  FlicPicture const& picture_;
};
