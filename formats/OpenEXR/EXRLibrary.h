#pragma once

#include <ImfInputFile.h>

#include <exception>
#include <memory>

#include "core/base/FileSpecifier.h"
#include "formats/common/CodecSupport.h"

namespace EXR {

/// What `call` answers. What the library throws becomes "Corrupt image file".
template <typename Call>
auto guarded(Call call) {
  try {
    return call();
  } catch (std::exception const&) {
    CodecSupport::failCorrupt();
  }
}

/// Throws for what the library refuses, and for headers that claim more than a file of
/// that length can hold: the library would take the memory first and fail later.
std::unique_ptr<Imf::InputFile> openInputFile(Orvi::FileSpecifier const& file);

}  // namespace EXR
