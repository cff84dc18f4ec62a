#pragma once

#include <memory>

#include "formats/common/io/StreamReader.h"
#include "formats/common/libraries/JpegCoder.h"
#include "formats/common/ReadFileBase.h"
#include "formats/JFIF/JfifProperties.h"

class JfifFormatCodec;

/// An open JPEG file. Nothing is read before its frame is asked for.
class JfifReadFile : public CodecSupport::ReadFileBase {
 public:
  JfifReadFile(JfifFormatCodec const& codec, Orvi::FileSpecifier const& file,
               Orvi::FindFileInterface* finder);
  /// The stream stays the caller's.
  JfifReadFile(JfifFormatCodec const& codec, Orvi::DataStreamInterface& stream);

  /// Throws when the file can't be opened or its header is damaged.
  Orvi::ReadImageFileFrameInterface* getFrame(int index) override;

 private:
  Orvi::DataStreamInterface* clientStream_ = nullptr;
  bool isStreamRead_ = false;
};

class JfifReadFileFrame : public CodecSupport::ReadFrameBase {
 public:
  explicit JfifReadFileFrame(Orvi::FileSpecifier const& file);
  explicit JfifReadFileFrame(Orvi::DataStreamInterface& stream);

  /// Throws for what is neither grey, RGB nor CMYK.
  Orvi::RowIteratorInterface* getRowIterator() override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier) override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::StringBuffer const& name) override;

 private:
  /// One that has read the header, from where the stream stands.
  static std::unique_ptr<CodecSupport::JpegDecompressor> createCInfo(
      Orvi::DataStreamInterface& stream);
  void initializeJpeg(jpeg_decompress_struct const& header);
  void takeDensity(jpeg_decompress_struct const& header);
  std::unique_ptr<CodecSupport::JpegDecompressor> takeDecompressor();

  JfifPropertySetIterator properties_;
  std::unique_ptr<FormatStreamIo> const ownStream_;  // null: a client's
  CodecSupport::SharedStream const stream_;
  // These two go to the next row iterator.
  std::unique_ptr<CodecSupport::StreamReader> reader_ =
      std::make_unique<CodecSupport::StreamReader>(stream_);
  std::unique_ptr<CodecSupport::JpegDecompressor> firstDecompressor_;
};
