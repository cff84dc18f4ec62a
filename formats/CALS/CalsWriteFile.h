/*
 * Declares the two halves of writing CALS: a frame that gathers size and properties, and the file
 * that encodes it. A client gets the frame from newWriteImageFileFrameInterface, gives it
 * dimensions and properties, and passes it with its rows to writeImageFileFrame. The dimensions
 * must match those of the rows.
 */
#pragma once

#include "core/codec/DataStreamInterface.h"
#include "formats/CALS/CalsHeader.h"
#include "formats/common/WriteFileBase.h"

class CalsStringProperty;

class CalsWriteFileFrame : public CodecSupport::WriteFrameBase {
 public:
  using WriteFrameBase::WriteFrameBase;

  // Also true for a size beyond the header; fitsHeader() is what tells.
  bool setDimensions(int rows, int columns) override;
  // These three throw for all but bitonal pixels.
  bool setDataModel(Orvi::DataModelAttributes::DataModelType type) override;
  bool setBitsPerPixel(int bits) override;
  bool setBitsUsedPerPixel(int bits) override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier) override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::StringBuffer const& name) override;
  bool setProperty(Orvi::FormatCodecPropertyInterface const* property) override;
  void resetProperties() override;

  int rows() const { return format_.rows; }
  int columns() const { return format_.columns; }
  bool fitsHeader() const;
  CalsHeader const& header() const { return header_; }

 private:
  bool setText(CalsStringProperty const& property);

  // The setters change it directly, and it is written without further assembly.
  CalsHeader header_;
  bool isCompatible_ = false;
};

class CalsWriteFile : public CodecSupport::WriteFileBase {
 public:
  /// A stream stays the caller's. It is written as it stands, and closed.
  explicit CalsWriteFile(Orvi::ImageFormatCodec const& codec,
                         Orvi::DataStreamInterface* stream = nullptr);

  Orvi::WriteImageFileFrameInterface* newWriteImageFileFrameInterface() override;
  bool setFileName(Orvi::FileSpecifier const& file) override;
  /// Can be tried once.
  int writeImageFileFrame(Orvi::WriteImageFileFrameInterface* frame,
                          Orvi::RowIteratorInterface* rows) override;

 private:
  // Null when a named file is written.
  Orvi::DataStreamInterface* const clientStream_;
  // Set before the output is opened, and not cleared after a failure.
  bool hasTried_ = false;
};
