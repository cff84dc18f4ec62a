#pragma once

#include <string>
#include <string_view>

#include "core/codec/FindFileInterface.h"

namespace Orvi {

/// Finds the files that lie beside an image, where no client has a finder of its own.
class SideFileFinder : public FindFileInterface {
 public:
  /// Answers false: which other files an image may name is for a client to decide.
  bool findReferencedFile(ImageFormatCodec const& codec, FileSpecifier const& knownFile,
                          FileSpecifier const& wanted, FileSpecifier& found) override;
  /// Looks for the image's path with another extension.
  bool findFile(ImageFormatCodec const& codec, FileSpecifier const& image,
                StringBuffer const& extension, FileSpecifier& found) override;

  /// Names the file of that path and extension (with or without its dot) and answers
  /// whether it exists. File systems that tell "SCAN.TFW" from "SCAN.TFw" are asked for
  /// the extension in capitals and small letters too.
  static bool exists(std::wstring_view pathWithoutExtension, std::wstring_view extension,
                     FileSpecifier& found);
};

}  // namespace Orvi
