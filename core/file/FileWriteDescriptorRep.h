/*
 * Sets out the operations that FileWriteDescriptor forwards, so that its own header needs only the
 * declared name of this class. An object is made first and then given its codec with construct,
 * before anything else is asked of it.
 */
#pragma once

#include "core/file/FileWriteDescriptor.h"

namespace Orvi {

/// What stands behind a FileWriteDescriptor.
class FileWriteDescriptorRep {
 public:
  // Virtual because the descriptor deletes its implementation through a pointer to this class.
  virtual ~FileWriteDescriptorRep() = default;
  // The implementation also calls this again from createImageFrame when its writer is gone, so it
  // must bear being repeated with the same codec.
  virtual void construct(ImageFormatCodec const* codec) = 0;
  virtual ImageFormatCodec const* formatCodec() const = 0;
  virtual void getFileSpecifier(FileSpecifier& file) const = 0;
  virtual bool setFileSpecifier(FileSpecifier const& file) = 0;
  virtual void setOutputStream(DataStreamInterface* stream) = 0;
  virtual void createImageFrame(DataModel const& model, Size size) = 0;
  virtual bool requiredPropertiesSet() const = 0;
  virtual FormatCodecPropertySetIterator* newPropertySetIterator() = 0;
  virtual FormatCodecPropertyInterface* getProperty(
      FormatCodecPropertyInterface::PropertyIdentifier identifier) const = 0;
  virtual FormatCodecPropertyInterface* getProperty(StringBuffer name) const = 0;
  virtual bool setProperty(FormatCodecPropertyInterface const* property) = 0;
  virtual bool setProperties(FileReadDescriptor const* source) = 0;
  virtual int writeImageFrame(RowProviderInterface* rows) = 0;
  virtual void closeFile() = 0;
};

}  // namespace Orvi
