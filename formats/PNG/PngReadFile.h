#pragma once

#include <memory>
#include <optional>

#include "formats/common/io/StreamReader.h"
#include "formats/common/ReadFileBase.h"
#include "formats/PNG/PngHeader.h"
#include "formats/PNG/PngProperties.h"

class PngDecoder;

/// An open PNG file. One whose chunks before the image data are damaged has no frame.
class PngReadFile : public CodecSupport::ReadFileBase {
 public:
  /// Throws when the file can't be opened.
  PngReadFile(PngFormatCodec const& codec, Orvi::FileSpecifier const& file,
              Orvi::FindFileInterface* finder);
  /// The stream stays the caller's, but is closed with this.
  PngReadFile(PngFormatCodec const& codec, Orvi::DataStreamInterface& stream);
  ~PngReadFile() override;

  int numFrames() const override;
  Orvi::ReadImageFileFrameInterface* getFrame(int index) override;

 private:
  friend class PngReadFileFrame0;

  void readHeader();
  /// One that stands before the first row.
  std::unique_ptr<PngDecoder> takeDecoder();

  std::unique_ptr<FormatStreamIo> const ownStream_;  // null: a client's
  Orvi::DataStreamInterface& stream_;
  CodecSupport::SharedStream const shared_{stream_};
  std::unique_ptr<PngDecoder> firstDecoder_;

  // Taken at once: what libpng tells changes when rows are read.
  std::optional<PngHeader> header_;
  CodecSupport::FrameFormat format_;
  PngPropertySetIterator listedProperties_;
  PngPropertySetIterator namedProperties_;
};

class PngReadFileFrame0 : public CodecSupport::ReadFrameBase {
 public:
  explicit PngReadFileFrame0(PngReadFile& file);

  Orvi::RowIteratorInterface* getRowIterator() override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier) override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::StringBuffer const& name) override;

 private:
  PngReadFile& file_;
};
