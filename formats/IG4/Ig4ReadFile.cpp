/*
 * Opens an IG4 file and hands out its single frame, whose rows come from strips found through the
 * directory. readStrips gathers the strip table and the end of the data, areSound checks them
 * against the frame and the file's size, and only then is a row iterator made. Properties are read
 * separately, from the file rather than the frame's stream.
 */
#include "formats/IG4/Ig4ReadFile.h"

#include <algorithm>
#include <optional>

#include "formats/IG4/Ig4Properties.h"
#include "formats/IG4/Ig4RowIterator.h"

using Drawing::DirectoryEntry;

namespace {

std::optional<Ig4Strips> readStrips(Drawing::Stream& stream) {
  auto const trailer = Drawing::readTrailer(stream);
  if (!trailer) return std::nullopt;
  std::optional<Drawing::StripTable> table;
  std::optional<std::int32_t> end;
  for (DirectoryEntry const& entry : trailer->entries) {
    if (entry.type == DirectoryEntry::EndOfData) {
      end = static_cast<std::int32_t>(entry.value);
    } else if (entry.type == DirectoryEntry::StripTable) {
      table = Drawing::readStripTable(stream, entry);
      // An unreadable table ends the search, and the test after the loop then returns nothing.
      if (!table) break;
    }
  }
  if (!table || !end) return std::nullopt;
  // With the end added, each strip lies between two neighbouring borders: positions 0 and 500 with
  // an end of 900 make strips of 500 and 400 bytes.
  table->positions.push_back(*end);
  return Ig4Strips{table->rowsPerStrip, std::move(table->positions)};
}

bool areSound(Ig4Strips const& strips, int rows, std::int64_t fileSize) {
  // There is one border more than there are strips. 100 rows at 64 per strip need two strips, so
  // three borders; the last strip may have rows to spare.
  auto const count = std::ssize(strips.borders) - 1;
  return strips.rowsPerStrip >= 1 && count * strips.rowsPerStrip >= rows &&
         strips.borders.front() >= 0 && std::ranges::is_sorted(strips.borders) &&
         strips.borders.back() <= fileSize;
}

}  // namespace

Ig4ReadFile::Ig4ReadFile(Orvi::ImageFormatCodec const& codec,
                         Orvi::FileSpecifier const& file, Orvi::FindFileInterface* finder)
    : ReadFileBase(codec, file, finder), heldOpen_(file) {}

Orvi::ReadImageFileFrameInterface* Ig4ReadFile::getFrame(int index) {
  if (index != 0) return nullptr;
  return withSideFiles(std::make_unique<Ig4ReadFileFrame>(file_));
}

Ig4ReadFileFrame::Ig4ReadFileFrame(Orvi::FileSpecifier const& file)
    : FrameBase(file), file_(file) {}

Orvi::RowIteratorInterface* Ig4ReadFileFrame::getRowIterator() {
  // The strips are located anew for each iterator, which then owns its list of borders.
  auto strips = readStrips(stream());
  if (format_.rows < 1 || format_.columns < 1 || !strips ||
      !areSound(*strips, format_.rows, CodecSupport::streamSize(stream())))
    CodecSupport::failCorrupt();
  return new Ig4RowIteratorUC_1_1(stream(), format_.rows, format_.columns,
                                  std::move(*strips));
}

std::unique_ptr<CodecSupport::PropertyList> Ig4ReadFileFrame::readProperties() const {
  return std::make_unique<Ig4PropertySetIterator>(file_);
}
