#pragma once

#include <memory>

#include "formats/common/read/CodedRowIterator.h"
#include "formats/common/ReadFileBase.h"
#include "formats/Targa/TargaDecoder.h"

class TargaFormatCodec;

/// An open Targa file. Its frames read through its stream.
class TargaReadFile : public CodecSupport::ReadFileBase {
 public:
  /// Throws when the file can't be opened.
  TargaReadFile(TargaFormatCodec const& codec, Orvi::FileSpecifier const& file,
                Orvi::FindFileInterface* finder);
  /// The stream stays the caller's, but is closed with the file.
  TargaReadFile(TargaFormatCodec const& codec, Orvi::SeekableDataStreamInterface& stream);
  ~TargaReadFile() override;

  /// 0 when the stream doesn't open.
  int numFrames() const override;
  Orvi::ReadImageFileFrameInterface* getFrame(int index) override;

 private:
  std::unique_ptr<FormatStreamIo> ownStream_;  // null: a client's
  Orvi::SeekableDataStreamInterface& stream_;
};

class TargaReadFileFrame : public CodecSupport::ReadFrameBase {
 public:
  explicit TargaReadFileFrame(TargaDecoder const& decoder);

  Orvi::RowIteratorInterface* getRowIterator() override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;
  using ReadFrameBase::getProperty;
  Orvi::FormatCodecPropertyInterface* getProperty(Orvi::StringBuffer const&) override {
    return nullptr;
  }

 private:
  TargaDecoder const decoder_;
};

class TargaRowIterator : public CodecSupport::CodedRowIterator {
 public:
  explicit TargaRowIterator(TargaDecoder const& decoder);

 private:
  bool restart() override;
  void decodeRow(std::span<std::uint8_t> row) override;

  TargaDecoder decoder_;
};
