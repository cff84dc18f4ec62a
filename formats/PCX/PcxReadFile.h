#pragma once

#include <memory>

#include "formats/common/ReadFileBase.h"
#include "formats/PCX/PcxHeader.h"

class PcxFormatCodec;

/// An open PCX file. Nothing is read before its frame is asked for.
class PcxReadFile : public CodecSupport::ReadFileBase {
 public:
  PcxReadFile(PcxFormatCodec const& codec, Orvi::FileSpecifier const& file,
              Orvi::FindFileInterface* finder);
  /// The stream stays the caller's, and open.
  PcxReadFile(PcxFormatCodec const& codec, Orvi::SeekableDataStreamInterface& stream);

  /// The one frame, whatever the index.
  Orvi::ReadImageFileFrameInterface* getFrame(int index) override;

 private:
  Orvi::SeekableDataStreamInterface* clientStream_ = nullptr;
};

class PcxReadFileFrame : public CodecSupport::ReadFrameBase {
 public:
  /// `ownStream` is `stream`, or null when that is a client's.
  PcxReadFileFrame(Orvi::SeekableDataStreamInterface& stream,
                   std::unique_ptr<FormatStreamIo> ownStream, PcxHeader const& header);

  int index() const override;
  Orvi::RowIteratorInterface* getRowIterator() override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;
  using ReadFrameBase::getProperty;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::StringBuffer const& name) override;

 private:
  void takeBitonalPalette();
  void readPalette();
  void choosePixelFormat();

  Orvi::SeekableDataStreamInterface& stream_;
  std::unique_ptr<FormatStreamIo> ownStream_;
  PcxHeader const header_;
};
