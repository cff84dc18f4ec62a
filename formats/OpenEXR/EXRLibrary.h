#pragma once

#include <ImfInputFile.h>

#include <exception>
#include <memory>

#include "core/base/FileSpecifier.h"
#include "formats/common/CodecSupport.h"

namespace EXR {

/// While this library is loaded: threads of the host can be the first to use the other
/// just when the process ends.
void setUpLibrary();

/// A thread's stay in the library, which loses what it needs when the process ends.
/// Threads of the host can still be at work then: the end waits for those that are in it,
/// and others are refused.
class Visit {
 public:
  Visit();
  ~Visit();
  Visit(Visit const&) = delete;
  Visit& operator=(Visit const&) = delete;
};

/// What `call` answers. What the library throws becomes "Corrupt image file".
template <typename Call>
auto guarded(Call call) {
  Visit const visit;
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
