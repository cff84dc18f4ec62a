#pragma once

#include <cstdint>
#include <memory>

#include "core/base/FileSpecifier.h"
#include "core/base/Orientation.h"
#include "core/base/Resample.h"
#include "core/base/Size.h"
#include "core/base/StringBuffer.h"
#include "core/property/FormatCodecPropertyInterface.h"

namespace Orvi {

class DataModel;
class DataStreamInterface;
class FileReadDescriptorRep;
class FindFileInterface;
class FormatCodecPropertySetIterator;
class ImageFormatCodec;
class RowProviderInterface;

/// An image file opened for reading, and the frame of it that is selected. A descriptor
/// serves one thread at a time.
class FileReadDescriptor {
 public:
  enum MethodType : std::int32_t {
    SequentialRows = 0,
    DirectTiles = 1,
    SubSampledRows = 2,
    SubRegionRows = 3,
    /// The codec's frames tell which other frame they belong to.
    Associations = 4,
    Stream = 5,
  };

  /// The session chooses the codec. Without one this throws
  /// "FileReadDescriptorImp::construct", for a missing file as for an unknown format:
  /// `isReadableFile` of `core/runtime/Files.h` tells whether there is a file.
  explicit FileReadDescriptor(FileSpecifier const& file);
  FileReadDescriptor(FileSpecifier const& file, FindFileInterface* finder);
  FileReadDescriptor(FileSpecifier const& file, ImageFormatCodec const* codec);
  FileReadDescriptor(FileSpecifier const& file, ImageFormatCodec const* codec,
                     FindFileInterface* finder);
  /// The stream stays the caller's and must outlive the descriptor and its rows. Hand it
  /// over open: some codecs don't open it.
  FileReadDescriptor(DataStreamInterface* stream, ImageFormatCodec const* codec);
  /// Opens the same files once more; throws when others have their names by now.
  FileReadDescriptor(FileReadDescriptor const& other);
  FileReadDescriptor& operator=(FileReadDescriptor const& other) = delete;
  ~FileReadDescriptor();

  /// Opens what is not open. Queries do it themselves.
  void open() const;
  /// Closes the file, once nobody reads rows of it; the next query opens it again.
  void close() const;
  void getFileSpecifier(FileSpecifier& file) const;
  /// The size as stored.
  void getDataSize(Size& size) const;
  void getDataSize(int& rows, int& columns, int& depth) const;
  Orientation dataOrientation() const;
  /// The size as displayed.
  void getOrientedSize(Size& size) const;
  /// Stays the descriptor's, until another frame is selected.
  DataModel const* dataModel() const;
  ImageFormatCodec const* formatCodec() const;
  int numFrames() const;
  int selectedFrame() const;
  /// False keeps the frame selected before.
  bool setFrame(int index);
  MethodType loadMethod() const;
  /// New, or null without a frame; so are the properties and rows below. Rows don't need
  /// the descriptor any more.
  FormatCodecPropertySetIterator* newPropertySetIterator() const;
  FormatCodecPropertyInterface* getProperty(
      FormatCodecPropertyInterface::PropertyIdentifier identifier) const;
  FormatCodecPropertyInterface* getProperty(StringBuffer name) const;
  /// The whole frame in its stored order.
  RowProviderInterface* read();
  /// The whole frame, scaled and upright. Pixels that are mixed can have another model
  /// than the frame: those of a palette become colours.
  RowProviderInterface* scaledRead(double const& factor, Resample::FilterTypes filter);
  int numClosureSetFiles() const;
  FileSpecifier getClosureSetFilename(int index) const;

  /// An ImageFormatCodec::Decodability. Without a codec, that of the codec the session
  /// chooses.
  static int isDecodableFile(FileSpecifier const& file, ImageFormatCodec const* codec);
  static int findImageFileCodec(FileSpecifier const& file,
                                ImageFormatCodec const*& codec);

 private:
  friend class Internal;

  std::unique_ptr<FileReadDescriptorRep> rep_;
};

}  // namespace Orvi
