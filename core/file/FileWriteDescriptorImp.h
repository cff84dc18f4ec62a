#pragma once

#include <memory>

#include "core/base/HeapOperators.h"
#include "core/codec/WriteImageFileFrameInterface.h"
#include "core/codec/WriteImageFileInterface.h"
#include "core/file/FileWriteDescriptorRep.h"
#include "core/model/DataModel.h"
#include "core/property/FormatCodecCorrelation.h"

namespace Orvi {

class FileWriteDescriptorImp : public FileWriteDescriptorRep, public HeapOperators {
 public:
  FileWriteDescriptorImp();
  FileWriteDescriptorImp(FileWriteDescriptorImp const& other) = delete;
  FileWriteDescriptorImp& operator=(FileWriteDescriptorImp const& other) = delete;

  ~FileWriteDescriptorImp() override;
  void construct(ImageFormatCodec const* codec) override;
  ImageFormatCodec const* formatCodec() const override;
  void getFileSpecifier(FileSpecifier& file) const override;
  bool setFileSpecifier(FileSpecifier const& file) override;
  void setOutputStream(DataStreamInterface* stream) override;
  void createImageFrame(DataModel const& model, Size size) override;
  bool requiredPropertiesSet() const override;
  FormatCodecPropertySetIterator* newPropertySetIterator() override;
  FormatCodecPropertyInterface* getProperty(
      FormatCodecPropertyInterface::PropertyIdentifier identifier) const override;
  FormatCodecPropertyInterface* getProperty(StringBuffer name) const override;
  bool setProperty(FormatCodecPropertyInterface const* property) override;
  bool setProperties(FileReadDescriptor const* source) override;
  int writeImageFrame(RowProviderInterface* rows) override;
  void closeFile() override;

 private:
  ImageFormatCodec const* codec_ = nullptr;
  FileSpecifier file_;
  std::unique_ptr<WriteImageFileInterface> writeFile_;
  std::unique_ptr<WriteImageFileFrameInterface> frame_;
  // Of the frame.
  Size size_;
  std::unique_ptr<DataModel> model_;
  bool hasOwnAlphas_ = false;  // a client set them
  bool isOnWhite_ = false;     // its source can be seen through, and it can't
  /// For the pixels of a scaled copy. Until it is written the frame has the place of the
  /// source, which hosts that cut out tiles take and move.
  std::unique_ptr<FormatCodecCorrelation> scaledPlace_;
};

}  // namespace Orvi
