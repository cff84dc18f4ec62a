#pragma once

#include <memory>

#include "formats/common/ReadFileBase.h"
#include "formats/PSD/libPSD/PSDFile.h"

class PsdReadFile : public CodecSupport::ReadFileBase {
 public:
  /// Throws when the file can't be opened.
  PsdReadFile(Orvi::ImageFormatCodec const& codec, Orvi::FileSpecifier const& file);

  Orvi::ReadImageFileFrameInterface* getFrame(int index) override;

 private:
  std::shared_ptr<tenv::libPSD::PSDFile> document_;  // null when its header was refused
};

/// The merged image.
class PsdReadFileFrame : public CodecSupport::ReadFrameBase {
 public:
  explicit PsdReadFileFrame(std::shared_ptr<tenv::libPSD::PSDFile> document);

  /// Null unless it is grey or RGB of 8 or 16 bits, and four planes stay below 4 GB.
  Orvi::RowIteratorInterface* getRowIterator() override;
  /// Null: there is no list.
  Orvi::FormatCodecPropertySetIterator* newPropertySetIterator() override;

 private:
  std::shared_ptr<tenv::libPSD::PSDFile> document_;
};
