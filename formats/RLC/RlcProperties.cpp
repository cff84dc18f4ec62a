/*
 * Turns the entries of a file's directory into properties. The iterator reads the header and the
 * directory, adds the properties of the one entry it was asked for, and on request those of the
 * raster edits. The correlation takes its values from the image parameters and then adjusts its
 * rotation and insertion point to the raster's size.
 */
#include "formats/RLC/RlcProperties.h"

#include <numbers>
#include <utility>

#include "formats/common/geo/TurnedSheet.h"

using Drawing::DirectoryEntry;

RlcCorrelation::RlcCorrelation(raster_header const& header)
    : RlcCorrelation(header.parameters, header.size) {}

RlcCorrelation::RlcCorrelation(image_parms const& parameters, Orvi::Size size)
    : Correlation(RlcProperty::correlationText, parameters) {
  initializeFromIP(parameters, size);
}

void RlcCorrelation::initializeFromIP(image_parms const& parameters, Orvi::Size size) {
  using std::numbers::pi;
  // In radians: one quarter turn and 30 degrees give pi/2 + pi/6, which is 120 degrees.
  rotation_ = parameters.quarterTurns * pi / 2 + pi * parameters.degrees / 180;
  double const width = size.width * resolution_.x * scale_.x;
  double const height = size.height * resolution_.y * scale_.y;
  // The point is both read and replaced, so a second call would move it again.
  insertionPoint_ =
      CodecSupport::rasterCornerOf(insertionPoint_, rotation_, width, height);
}

RlcImageReference::RlcImageReference(Orvi::StringBuffer const& name)
    : CodecProperty(Drawing::factsOf(nameText(RlcFormatCodec::ImageReferenceId)),
                    RlcProperty(RlcFormatCodec::ImageReferenceId), name,
                    name.numDataBytes()) {}

RlcPropertySetIterator::RlcPropertySetIterator(Orvi::FileSpecifier const& container,
                                               int entryIndex, bool withEdits) {
  FormatStreamIo stream(container);
  auto const size = Drawing::readFileHeader(stream);
  auto const entries = Drawing::readDirectory(stream, Drawing::RlcCode);
  // Without a header or a directory the set stays empty.
  if (!size || !entries) return;
  // An index outside the directory, such as -1, adds no image properties, but edits may still
  // follow.
  if (entryIndex >= 0 && std::cmp_less(entryIndex, entries->size()))
    appendImage(stream, (*entries)[entryIndex], *size);
  if (!withEdits) return;
  for (DirectoryEntry const& entry : *entries) {
    if (entry.type != DirectoryEntry::RasterEdits) continue;
    // Edits that can't be read are left out, and the loop goes on with the next entry.
    if (auto const records = Drawing::readEditRecords(stream, entry, entry.value))
      append(RlcRasterEdits(*records));
  }
}

void RlcPropertySetIterator::appendImage(Drawing::Stream& stream,
                                         DirectoryEntry const& entry,
                                         Orvi::Size containerSize) {
  if (entry.type == DirectoryEntry::RasterHeader) {
    auto const header = Drawing::readRasterHeader(stream, entry);
    if (!header) return;
    append(RlcCorrelation(*header));
    append(RlcDensity(*header));
    append(RlcForegroundColor(header->parameters.colorIndex));
  } else if (entry.type == DirectoryEntry::ImageReference) {
    auto const parameters = Drawing::readImageParameters(stream, entry);
    if (!parameters) return;
    // An image reference is measured with the size of the containing file's raster, whereas a
    // raster header brings its own.
    append(RlcCorrelation(*parameters, containerSize));
    append(RlcDensity(*parameters));
    append(RlcImageReference(Orvi::AsciiStringBuffer(parameters->name.c_str())));
    append(RlcForegroundColor(parameters->colorIndex));
  }
}
