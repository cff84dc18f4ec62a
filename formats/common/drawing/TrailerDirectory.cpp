/*
 * Reads the structures that RLC and IG4 files keep around their raster: the size at the start, and
 * a trailer at the end whose directory points to further blocks. `readDirectory` yields the
 * entries, and an entry then goes to the reader for its kind of block. The caller must choose that
 * reader by the entry's type, since the readers here don't check it. Numbers in the file header
 * are big-endian, all others little-endian.
 */
#include "formats/common/drawing/TrailerDirectory.h"

#include <algorithm>
#include <array>

#include "formats/common/CodecSupport.h"
#include "formats/common/text/AsciiText.h"

using CodecSupport::loadBig;
using CodecSupport::loadLittle;
using CodecSupport::readAt;

namespace Drawing {

namespace {

constexpr std::array<std::uint8_t, 16> signature{
    0, 0, 0, 0, 0, 0, 0, 0, 0x1A, 0x1A, 0x55, 0x64, 0x73, 0x82, 0x43, 0x4A};
constexpr int entryBytes = 24;
constexpr int mostEntries = 20;
constexpr int parametersBytes = 208;
// The name fills the rest of the parameters: 64 + 144 = 208.
constexpr int nameBytes = 144;
constexpr int mostStrips = 256;

// Positions have fields of 64 bits, of which only the low half counts.

DirectoryEntry entryAt(std::uint8_t const* bytes) {
  return {.type = static_cast<DirectoryEntry::Type>(loadLittle<std::int16_t>(bytes)),
          .recordCount = loadLittle<std::int16_t>(bytes + 6),
          .position = loadLittle<std::int32_t>(bytes + 8),
          .value = loadLittle<std::int64_t>(bytes + 16)};
}

image_parms parametersAt(std::uint8_t const* bytes) {
  // The view is bounded by the field, so a name that fills it needs no closing zero.
  std::string_view const name(reinterpret_cast<char const*>(bytes + 64), nameBytes);
  return {.insertion = {loadLittle<double>(bytes), loadLittle<double>(bytes + 8)},
          .scale = loadLittle<double>(bytes + 16),
          .pixelSize = loadLittle<double>(bytes + 24),
          .degrees = loadLittle<double>(bytes + 32),
          .quarterTurns = loadLittle<std::int16_t>(bytes + 44),
          .colorIndex = loadLittle<std::int16_t>(bytes + 48),
          .name = std::string(CodecSupport::untilZero(name))};
}

}  // namespace

std::optional<Orvi::Size> readFileHeader(Stream& stream) {
  std::uint8_t bytes[fileHeaderBytes];
  if (!readAt(stream, 0, bytes)) return std::nullopt;
  // The file has the height first: bytes 0, 100, 0, 200 are 100 rows of 200 columns.
  return Orvi::Size(loadBig<std::uint16_t>(bytes + 2), loadBig<std::uint16_t>(bytes));
}

// A trailer without the signature is still returned, only with `isSigned` false; `readDirectory`
// is stricter and asks for the right format code.
std::optional<Trailer> readTrailer(Stream& stream) {
  std::int64_t const start = CodecSupport::streamSize(stream) - trailerBytes;
  std::uint8_t bytes[trailerBytes];
  if (!readAt(stream, start, bytes)) return std::nullopt;
  Trailer trailer;
  // Something must come before the trailer: a file that consists of it alone doesn't count as
  // signed.
  trailer.isSigned = start > 0 && std::equal(signature.begin(), signature.end(), bytes);
  std::uint8_t const* const entries = bytes + 24;
  // This code lies within the first entry, in bytes that `entryAt` skips, and is read even when
  // the count is 0.
  trailer.formatCode = loadLittle<std::uint16_t>(entries + 2);
  // A count of 25 is cut to 20, so the last entry ends at byte 24 + 20 * 24 = 504. A negative
  // count gives no entries.
  int const count = std::min<int>(loadLittle<std::int16_t>(bytes + 22), mostEntries);
  for (int i = 0; i < count; ++i)
    trailer.entries.push_back(entryAt(entries + i * entryBytes));
  return trailer;
}

std::optional<std::vector<DirectoryEntry>> readDirectory(Stream& stream,
                                                         FormatCode code) {
  auto trailer = readTrailer(stream);
  if (!trailer || !trailer->isDirectoryOf(code)) return std::nullopt;
  return std::move(trailer->entries);
}

std::optional<raster_header> readRasterHeader(Stream& stream,
                                              DirectoryEntry const& entry) {
  // Eight bytes with the size come before the same parameters that `readImageParameters` reads on
  // their own.
  std::uint8_t bytes[8 + parametersBytes];
  if (!readAt(stream, entry.position, bytes)) return std::nullopt;
  return raster_header{
      {loadLittle<std::uint16_t>(bytes + 6), loadLittle<std::uint16_t>(bytes + 4)},
      parametersAt(bytes + 8)};
}

std::optional<image_parms> readImageParameters(Stream& stream,
                                               DirectoryEntry const& entry) {
  std::uint8_t bytes[parametersBytes];
  if (!readAt(stream, entry.position, bytes)) return std::nullopt;
  return parametersAt(bytes);
}

std::optional<StripTable> readStripTable(Stream& stream, DirectoryEntry const& entry) {
  // The table is read at its full 8 + 8 * 256 = 2056 bytes, however few strips it has, so the file
  // must hold all of them.
  std::uint8_t bytes[8 + 8 * mostStrips];
  if (!readAt(stream, entry.position, bytes)) return std::nullopt;
  int const count = loadLittle<std::int16_t>(bytes);
  if (count < 1 || count > mostStrips) return std::nullopt;
  StripTable table;
  table.rowsPerStrip = loadLittle<std::int16_t>(bytes + 2);
  for (int i = 0; i < count; ++i)
    table.positions.push_back(loadLittle<std::int32_t>(bytes + 8 + 8 * i));
  return table;
}

}  // namespace Drawing
