#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "core/base/FileSpecifier.h"
#include "core/codec/RowIteratorInterface.h"
#include "core/codec/SeekableDataStreamInterface.h"
#include "core/codec/WriteImageFileFrameInterface.h"
#include "core/codec/WriteImageFileInterface.h"
#include "formats/BMP/BmpProperties.h"
#include "formats/common/CodecSupport.h"

class BmpFormatCodec;

class BmpWriteFileFrame : public Orvi::WriteImageFileFrameInterface {
 public:
  struct PaletteEntry {
    std::uint8_t blue = 0, green = 0, red = 0, reserved = 255;
  };

  /// `sideFiles` are those that the output can have, null for none.
  explicit BmpWriteFileFrame(CodecSupport::SideFiles sideFiles);

  bool setDimensions(int rows, int columns) override;
  bool setDataModel(Orvi::DataModelAttributes::DataModelType type) override;
  /// The bits used decide what is written.
  bool setBitsPerPixel(int bits) override;
  bool setBitsUsedPerPixel(int bits) override;
  bool setNumPaletteEntries(int count) override;
  bool setPaletteEntries(unsigned char* entries) override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier) override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::StringBuffer const& name) override;
  bool setProperty(Orvi::FormatCodecPropertyInterface const* property) override;
  void resetProperties() override;
  bool requiredPropertiesSet() const override;

  bool validBitmapInfo() const;
  int height() const { return height_; }
  int width() const { return width_; }
  /// Bytes before the pixels.
  std::int64_t dataOffset() const;
  /// Bytes of a stored row.
  std::int64_t stride() const;
  bool writeHeaders(Orvi::SeekableDataStreamInterface& output) const;
  bool writeRows(Orvi::SeekableDataStreamInterface& output,
                 Orvi::RowIteratorInterface& rows) const;
  void writeSideFiles();

 private:
  /// `levels` shades from black to white.
  void setGreyPalette(int levels);

  int height_ = 0;
  int width_ = 0;
  int bitCount_ = 0;  // of the file; 0 until it is known
  std::int32_t pixelsPerMetreX_ = 0;
  std::int32_t pixelsPerMetreY_ = 0;
  Orvi::DataModelAttributes::DataModelType model_ = Orvi::DataModelAttributes::TypeData;
  int numEntries_ = 0;
  std::array<PaletteEntry, 256> palette_;
  CodecSupport::SideFiles sideFiles_;
  BmpPropertySetIterator correlations_;  // to write beside the image
};

class BmpWriteFile : public Orvi::WriteImageFileInterface {
 public:
  explicit BmpWriteFile(BmpFormatCodec const& codec);
  /// The stream stays the caller's. One that can't seek takes no image.
  BmpWriteFile(BmpFormatCodec const& codec, Orvi::DataStreamInterface* stream);

  Orvi::WriteImageFileFrameInterface* newWriteImageFileFrameInterface() override;
  Orvi::ImageFormatCodec const* formatCodec() const override;
  bool setFileName(Orvi::FileSpecifier const& file) override;
  Orvi::FileSpecifier const& fileName() const override;
  int numFilesInClosureSet() override;
  Orvi::FileSpecifier getClosureSetMember(int index) override;
  int writeImageFileFrame(Orvi::WriteImageFileFrameInterface* frame,
                          Orvi::RowIteratorInterface* rows) override;

 private:
  bool writeToClient(BmpWriteFileFrame const& frame, Orvi::RowIteratorInterface& rows);
  bool writeToFile(BmpWriteFileFrame const& frame, Orvi::RowIteratorInterface& rows);

  BmpFormatCodec const& codec_;
  Orvi::FileSpecifier file_;
  Orvi::SeekableDataStreamInterface* clientStream_ = nullptr;
  bool isWritten_ = false;
};
