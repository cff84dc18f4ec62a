/*
 * Hands each value that is set to the base class and then marks the correlation valid, which it
 * isn't after construction. `nameAfter` takes folder and name from the output's path and the
 * extension from its caller, or from a side file that is already there, and then has the base
 * rebuild its file specifier from these parts.
 */
#include "formats/common/geo/WritableCorrelation.h"

#include "core/base/PathParts.h"
#include "core/codec/SideFileFinder.h"
#include "formats/common/CodecSupport.h"
#include "formats/common/io/OrviFormatsUtility.h"

using Base = Orvi::FormatCodecExternalCorrelationBase;

WritableCorrelation::WritableCorrelation(unsigned int nameText,
                                         Orvi::FileSpecifier const& image, bool isOutput)
    : SideFileOwner(image, isOutput) {
  name_ = CodecSupport::codecText(nameText);
  description_ = CodecSupport::codecText(nameText + 1);
  valid_ = false;
}

void WritableCorrelation::setInsertionPoint(Orvi::Point3d const& point) {
  Base::setInsertionPoint(point);
  valid_ = true;
}

void WritableCorrelation::setScale(Orvi::Vector2d const& scale) {
  Base::setScale(scale);
  valid_ = true;
}

void WritableCorrelation::setRotation(double const& rotation) {
  Base::setRotation(rotation);
  valid_ = true;
}

void WritableCorrelation::setResolution(Orvi::Vector2d const& resolution) {
  Base::setResolution(resolution);
  valid_ = true;
}

void WritableCorrelation::setResolutionUnits(Units units) {
  Base::setResolutionUnits(units);
  valid_ = true;
}

void WritableCorrelation::nameAfter(std::wstring const& output, std::wstring extension,
                                    bool takesOtherSpelling) {
  Orvi::FileSpecifier there;
  if (takesOtherSpelling &&
      Orvi::SideFileFinder::exists(Orvi::withoutExtension(output), extension, there)) {
    // `there` is the file that was found, and its last characters, as many as `extension` has, are
    // the spelling in use. If "tfw" finds "/maps/a.TFW", the extension becomes "TFW" and the
    // writer meets the same file.
    std::wstring const path = there.string().toWide();
    extension = path.substr(path.size() - extension.size());
  }
  // The output's own extension is left out of the new name.
  auto const parts = OrviFormatsUtility::splitPath(output);
  fileExtension_ = Orvi::StringBuffer::fromWide(extension);
  fileName_ = Orvi::StringBuffer::fromWide(parts.name);
  filePath_.set(Orvi::StringBuffer::fromWide(parts.drive + parts.folder),
                Orvi::FileSpecifier::Path);
  regenerateFileSpecFromPathAndName();
}
