#pragma once

#include <optional>
#include <string>

#include "formats/common/WriteFileBase.h"
#include "formats/JPEG2000/CJp2Compressor.h"
#include "formats/JPEG2000/Jpeg2000Properties.h"

class Jpeg2000WriteFileFrame : public CodecSupport::WriteFrameBase {
 public:
  using WriteFrameBase::WriteFrameBase;

  // These throw for all but 8-bit grey and 32-bit colour.
  bool setDataModel(Orvi::DataModelAttributes::DataModelType type) override;
  bool setBitsPerPixel(int bits) override;
  bool setBitsUsedPerPixel(int bits) override;
  bool setNumPaletteEntries(int count) override;
  bool setPaletteEntries(unsigned char* entries) override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;
  using WriteFrameBase::getProperty;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::StringBuffer const& name) override;
  /// True also for those that it doesn't take, but for transparency: who copies a picture
  /// has to know that it gets none.
  bool setProperty(Orvi::FormatCodecPropertyInterface const* property) override;
  void resetProperties() override;

  Jp2Parameters inscribeParameters() const;
  int bitsUsedPerPixel() const { return format_.bitsUsed; }

 private:
  /// Throws unless they are 8 for grey, and 32 or `alsoForColour` for colour.
  void requireBits(int bits, int alsoForColour) const;
  bool belongsInside(Orvi::FormatCodecCorrelation const& place) const override;
  bool storeInside(Orvi::FormatCodecCorrelation const& place) override;
  void fillIn(Orvi::FormatCodecCorrelation& offered,
              Orvi::FormatCodecCorrelation const& place) const override;
  /// What the file is to tell of its place, if anything.
  std::optional<Jp2GeoReference> placeToWrite() const;

  Jpeg2000CompressionType::Compression compression_ = Jpeg2000CompressionType::Lossless;
  std::optional<Jp2GeoReference> place_;
  // These are set on their own.
  std::string datum_ = Jp2GeoReference::unnamed;
  std::string projection_ = Jp2GeoReference::unnamed;
};

class Jpeg2000WriteFile : public CodecSupport::WriteFileBase {
 public:
  using WriteFileBase::WriteFileBase;

  Orvi::WriteImageFileFrameInterface* newWriteImageFileFrameInterface() override;
  /// 0 for a second frame, another codec's, without rows or a name, and when the rows
  /// were stopped.
  int writeImageFileFrame(Orvi::WriteImageFileFrameInterface* frame,
                          Orvi::RowIteratorInterface* rows) override;

 private:
  bool isWritten_ = false;
};
