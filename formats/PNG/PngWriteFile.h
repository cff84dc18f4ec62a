#pragma once

#include <memory>

#include "formats/common/WriteFileBase.h"
#include "formats/PNG/PngProperties.h"

class PngEncoder;

class PngWriteFileFrame : public CodecSupport::WriteFrameBase {
 public:
  /// `sideFiles` are those that the output can have, null for none.
  explicit PngWriteFileFrame(CodecSupport::SideFiles sideFiles);

  /// Drops the properties set so far.
  bool setDataModel(Orvi::DataModelAttributes::DataModelType type) override;
  bool setBitsPerPixel(int bits) override;
  bool setBitsUsedPerPixel(int bits) override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier) override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::StringBuffer const& name) override;
  bool setProperty(Orvi::FormatCodecPropertyInterface const* property) override;
  /// Correlations go too.
  void resetProperties() override;
  bool requiredPropertiesSet() const override;

  /// Throws unless the rows have the size and the pixels of the frame.
  void requireFitting(Orvi::RowIteratorInterface& rows) const;
  /// Of a pixel of the file.
  int storedBits();
  /// All but the end of the file. False when the client stopped it.
  bool encode(PngEncoder& encoder, Orvi::RowIteratorInterface& rows);

 private:
  bool isRgb() const;
  bool isBitonal() const;
  int bitDepth() const;
  /// RGB has an alpha channel only when the client asks for one.
  int storedColorType();
  /// Sets header, palette and properties.
  void getPngStructures(png_struct_def* png, png_info_def* info);
  bool takes(PngFormatCodec::PngIdentifier identifier) const;
  /// A copy to be written, null for what the file can't hold.
  CodecSupport::Property toWrite(
      Orvi::FormatCodecPropertyInterface const* property) const;

  int bitsPerPixel_ = 0;
  int colorType_ = -1;  // until the model is set
  std::unique_ptr<PngPropertySetIterator> writeSet_ =
      std::make_unique<PngPropertySetIterator>();
};

class PngWriteFile : public CodecSupport::WriteFileBase {
 public:
  /// The stream stays the caller's. Without one, the image goes to a new file.
  PngWriteFile(PngFormatCodec const& codec, Orvi::DataStreamInterface* stream);

  Orvi::WriteImageFileFrameInterface* newWriteImageFileFrameInterface() override;
  /// 0 when it was stopped, or there is nothing to write or nowhere to write to.
  int writeImageFileFrame(Orvi::WriteImageFileFrameInterface* frame,
                          Orvi::RowIteratorInterface* rows) override;

 private:
  Orvi::DataStreamInterface* clientStream_;
  bool isWritten_ = false;
};
