#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "core/base/FileSpecifier.h"
#include "core/codec/SeekableDataStreamInterface.h"
#include "formats/BMP/BmpHeader.h"
#include "formats/common/ReadFileBase.h"

class BmpFormatCodec;

/// An open BMP file. Nothing is read before its frame is asked for.
class BmpReadFile : public CodecSupport::ReadFileBase {
 public:
  BmpReadFile(BmpFormatCodec const& codec, Orvi::FileSpecifier const& file,
              Orvi::FindFileInterface* finder);
  /// The stream stays the caller's.
  BmpReadFile(BmpFormatCodec const& codec, Orvi::DataStreamInterface* stream);

  /// The one frame, whatever the index.
  Orvi::ReadImageFileFrameInterface* getFrame(int index) override;

 private:
  Orvi::DataStreamInterface* clientStream_ = nullptr;
};

class BmpReadFileFrame : public CodecSupport::ReadFrameBase {
 public:
  /// Throws when the file can't be opened.
  explicit BmpReadFileFrame(Orvi::FileSpecifier const& file);
  explicit BmpReadFileFrame(Orvi::SeekableDataStreamInterface& stream);

  /// Whether there is anything to read. Only then may the rest be called.
  bool validate() const;

  bool isSupportedAccessMethod(AccessMethod method) const override;
  int index() const override;
  Orvi::RowIteratorInterface* getRowIterator() override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;
  using ReadFrameBase::getProperty;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::StringBuffer const& name) override;

 private:
  void construct();
  bool hasPossibleSize() const;
  void readPalette();
  void choosePixelFormat();
  bool hasDensity() const;

  std::unique_ptr<Orvi::SeekableDataStreamInterface> ownStream_;  // null: a client's
  Orvi::SeekableDataStreamInterface* stream_;
  BmpHeader header_;
  int rowBytes_ = 0;  // of a delivered row; 0 when there is nothing to read
};
