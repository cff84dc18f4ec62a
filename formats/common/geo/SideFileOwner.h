#pragma once

#include <string>

#include "core/base/FileSpecifier.h"
#include "core/base/PathParts.h"
#include "formats/common/geo/SideFile.h"

namespace CodecSupport {

/// The image that a place was found for beside it, or is to be written for. Such
/// correlations derive from it, so that a copy doesn't take the place of its source.
struct SideFileOwner {
  SideFileOwner() = default;
  explicit SideFileOwner(Orvi::FileSpecifier const& file, bool isToBeWritten = false)
      : image(file),
        extension(Orvi::pathParts(file.string().toWide()).extension),
        isOutput(isToBeWritten) {}
  virtual ~SideFileOwner() = default;

  Orvi::FileSpecifier image;
  std::wstring extension;  // that its world file is named after
  bool isOutput = false;
  SideFile::Content found = {};  // null: it is read when it is asked for
};

}  // namespace CodecSupport
