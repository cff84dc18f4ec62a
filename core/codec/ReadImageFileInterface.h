#pragma once

#include "core/base/FileSpecifier.h"

namespace Orvi {

class ImageFormatCodec;
class ReadImageFileFrameInterface;

/// An opened image file; deleting it closes the codec's files.
class ReadImageFileInterface {
 public:
  ReadImageFileInterface() = default;
  virtual ~ReadImageFileInterface() = default;

  virtual ImageFormatCodec const* formatCodec() const = 0;
  virtual FileSpecifier const& fileName() const = 0;
  /// How many files make up the image.
  virtual int numFilesInClosureSet() const = 0;
  virtual FileSpecifier getClosureSetMember(int index) const = 0;
  virtual int numFrames() const = 0;
  /// A new frame, or null when it can't be read. It must not outlive this file.
  virtual ReadImageFileFrameInterface* getFrame(int index) = 0;
};

}  // namespace Orvi
