#pragma once

#include <cstdint>

#include "core/base/DataModelAttributes.h"
#include "core/base/FileSpecifier.h"
#include "core/base/Size.h"
#include "core/base/StringBuffer.h"
#include "core/property/FormatCodecPropertyInterface.h"

namespace Orvi {

class FindFileInterface;
class ReadImageFileInterface;
class WriteImageFileInterface;

/// An image format. One object a format; every operation may be called from several
/// threads.
class ImageFormatCodec {
 public:
  /// Bits of codecCapability().
  enum Capability : std::int32_t { CanRead = 1, CanWrite = 2 };

  /// Answers of isDecodableFile(), and of the session when it chooses a codec.
  enum Decodability : std::int32_t {
    Decodable = 0,
    UnsupportedVariant = 1,
    NotThisFormat = 2,
    DamagedFile = 3,
  };

  /// Answers of getFormatDecodabilityType(). A weakly recognised format has no signature
  /// and is asked last.
  enum DecodabilityType : std::int32_t { RecognisedByContent = 0, RecognisedWeakly = 1 };

  /// Answers of getFormatOrganization().
  enum Organization : std::int32_t { SingleFile = 0, FileSet = 1 };

  /// Answers of getFormatFrameType().
  enum FrameType : std::int32_t { PlainFrames = 0, TextureFrames = 2 };

  /// The library itself asks for DataStreams only; the others tell clients.
  enum FormatFeature : std::int32_t {
    Feature0 = 0,
    Feature1 = 1,
    Feature2 = 2,
    Feature3 = 3,
    Feature4 = 4,
    Feature5 = 5,
    /// Reads from and writes to data streams, if the codec also is an
    /// `ImageFormatCodecStreamingInterface`: those of GIF and both grids aren't.
    DataStreams = 6,
  };

  ImageFormatCodec() = default;
  virtual ~ImageFormatCodec() = default;

  /// The five numbers of the codec's own version.
  virtual void getLibVersionInfo(unsigned int& first, unsigned int& second,
                                 unsigned int& third, unsigned int& fourth,
                                 unsigned int& fifth) const = 0;
  /// The version of these interfaces that the codec implements.
  virtual void getApiVersionInfo(unsigned int& major, unsigned int& minor) const = 0;
  /// A mask of Capability.
  virtual int codecCapability() const = 0;
  /// Whether an output file of this name could be created.
  virtual bool isValidFileName(FileSpecifier const& file) const = 0;
  virtual int getFormatDecodabilityType() const = 0;
  virtual int getFormatOrganization() const = 0;
  virtual int getFormatFrameType() const = 0;
  virtual bool isFormatFeature(FormatFeature feature) const = 0;
  /// Whether frames carry or accept the property. `name` selects one whose identifier is
  /// 0, and may be null otherwise.
  virtual bool isSupportedProperty(
      FormatCodecPropertyInterface::PropertyIdentifier identifier,
      StringBuffer* name) const = 0;
  virtual int getNumExtensions() const = 0;
  virtual bool getExtensionText(int index, StringBuffer& text) const = 0;
  virtual bool getFormatName(StringBuffer& text) const = 0;
  virtual bool getDescriptionText(StringBuffer& text) const = 0;
  virtual void getCopyrightText(StringBuffer& text) const = 0;
  /// A Decodability. Never throws, whatever the file. `finder` may be null.
  virtual int isDecodableFile(FileSpecifier const& file,
                              FindFileInterface* finder) const = 0;
  virtual bool isEncodableImage(DataModelAttributes const& model, Size size) const = 0;
  /// A new open file, or null when it can't be opened.
  virtual ReadImageFileInterface* openImage(FileSpecifier const* file) const = 0;
  /// The same; companion files are looked for through the finder first.
  virtual ReadImageFileInterface* openImage(FileSpecifier const* file,
                                            FindFileInterface& finder) const = 0;
  /// A new output file, not named yet.
  virtual WriteImageFileInterface* writeImage() const = 0;
  /// A second, independent open file on the same image.
  virtual ReadImageFileInterface* cloneOpenImage(ReadImageFileInterface const* openFile,
                                                 FindFileInterface& finder) const = 0;
  /// `extension` is lower case, with or without its leading point.
  virtual bool isExtensionMatch(char const* extension) const = 0;
};

}  // namespace Orvi
