// What a host does with the library, for one that is written in C.

#include "core/base/ORVIException.h"
#include "core/file/FileReadDescriptor.h"

extern "C" int opens(char const* path) {
  try {
    return Orvi::FileReadDescriptor(
               {Orvi::AsciiStringBuffer(path), Orvi::FileSpecifier::Path})
        .numFrames();
  } catch (Orvi::ORVIException* thrown) {
    delete thrown;
    return 0;
  }
}
