#pragma once

#include <memory>

#include "formats/common/ReadFileBase.h"
#include "formats/GIF/GifHeader.h"

class GifFormatCodec;

/// An open GIF file. Its frames read through its stream.
class GifReadFile : public CodecSupport::ReadFileBase {
 public:
  /// Throws when the file can't be opened.
  GifReadFile(GifFormatCodec const& codec, Orvi::FileSpecifier const& file,
              Orvi::FindFileInterface* finder);
  /// Throws unless the stream can seek. It stays the caller's, but is closed with each
  /// frame and with the file.
  GifReadFile(GifFormatCodec const& codec, Orvi::DataStreamInterface* stream);
  ~GifReadFile() override;

  Orvi::ReadImageFileFrameInterface* getFrame(int index) override;

 private:
  std::unique_ptr<FormatStreamIo> ownStream_;  // null: a client's
  Orvi::SeekableDataStreamInterface* stream_;
};

class GifReadFileFrame : public CodecSupport::ReadFrameBase {
 public:
  /// Throws when the file has no image that could be decoded.
  GifReadFileFrame(Orvi::SeekableDataStreamInterface& stream, bool closesStream);
  ~GifReadFileFrame() override;

  int index() const override;
  Orvi::RowIteratorInterface* getRowIterator() override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;
  using ReadFrameBase::getProperty;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::StringBuffer const& name) override;

 private:
  Orvi::SeekableDataStreamInterface& stream_;
  bool const closesStream_;
  GifHeader const header_;
};
