#pragma once

#include <memory>

#include "core/base/FileSpecifier.h"
#include "core/base/Size.h"
#include "core/base/StringBuffer.h"
#include "core/property/FormatCodecPropertyInterface.h"

namespace Orvi {

class DataModel;
class DataStreamInterface;
class FileReadDescriptor;
class FileWriteDescriptorRep;
class FormatCodecPropertySetIterator;
class ImageFormatCodec;
class RowProviderInterface;

/// Writes an image with a codec: name the file or stream, describe the frame, set its
/// properties, hand over its rows. A descriptor serves one thread at a time.
class FileWriteDescriptor {
 public:
  explicit FileWriteDescriptor(ImageFormatCodec const* codec);
  FileWriteDescriptor(FileWriteDescriptor const& other) = delete;
  FileWriteDescriptor& operator=(FileWriteDescriptor const& other) = delete;

  virtual ~FileWriteDescriptor();
  virtual void closeFile();

  ImageFormatCodec const* formatCodec() const;
  void getFileSpecifier(FileSpecifier& file) const;
  bool setFileSpecifier(FileSpecifier const& file);
  /// The stream stays the caller's. Throws when the codec writes no streams.
  void setOutputStream(DataStreamInterface* stream);
  /// Afterwards newPropertySetIterator() is null when the codec can't write such an
  /// image.
  void createImageFrame(DataModel const& model, Size size);
  bool requiredPropertiesSet() const;
  /// New, or null without a frame; so are the properties below.
  FormatCodecPropertySetIterator* newPropertySetIterator();
  FormatCodecPropertyInterface* getProperty(
      FormatCodecPropertyInterface::PropertyIdentifier identifier) const;
  FormatCodecPropertyInterface* getProperty(StringBuffer name) const;
  bool setProperty(FormatCodecPropertyInterface const* property);
  /// Copies what the frame takes of a file's properties; answers whether it took them
  /// all.
  bool setProperties(FileReadDescriptor const* source);
  /// Deletes the provider. Answers how many frames are written by now: this one is
  /// among them when that has grown.
  int writeImageFrame(RowProviderInterface* rows);

  static bool isCompatibleFormatCodec(ImageFormatCodec const* codec,
                                      DataModel const* model, Size size);
  /// The registered codecs that write such an image, in an array to be freed with
  /// delete[].
  static void getCompatibleFormatCodecs(DataModel const* model, Size const& size,
                                        ImageFormatCodec const**& codecs, int& count);

 private:
  friend class Internal;

  std::unique_ptr<FileWriteDescriptorRep> rep_;
};

}  // namespace Orvi
