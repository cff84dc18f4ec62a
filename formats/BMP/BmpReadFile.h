#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "core/base/FileSpecifier.h"
#include "core/codec/ReadImageFileFrameInterface.h"
#include "core/codec/ReadImageFileInterface.h"
#include "core/codec/SeekableDataStreamInterface.h"
#include "formats/BMP/BmpHeader.h"
#include "formats/common/CodecSupport.h"

class BmpFormatCodec;

/// An open BMP file. Nothing is read before its frame is asked for.
class BmpReadFile : public Orvi::ReadImageFileInterface {
 public:
  BmpReadFile(BmpFormatCodec const& codec, Orvi::FileSpecifier const& file,
              CodecSupport::SideFiles sideFiles);
  /// The stream stays the caller's.
  BmpReadFile(BmpFormatCodec const& codec, Orvi::DataStreamInterface* stream);

  Orvi::ImageFormatCodec const* formatCodec() const override;
  Orvi::FileSpecifier const& fileName() const override;
  int numFilesInClosureSet() const override;
  Orvi::FileSpecifier getClosureSetMember(int index) const override;
  int numFrames() const override;
  /// The one frame, whatever the index.
  Orvi::ReadImageFileFrameInterface* getFrame(int index) override;

 private:
  BmpFormatCodec const& codec_;
  Orvi::FileSpecifier file_;
  CodecSupport::SideFiles sideFiles_;
  Orvi::DataStreamInterface* clientStream_ = nullptr;
};

class BmpReadFileFrame : public Orvi::ReadImageFileFrameInterface {
 public:
  /// Throws when the file can't be opened.
  BmpReadFileFrame(Orvi::FileSpecifier const& file, CodecSupport::SideFiles sideFiles);
  explicit BmpReadFileFrame(Orvi::SeekableDataStreamInterface& stream);

  /// Whether there is anything to read. Only then may the rest be called.
  bool validate() const;

  bool isSupportedAccessMethod(AccessMethod method) const override;
  int index() const override;
  using ReadImageFileFrameInterface::dimensions;
  void dimensions(int& rows, int& columns) const override;
  Orvi::DataModelAttributes::DataModelType dataModel() const override;
  Orvi::DataModelAttributes::BitsPerPixel bitsPerPixel() const override;
  int bitsUsedPerPixel() const override;
  Orvi::DataModelAttributes::DataType dataType() const override;
  Orvi::DataModelAttributes::BitFields bitFields() const override;
  Orvi::Orientation dataOrientation() override;
  int numPaletteEntries() override;
  void getPaletteEntries(int count, unsigned char* entries) override;
  Orvi::RowIteratorInterface* getRowIterator() override;
  bool canProvideTileSize(int edge, int* tileSize) const override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier) override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::StringBuffer const& name) override;

 private:
  void construct();
  void readPalette();
  bool hasGreyRamp() const;
  void choosePixelFormat();
  bool hasDensity() const;

  std::unique_ptr<Orvi::SeekableDataStreamInterface> ownStream_;  // null: a client's
  Orvi::SeekableDataStreamInterface* stream_;
  CodecSupport::SideFiles sideFiles_;
  BmpHeader header_;
  int rowBytes_ = 0;  // of a delivered row; 0 when there is nothing to read
  std::vector<std::uint8_t> palette_;  // red, green, blue
  Orvi::DataModelAttributes::DataModelType model_ = Orvi::DataModelAttributes::TypeData;
  Orvi::DataModelAttributes::BitsPerPixel bits_ = Orvi::DataModelAttributes::Bits8;
  int bitsUsed_ = 0;
  Orvi::DataModelAttributes::BitFields fields_ = Orvi::DataModelAttributes::FieldsNone;
};
