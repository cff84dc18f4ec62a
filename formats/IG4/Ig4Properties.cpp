/*
 * Turns the directory entries of an IG4 file into properties, in the order of the entries, reading
 * through a stream of its own. Without a readable directory the list stays empty.
 */
#include "formats/IG4/Ig4Properties.h"

using Drawing::DirectoryEntry;

Ig4PropertySetIterator::Ig4PropertySetIterator(Orvi::FileSpecifier const& file) {
  FormatStreamIo stream(file);
  if (auto const entries = Drawing::readDirectory(stream, Drawing::Ig4Code))
    for (DirectoryEntry const& entry : *entries) appendEntry(stream, entry);
}

void Ig4PropertySetIterator::appendEntry(Drawing::Stream& stream,
                                         DirectoryEntry const& entry) {
  if (entry.type == DirectoryEntry::RasterHeader) {
    auto const header = Drawing::readRasterHeader(stream, entry);
    // An unreadable header adds none of its three properties, but later entries are still read.
    if (!header) return;
    append(Ig4Correlation(*header));
    append(Ig4Density(*header));
    append(Ig4ForegroundColor(header->parameters.colorIndex));
  } else if (entry.type == DirectoryEntry::RasterEdits) {
    auto const blockBytes = static_cast<std::int32_t>(entry.value);
    if (auto const records = Drawing::readEditRecords(stream, entry, blockBytes))
      append(Ig4RasterEdits(*records));
  }
}
