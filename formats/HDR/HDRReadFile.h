/*
 * Splits reading in two: a file object that parses the header, and a frame that works on its own
 * copy of the result.
 */
#pragma once

#include "formats/common/ReadFileBase.h"
#include "formats/HDR/HDRLoader.h"

class HDRReadFile : public CodecSupport::ReadFileBase {
 public:
  HDRReadFile(Orvi::ImageFormatCodec const& codec, Orvi::FileSpecifier const& file);

  // Null for an index other than 0 or a header without a usable size, so construction alone
  // doesn't tell whether the file is readable.
  Orvi::ReadImageFileFrameInterface* getFrame(int index) override;

 private:
  HDR::HDRLoader loader_;
};

class HDRReadFileFrame : public CodecSupport::ReadFrameBase {
 public:
  explicit HDRReadFileFrame(HDR::HDRLoader const& loader);

  Orvi::RowIteratorInterface* getRowIterator() override;
  /// Null: there is no list.
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;
  using ReadFrameBase::getProperty;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier) override;

 private:
  HDR::HDRLoader loader_;
};
