#pragma once

#include "core/base/FileSpecifier.h"

namespace Orvi {

struct ResolvedFile {
  FileSpecifier file;
  int frame = 0;
};

/// What a codec is asked to open: the file and frame that an image reference names. A
/// reference to several files stays as it is: the codec reads it whole.
ResolvedFile resolvedFile(FileSpecifier const& file);

/// The file by which the codec is chosen.
FileSpecifier firstFile(FileSpecifier const& file);

}  // namespace Orvi
