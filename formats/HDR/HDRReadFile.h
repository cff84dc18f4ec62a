#pragma once

#include "formats/common/ReadFileBase.h"
#include "formats/HDR/HDRLoader.h"

class HDRReadFile : public CodecSupport::ReadFileBase {
 public:
  HDRReadFile(Orvi::ImageFormatCodec const& codec, Orvi::FileSpecifier const& file,
              CodecSupport::SideFiles sideFiles);

  Orvi::ReadImageFileFrameInterface* getFrame(int index) override;

 private:
  CodecSupport::SideFiles sideFiles_;
  HDR::HDRLoader loader_;
};

class HDRReadFileFrame : public CodecSupport::ReadFrameBase {
 public:
  HDRReadFileFrame(HDR::HDRLoader const& loader, CodecSupport::PropertyList* sideFiles);

  Orvi::RowIteratorInterface* getRowIterator() override;
  /// Null: there is no list.
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;
  using ReadFrameBase::getProperty;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier) override;

 private:
  HDR::HDRLoader loader_;
};
