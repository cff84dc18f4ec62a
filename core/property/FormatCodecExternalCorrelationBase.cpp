/*
 * Keeps the name of a side file in two forms, the whole specifier and its parts (folder, base
 * name, extension), and rebuilds one from the other. The setters for name and folder change a part
 * and then regenerate the whole; regeneratePathAndNameFromFileSpec() goes the other way. Reading
 * and writing are empty here, and the image facts are merely stored for derived classes.
 */
#include "core/property/FormatCodecExternalCorrelationBase.h"

#include <string>

#include "core/base/PathParts.h"

namespace Orvi {

namespace {

void setPath(FileSpecifier& file, std::wstring const& path) {
  file.set(StringBuffer::fromWide(path), FileSpecifier::Path);
}

}  // namespace

FormatCodecExternalCorrelationBase::FormatCodecExternalCorrelationBase() {
  setPath(fileSpecifier_, L"");
  setPath(filePath_, L"");
}

FormatCodecPropertyInterface* FormatCodecExternalCorrelationBase::clone() const {
  return new FormatCodecExternalCorrelationBase(*this);
}

void FormatCodecExternalCorrelationBase::getFileSpecifier(FileSpecifier& file) const {
  file = fileSpecifier_;
}

void FormatCodecExternalCorrelationBase::getFilePath(FileSpecifier& folder) const {
  folder = filePath_;
}

void FormatCodecExternalCorrelationBase::getFileName(StringBuffer& name) const {
  name = fileName_;
}

void FormatCodecExternalCorrelationBase::getFileExtension(StringBuffer& extension) const {
  extension = fileExtension_;
}

// An extension given with the name is dropped in favour of fileExtension_: "map.2024.tif" with a
// stored "tfw" leads to "map.2024.tfw".
void FormatCodecExternalCorrelationBase::setWriteFileName(StringBuffer const& name) {
  // Only here: the base name of "map.2024.tif" is "map.2024", and has to stay so.
  fileName_ = StringBuffer::fromWide(pathParts(name.toWide()).name);
  regenerateFileSpecFromPathAndName();
}

void FormatCodecExternalCorrelationBase::setWritePath(FileSpecifier const& folder) {
  filePath_ = folder;
  regenerateFileSpecFromPathAndName();
}

void FormatCodecExternalCorrelationBase::readCorrelation() {}

void FormatCodecExternalCorrelationBase::writeCorrelation() {}

void FormatCodecExternalCorrelationBase::setOrientation(Orientation orientation) {
  orientation_ = orientation;
}

void FormatCodecExternalCorrelationBase::setImageDimensions(int rows, int columns) {
  rows_ = rows;
  columns_ = columns;
}

void FormatCodecExternalCorrelationBase::setImageBitsPerPixel(int bits) {
  bitsPerPixel_ = bits;
}

// fileSpecifier_ keeps its former value until both name and extension are known, so name and
// folder may be set in either order.
void FormatCodecExternalCorrelationBase::regenerateFileSpecFromPathAndName() {
  if (fileName_.isZero() || fileExtension_.isZero()) return;
  std::wstring const extension = fileExtension_.toWide();
  // The dot is added only when the extension lacks one: "map" with "tif" or with ".tif" gives
  // "map.tif" both times.
  std::wstring const name =
      fileName_.toWide() + (extension.starts_with(L'.') ? L"" : L".");
  // Only drive and folder are taken over, so whatever pathParts counts as a file name in filePath_
  // falls away from both specifiers.
  PathParts const folder = pathParts(filePath_.string().toWide());
  setPath(filePath_, folder.drive + folder.folder);
  setPath(fileSpecifier_, folder.drive + folder.folder + name + extension);
}

// For use after fileSpecifier_ has been assigned directly; until then the parts still describe the
// former file.
void FormatCodecExternalCorrelationBase::regeneratePathAndNameFromFileSpec() {
  std::wstring const path = fileSpecifier_.string().toWide();
  // An empty specifier leaves the parts alone instead of wiping a name or folder set earlier.
  if (path.empty()) return;
  PathParts const parts = pathParts(path);
  fileExtension_ = StringBuffer::fromWide(parts.extension);
  fileName_ = StringBuffer::fromWide(parts.name);
  setPath(filePath_, parts.drive + parts.folder);
}

}  // namespace Orvi
