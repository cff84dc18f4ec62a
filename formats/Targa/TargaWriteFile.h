#pragma once

#include "formats/common/write/EarlyWriteFile.h"

class TargaWriteFileFrame : public CodecSupport::WriteFrameBase {
 public:
  using WriteFrameBase::WriteFrameBase;

  bool setDataModel(Orvi::DataModelAttributes::DataModelType type) override;
  bool setBitsPerPixel(int bits) override;
  bool setBitsUsedPerPixel(int bits) override;
  bool setNumPaletteEntries(int count) override;
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;
  using WriteFrameBase::getProperty;
  Orvi::FormatCodecPropertyInterface* getProperty(Orvi::StringBuffer const&) override {
    return nullptr;
  }
  bool setProperty(Orvi::FormatCodecPropertyInterface const* property) override;

  CodecSupport::FrameFormat const& format() const { return format_; }
  /// Only when the client has asked for it with a transparency property.
  bool writesAlpha() const { return wantsAlpha_ && isAlphaPossible(); }

 private:
  bool isAlphaPossible() const;
  /// Throws unless the model that is set, or without one any, has such pixels.
  void requireBits(bool fitRgb, bool fitOthers) const;

  bool wantsAlpha_ = false;
};

class TargaWriteFile : public CodecSupport::EarlyWriteFile {
 public:
  using EarlyWriteFile::EarlyWriteFile;

  Orvi::WriteImageFileFrameInterface* newWriteImageFileFrameInterface() override;

 private:
  bool checkAndWrite(Orvi::WriteImageFileFrameInterface* frame,
                     Orvi::RowIteratorInterface* rows) override;
};
