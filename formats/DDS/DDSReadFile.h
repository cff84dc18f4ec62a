#pragma once

#include <memory>

#include "formats/common/ReadFileBase.h"
#include "formats/DDS/DDSFilter/DDSFilter.h"

class DDSReadFile : public CodecSupport::ReadFileBase {
 public:
  DDSReadFile(Orvi::ImageFormatCodec const& codec, Orvi::FileSpecifier const& file);

  int numFrames() const override;
  Orvi::ReadImageFileFrameInterface* getFrame(int index) override;

 private:
  std::shared_ptr<DDS::DDSFilter> filter_ = std::make_shared<DDS::DDSFilter>();
};

/// A mip level, its faces or slices one below the other.
class DDSReadFileFrame : public CodecSupport::ReadFrameBase {
 public:
  /// The filter's pixels are known and its size is possible.
  DDSReadFileFrame(std::shared_ptr<DDS::DDSFilter const> filter, int level);

  bool isSupportedAccessMethod(AccessMethod method) const override;
  int index() const override;
  using ReadFrameBase::dimensions;
  /// Of one slice, where there is a depth.
  void dimensions(int& rows, int& columns, int& depth) const override;
  Orvi::RowIteratorInterface* getRowIterator() override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;
  using ReadFrameBase::getProperty;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier) override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::StringBuffer const& name) override;

 private:
  std::shared_ptr<DDS::DDSFilter const> filter_;
  int level_;
  int numChannels_;
};
