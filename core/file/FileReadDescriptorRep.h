/*
 * Sets out as pure virtual functions what a read descriptor needs from its implementation: being
 * made from a file, a stream or another implementation, answering questions about the image and
 * its selected frame, and delivering rows.
 */
#pragma once

#include "core/file/FileReadDescriptor.h"

namespace Orvi {

/// What stands behind a FileReadDescriptor.
class FileReadDescriptorRep {
 public:
  virtual void construct(FileSpecifier const& file, FindFileInterface* finder) = 0;
  virtual void construct(FileSpecifier const& file, ImageFormatCodec const* codec,
                         FindFileInterface* finder) = 0;
  virtual void construct(DataStreamInterface* stream, ImageFormatCodec const* codec) = 0;
  virtual void construct(FileReadDescriptorRep* other) = 0;
  // Const, as close() is, so an implementation that opens its file on demand in const queries has
  // to keep that state mutable.
  virtual void open() const = 0;
  virtual void close() const = 0;
  virtual void getFileSpecifier(FileSpecifier& file) const = 0;
  virtual void getDataSize(Size& size) const = 0;
  virtual void getDataSize(int& rows, int& columns, int& depth) const = 0;
  virtual Orientation dataOrientation() const = 0;
  virtual void getOrientedSize(Size& size) const = 0;
  virtual DataModel const* dataModel() const = 0;
  virtual ImageFormatCodec const* formatCodec() const = 0;
  virtual int numFrames() const = 0;
  virtual int selectedFrame() const = 0;
  virtual bool setFrame(int index) = 0;
  virtual FileReadDescriptor::MethodType loadMethod() const = 0;
  virtual FormatCodecPropertySetIterator* newPropertySetIterator() const = 0;
  virtual FormatCodecPropertyInterface* getProperty(
      FormatCodecPropertyInterface::PropertyIdentifier identifier) const = 0;
  virtual FormatCodecPropertyInterface* getProperty(StringBuffer name) const = 0;
  // The provider is a bare pointer that the caller takes over, as is that of scaledRead().
  virtual RowProviderInterface* read() = 0;
  virtual RowProviderInterface* scaledRead(double const& factor,
                                           Resample::FilterTypes filter) = 0;
  virtual int numClosureSetFiles() const = 0;
  virtual FileSpecifier getClosureSetFilename(int index) const = 0;
  // Virtual, so that deleting through this type also destroys the implementation and what it owns.
  virtual ~FileReadDescriptorRep() = default;
};

}  // namespace Orvi
