#pragma once

#include "core/base/FileSpecifier.h"
#include "core/base/StringBuffer.h"

namespace Orvi {

class ImageFormatCodec;

/// A client's way of locating the files that belong to an image. An answer of true filled
/// `found`; the file may still be missing.
class FindFileInterface {
 public:
  FindFileInterface() = default;
  virtual ~FindFileInterface() = default;

  /// A file that `knownFile` names as `wanted`.
  virtual bool findReferencedFile(ImageFormatCodec const& codec,
                                  FileSpecifier const& knownFile,
                                  FileSpecifier const& wanted, FileSpecifier& found) = 0;
  /// The companion file of `image` with that extension, such as ".WLD".
  virtual bool findFile(ImageFormatCodec const& codec, FileSpecifier const& image,
                        StringBuffer const& extension, FileSpecifier& found) = 0;
};

}  // namespace Orvi
