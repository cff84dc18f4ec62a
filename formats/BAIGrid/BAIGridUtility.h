#pragma once

#include <string>
#include <vector>

#include "formats/common/text/StringList.h"

namespace BAIGrid {

class Utility : public CodecSupport::StringList {
 public:
  /// The bytes in reverse order.
  static unsigned int getReverseUInt(unsigned int value);
  static double getReverseDouble(double value);
  /// Appends the names in a folder, "." and ".." too.
  static void ReadDir(std::string const& folder, std::vector<std::string>& names);
  static void ReadDirW(std::wstring const& folder, std::vector<std::wstring>& names);
};

}  // namespace BAIGrid

/// 1 for a file that can be read, else -1.
int waccess(wchar_t const* path);
