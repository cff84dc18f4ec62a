#pragma once

#include <string>
#include <string_view>

#include "core/base/PathParts.h"
#include "core/base/StringBuffer.h"

/// Wide paths and texts without regard to case.
class OrviFormatsUtility {
 public:
  static Orvi::PathParts splitPath(std::wstring_view path);
  static std::wstring joinPath(Orvi::PathParts const& parts);

  /// `splitPath` into buffers; each must hold the whole path and a terminator, or be
  /// null.
  static void splitpath(wchar_t const* path, wchar_t* drive, wchar_t* directory,
                        wchar_t* name, wchar_t* extension);
  /// `joinPath` into a buffer of `sizeInBytes`; -1 and an empty text when that is too
  /// small.
  static int makepath(int sizeInBytes, wchar_t* path, wchar_t const* drive,
                      wchar_t const* directory, wchar_t const* name,
                      wchar_t const* extension);

  /// Equal texts of the same character width.
  static bool isSameString(Orvi::StringBuffer const& a, Orvi::StringBuffer const& b);
  static wchar_t* strlwr(wchar_t* text);
  static wchar_t* strupr(wchar_t* text);
  /// 0 when the first `count` characters are the same but for case, else -1; also -1 when
  /// a text is shorter.
  static int strnicmp(wchar_t const* a, wchar_t const* b, int count);
  static int astrnicmp(char const* a, char const* b, int count);
};
