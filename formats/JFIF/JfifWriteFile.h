#pragma once

#include <memory>

#include "formats/common/libraries/JpegCoder.h"
#include "formats/common/write/EncoderOutput.h"
#include "formats/common/WriteFileBase.h"
#include "formats/JFIF/JfifProperties.h"

class JfifFormatCodec;

class JfifWriteFileFrame : public CodecSupport::WriteFrameBase {
 public:
  /// `sideFiles` are those that the output can have, null for none.
  explicit JfifWriteFileFrame(CodecSupport::SideFiles sideFiles);

  /// Drops the properties set so far.
  bool setDataModel(Orvi::DataModelAttributes::DataModelType type) override;
  // These four throw for what the format doesn't have.
  bool setBitsPerPixel(int bits) override;
  bool setBitsUsedPerPixel(int bits) override;
  bool setNumPaletteEntries(int count) override;
  bool setPaletteEntries(unsigned char* entries) override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier) override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::StringBuffer const& name) override;
  /// Every comment is written; of the others the last one counts.
  bool setProperty(Orvi::FormatCodecPropertyInterface const* property) override;
  /// Correlations go too.
  void resetProperties() override;
  bool requiredPropertiesSet() const override;

  /// Throws unless the frame has a model, and the rows have its size and pixels.
  void requireFitting(Orvi::RowIteratorInterface& rows) const;
  void inscribeParameters(CodecSupport::JpegCompressor& jpeg);
  /// Between the start of the compressor and its first row.
  void addComments(CodecSupport::JpegCompressor& jpeg);

 private:
  bool isGray() const;
  bool isRgb() const;

  std::unique_ptr<JfifPropertySetIterator> properties_ =
      std::make_unique<JfifPropertySetIterator>();
};

class JfifWriteFile : public CodecSupport::WriteFileBase {
 public:
  /// The stream stays the caller's. Without one, the image goes to a new file.
  JfifWriteFile(JfifFormatCodec const& codec, Orvi::DataStreamInterface* stream);

  Orvi::WriteImageFileFrameInterface* newWriteImageFileFrameInterface() override;
  /// Creates the file, or throws. It goes again unless a frame is written into it.
  bool setFileName(Orvi::FileSpecifier const& file) override;
  /// 0 when it was stopped, or there is nothing to write or nowhere to write to.
  int writeImageFileFrame(Orvi::WriteImageFileFrameInterface* frame,
                          Orvi::RowIteratorInterface* rows) override;

 private:
  /// For one try. Null when there is neither a file name nor a stream.
  std::unique_ptr<CodecSupport::EncoderOutput> takeOutput();

  Orvi::DataStreamInterface* clientStream_;
  std::unique_ptr<CodecSupport::EncoderOutput> createdFile_;
  bool isWritten_ = false;
};
