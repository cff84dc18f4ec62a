/*
 * Tells whether an image finds its place in a given world file, and whether it is another one than
 * the output and still there. The constructors fix the path and the extension that its world file
 * is named after. `looksFor` tries the names from WorldFile in their order and asks the disk anew
 * at each call.
 */
#include "formats/common/geo/PlacedImage.h"

#include <filesystem>

#include "core/base/PathParts.h"
#include "core/codec/SideFileFinder.h"
#include "formats/common/geo/WorldFile.h"
#include "formats/common/io/FormatStreamIo.h"
#include "formats/common/text/AsciiText.h"

namespace CodecSupport {

namespace {

using std::filesystem::path;

bool isSameFile(path const& one, path const& other) {
  std::error_code missing;
  // With an error_code, a missing file gives false instead of an exception.
  return std::filesystem::equivalent(one, other, missing);
}

/// Whether who looks for `wanted` would find `file`: readers try small letters and
/// capitals.
bool answersTo(path const& file, path const& wanted) {
  // The dot stands in for the empty parent of a bare name; an absolute parent replaces it.
  return file.stem() == wanted.stem() &&
         equalsIgnoringCase(file.extension().native(), wanted.extension().native()) &&
         isSameFile("." / file.parent_path(), "." / wanted.parent_path());
}

}  // namespace

PlacedImage::PlacedImage(Orvi::FileSpecifier const& image)
    : PlacedImage(image, Orvi::pathParts(image.string().toWide()).extension) {}

PlacedImage::PlacedImage(Orvi::FileSpecifier const& image, std::wstring extension)
    : image_(image), extension_(std::move(extension)) {}

bool PlacedImage::isBeside(PlacedImage const& output) const {
  return FormatStreamIo::doesFileExist(image_) &&
         !isSameFile(image_.path(), output.image_.path());
}

bool PlacedImage::looksFor(std::string const& worldFile) const {
  if (extension_.empty()) return false;
  std::wstring const stem = Orvi::withoutExtension(image_.string().toWide());
  for (std::wstring const& extension : WorldFile::extensionsFor(extension_)) {
    Orvi::FileSpecifier wanted;
    // The first name that exists settles it, even with false: that file hides whatever comes later
    // in the list.
    if (Orvi::SideFileFinder::exists(stem, extension, wanted))
      return isSameFile(wanted.path(), worldFile);
    if (answersTo(worldFile, wanted.path())) return true;
  }
  return false;
}

}  // namespace CodecSupport
