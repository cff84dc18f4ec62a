/*
 * Declares the frame that gathers the settings of a PCX image and the file object that creates
 * such frames and writes them. The frame keeps its palette and density itself and leaves size,
 * model and bit count in the base class's format. Its three public const methods serve the file
 * object at the moment of writing.
 */
#pragma once

#include <array>
#include <cstdint>

#include "formats/common/write/EarlyWriteFile.h"
#include "formats/PCX/PcxHeader.h"

class PcxWriteFileFrame : public CodecSupport::WriteFrameBase {
 public:
  /// `sideFiles` are those that the output can have, null for none.
  explicit PcxWriteFileFrame(CodecSupport::SideFiles sideFiles);

  bool setDimensions(int rows, int columns) override;
  bool setDataModel(Orvi::DataModelAttributes::DataModelType type) override;
  bool setBitsUsedPerPixel(int bits) override;
  bool setNumPaletteEntries(int count) override;
  bool setPaletteEntries(unsigned char* entries) override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;
  using WriteFrameBase::getProperty;
  // Declaring this overload would hide the base class's lookup by type, on which its definition
  // relies; the using declaration above keeps that one visible.
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::StringBuffer const& name) override;
  bool setProperty(Orvi::FormatCodecPropertyInterface const* property) override;
  void resetProperties() override;

  bool validPcxInfo() const;
  PcxHeader header() const;
  bool writeEndPalette(Orvi::DataStreamInterface& output) const;

 private:
  // Three bytes for each entry, and filled from construction on, so it can be written at any time.
  std::array<std::uint8_t, PcxHeader::endPaletteBytes> palette_;
  // Starts at 256 so that an 8-bit palette image is accepted without a call that sets the count.
  int numEntries_ = 256;
  // Both densities are 0 until a density property is set, and again after a reset.
  std::uint16_t dotsPerInchX_ = 0;
  std::uint16_t dotsPerInchY_ = 0;
};

class PcxWriteFile : public CodecSupport::EarlyWriteFile {
 public:
  using EarlyWriteFile::EarlyWriteFile;

  Orvi::WriteImageFileFrameInterface* newWriteImageFileFrameInterface() override;

 private:
  bool checkAndWrite(Orvi::WriteImageFileFrameInterface* frame,
                     Orvi::RowIteratorInterface* rows) override;
};
