#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "core/codec/RowIteratorInterface.h"
#include "core/codec/SeekableDataStreamInterface.h"
#include "formats/common/WriteFileBase.h"

class BmpFormatCodec;

/// A stored palette entry.
struct RgbQuad {
  RgbQuad() = default;
  RgbQuad(std::uint8_t red, std::uint8_t green, std::uint8_t blue)
      : bytes{blue, green, red, 255} {}
  std::array<std::uint8_t, 4> bytes{0, 0, 0, 255};
};

class BmpWriteFileFrame : public CodecSupport::WriteFrameBase {
 public:
  /// `sideFiles` are those that the output can have, null for none.
  explicit BmpWriteFileFrame(CodecSupport::SideFiles sideFiles);

  bool setDataModel(Orvi::DataModelAttributes::DataModelType type) override;
  bool setBitsUsedPerPixel(int bits) override;
  bool setNumPaletteEntries(int count) override;
  bool setPaletteEntries(unsigned char* entries) override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;
  using WriteFrameBase::getProperty;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::StringBuffer const& name) override;
  bool setProperty(Orvi::FormatCodecPropertyInterface const* property) override;
  void resetProperties() override;

  bool validBitmapInfo() const;
  int height() const { return format_.rows; }
  int width() const { return format_.columns; }
  int bitCount() const { return bitCount_; }
  /// Of a pixel in the rows that are handed over.
  int deliveredBits() const;
  /// Bytes before the pixels.
  std::int64_t dataOffset() const;
  /// Bytes of a stored row.
  std::int64_t stride() const;
  bool writeHeaders(Orvi::SeekableDataStreamInterface& output, bool isSigned) const;
  bool writeRows(Orvi::SeekableDataStreamInterface& output,
                 Orvi::RowIteratorInterface& rows) const;

 private:
  /// `levels` shades from black to white.
  void setGreyPalette(int levels);

  int bitCount_ = 0;  // of the file; 0 until it is known
  std::int32_t pixelsPerMetreX_ = 0;
  std::int32_t pixelsPerMetreY_ = 0;
  int numEntries_ = 0;
  std::array<RgbQuad, 256> palette_;
};

class BmpWriteFile : public CodecSupport::WriteFileBase {
 public:
  explicit BmpWriteFile(BmpFormatCodec const& codec);
  /// The stream stays the caller's. One that can't seek takes no image.
  BmpWriteFile(BmpFormatCodec const& codec, Orvi::DataStreamInterface* stream);

  Orvi::WriteImageFileFrameInterface* newWriteImageFileFrameInterface() override;
  int writeImageFileFrame(Orvi::WriteImageFileFrameInterface* frame,
                          Orvi::RowIteratorInterface* rows) override;

 private:
  Orvi::SeekableDataStreamInterface* clientStream_ = nullptr;
  bool isWritten_ = false;
};
