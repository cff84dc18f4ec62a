/*
 * Small helpers for reversing bytes, listing folders and testing whether a file exists. Paths and
 * names pass between wide strings and UTF-8 on the way to the system.
 */
#include "formats/BAIGrid/BAIGridUtility.h"

#include <dirent.h>

#include <memory>

#include "formats/common/io/ByteOrder.h"
#include "formats/common/io/FormatStreamIo.h"

using Orvi::StringBuffer;

namespace BAIGrid {

namespace {

struct FolderCloser {
  void operator()(DIR* folder) const noexcept { ::closedir(folder); }
};

// Storing in one byte order and loading in the other reverses the bytes on any machine: 0x01020304
// becomes 0x04030201.
template <typename Number>
Number reversed(Number value) {
  CodecSupport::storeLittle<Number>(&value, value);
  return CodecSupport::loadBig<Number>(&value);
}

}  // namespace

unsigned int Utility::getReverseUInt(unsigned int value) { return reversed(value); }

double Utility::getReverseDouble(double value) { return reversed(value); }

// Appends to names without clearing them, and includes "." and "..". A folder that can't be opened
// adds nothing and isn't reported.
void Utility::ReadDir(std::string const& folder, std::vector<std::string>& names) {
  std::unique_ptr<DIR, FolderCloser> const listing(::opendir(folder.c_str()));
  if (!listing) return;
  while (dirent const* const entry = ::readdir(listing.get()))
    names.emplace_back(entry->d_name);
}

void Utility::ReadDirW(std::wstring const& folder, std::vector<std::wstring>& names) {
  std::vector<std::string> found;
  ReadDir(StringBuffer::fromWide(folder).toUtf8(), found);
  for (std::string const& name : found)
    names.push_back(StringBuffer::fromUtf8(name).toWide());
}

}  // namespace BAIGrid

// Success is 1 and not 0, so callers test for a negative result.
int waccess(wchar_t const* path) {
  return FormatStreamIo::doesFileExist({StringBuffer(path), Orvi::FileSpecifier::Path})
             ? 1
             : -1;
}
