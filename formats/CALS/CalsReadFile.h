#pragma once

#include <memory>

#include "core/codec/DataStreamInterface.h"
#include "formats/CALS/CalsHeader.h"
#include "formats/common/io/StreamReader.h"
#include "formats/common/ReadFileBase.h"

class CalsReadFile : public CodecSupport::ReadFileBase {
 public:
  /// Throws when the file can't be opened.
  CalsReadFile(Orvi::ImageFormatCodec const& codec, Orvi::FileSpecifier const& file,
               Orvi::FindFileInterface* finder);
  /// The stream stays the caller's.
  CalsReadFile(Orvi::ImageFormatCodec const& codec, Orvi::DataStreamInterface* stream);

  Orvi::ReadImageFileFrameInterface* getFrame(int index) override;

 private:
  std::unique_ptr<Orvi::DataStreamInterface> const ownStream_;  // null: a client's
  CodecSupport::SharedStream const stream_;
};

class CalsReadFileFrame : public CodecSupport::ReadFrameBase {
 public:
  /// Reads the header. A stream that can't seek stands before it.
  explicit CalsReadFileFrame(CodecSupport::SharedStream const& stream);

  /// Whether there is anything to read. Only then may the rest be called.
  bool validate() const { return format_.rows > 0; }

  Orvi::RowIteratorInterface* getRowIterator() override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier) override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::StringBuffer const& name) override;

 private:
  CodecSupport::SharedStream const stream_;
  bool isBehindHeader_ = true;  // until rows are asked for
  CalsHeader header_;
};
