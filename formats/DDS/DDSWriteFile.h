#pragma once

#include <memory>

#include "core/codec/WriteDataTypeInterface.h"
#include "formats/common/WriteFileBase.h"
#include "formats/DDS/DDSProperties.h"

/// Takes every property; the first of a kind counts. No side files are written.
class DDSWriteFileFrame : public CodecSupport::WriteFrameBase,
                          public Orvi::WriteDataTypeInterface {
 public:
  DDSWriteFileFrame() : WriteFrameBase(nullptr) {}

  bool setBitsPerPixel(int bits) override;
  bool setDataType(Orvi::DataModelAttributes::DataType type) override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::FormatCodecPropertyInterface::PropertyIdentifier identifier) override;
  Orvi::FormatCodecPropertyInterface* getProperty(
      Orvi::StringBuffer const& name) override;
  bool setProperty(Orvi::FormatCodecPropertyInterface const* property) override;

  Orvi::DataModelAttributes::DataModelType getDataModel() const { return format_.model; }
  /// Both are 0 until they are set.
  int bitsPerPixel() const { return bitsPerPixel_; }
  int bitsUsed() const { return format_.bitsUsed; }
  /// The greatest 16-bit grey.
  int white() const;

  /// Stays the frame's; null when none was set.
  template <typename Property>
  Property const* first() {
    for (properties_.start(); !properties_.endOfList(); properties_.step())
      if (auto const* found = dynamic_cast<Property const*>(properties_.openProperty()))
        return found;
    return nullptr;
  }

 private:
  int bitsPerPixel_ = 0;
  DDSFormatCodecPropertySetIterator properties_;
};

class DDSWriteFile : public CodecSupport::WriteFileBase {
 public:
  using WriteFileBase::WriteFileBase;

  static bool takes(Orvi::DataModelAttributes::DataModelType model);

  Orvi::WriteImageFileFrameInterface* newWriteImageFileFrameInterface() override;
  int writeImageFileFrame(Orvi::WriteImageFileFrameInterface* frame,
                          Orvi::RowIteratorInterface* rows) override;

 private:
  bool writeRows(DDSWriteFileFrame& frame, Orvi::RowIteratorInterface& rows) const;
  bool passThrough(DDSEncodedDataProperty const& blocks) const;

  bool isWritten_ = false;
};
