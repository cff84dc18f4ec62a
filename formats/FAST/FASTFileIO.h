#pragma once

#include <cstdint>
#include <memory>

#include "core/base/FileSpecifier.h"
#include "formats/common/io/FormatStreamIo.h"

/// Files of a FAST product, and the fixed-width texts of its header. A file's handle is a
/// FormatStreamIo that is open for reading.
class FASTFileIO {
 public:
  enum SEEK_ORIGIN : std::int32_t { FromStart = 0, FromCurrent = 1, FromEnd = 2 };

  struct Closer {
    void operator()(void* file) const noexcept { FileClose(file); }
  };
  using Handle = std::unique_ptr<void, Closer>;

  /// For the answers of FileSeek, FileRead and FileTell, which also fail beyond 2 GiB.
  /// Band files can be longer, and are read through `streamOf`.
  static bool isValidSize(unsigned int size);
  /// Null when it can't be opened.
  static void* FileOpen(Orvi::FileSpecifier const& file);
  static void FileClose(void* file);
  static unsigned int FileSeek(void* file, int offset, SEEK_ORIGIN origin);
  static unsigned int FileRead(void* file, unsigned int count, void* bytes);
  static unsigned int FileTell(void* file);
  static FormatStreamIo& streamOf(void* file);

  // These change a text in place and answer it. Null does nothing.
  static char* trimRight(char* text);
  static char* removeSpaces(char* text);
  /// Keeps the first of each band code.
  static char* removeInvalidBandCodes(char* text);
  /// `out` holds `length` characters and a terminator.
  static char* subString(char* out, char const* from, int start, int length, bool trim);
};
