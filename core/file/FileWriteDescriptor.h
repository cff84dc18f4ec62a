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
///
/// Options such as tiles, compression and quality are properties of the frame: take its
/// own with getProperty, change it, and give it back with setProperty. Their classes lie
/// beside the codecs: without the TiffCompression of `formats/TIFF/TiffProperties.h` a
/// fax is written uncompressed. PNG and Targa write the alpha of RGB pixels only when
/// asked to: set a FormatCodecTransparency of the model AlphaChannel, also for photos
/// that were turned over a clear fill.
///
/// For several pages, call createImageFrame and writeImageFrame again; formats with one
/// frame refuse. Only TIFF files are written over: where another file exists,
/// writeImageFrame throws or answers 0, and leaves it alone.
class FileWriteDescriptor {
 public:
  /// For another format than the source's, take the codec from the session: the one of
  /// all `getCodecAt` that `isExtensionMatch` (".png"), and whose `codecCapability` has
  /// CanWrite.
  explicit FileWriteDescriptor(ImageFormatCodec const* codec);
  FileWriteDescriptor(FileWriteDescriptor const& other) = delete;
  FileWriteDescriptor& operator=(FileWriteDescriptor const& other) = delete;

  virtual ~FileWriteDescriptor();
  virtual void closeFile();

  ImageFormatCodec const* formatCodec() const;
  void getFileSpecifier(FileSpecifier& file) const;
  bool setFileSpecifier(FileSpecifier const& file);
  /// The stream stays the caller's, who hands it over open: some codecs don't open it.
  /// Throws when the codec writes no streams.
  void setOutputStream(DataStreamInterface* stream);
  /// Afterwards newPropertySetIterator() is null when the codec can't write such an
  /// image. A bitonal one is written black and white, whatever its colours.
  void createImageFrame(DataModel const& model, Size size);
  bool requiredPropertiesSet() const;
  /// New, or null without a frame; so are the properties below.
  FormatCodecPropertySetIterator* newPropertySetIterator();
  FormatCodecPropertyInterface* getProperty(
      FormatCodecPropertyInterface::PropertyIdentifier identifier) const;
  FormatCodecPropertyInterface* getProperty(StringBuffer name) const;
  /// An image lies where its last place on the map says, whatever was set before. That of
  /// a tile is best the frame's own, moved: it keeps its pixels and coordinate system.
  /// A smaller copy needs none: until it is written, its frame answers the source's
  /// pixels.
  bool setProperty(FormatCodecPropertyInterface const* property);
  /// Copies what the frame takes of a file's properties, and asks for the alpha of
  /// transparent pictures; answers whether it took them all. Where it has none, their
  /// colours are written as they look on white; palettes, greys, key colours and the
  /// float colours of OpenEXR stay.
  ///
  /// Of several places the first counts. A frame with the proportions of the source
  /// covers the same ground: its pixels on the map grow when it is written, unless
  /// another place was set since. With other proportions it was cropped or turned, and
  /// the place is the caller's to set. Densities stay.
  ///
  /// The compression is copied, too: pages in JPEG are coded anew, with quality 75,
  /// unless another is selected afterwards. What a file says of other pixels than the
  /// frame has is left out.
  bool setProperties(FileReadDescriptor const* source);
  /// Deletes the provider. Its rows are converted to the frame's model, but a palette is
  /// written as they have it. Throws when they can't be. Answers how many frames are
  /// written by now: this one is among them when that has grown.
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
