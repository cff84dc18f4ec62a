/*
 * Keeps the insertion point, the scale and a background colour of an image in a binary side file
 * of one of two versions. Reading checks the mark at the start and hands the bytes to the reader
 * of the version named there. Version 1 holds a scrambled raster header with a palette index,
 * version 2 a list of tags with an RGB colour; writing chooses between them by the bits per pixel.
 * Rows and columns must be set before reading, since version 1 derives the insertion point from
 * them, and the bits per pixel before a colour is set or the file is written.
 */
#include "formats/common/geo/FormatCodecResourceCorrelation.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <numbers>
#include <string>

#include "core/base/Orientation.h"
#include "formats/common/CodecSupport.h"
#include "formats/common/geo/CorrelationUtils.h"
#include "formats/common/geo/TurnedSheet.h"

using CodecSupport::loadLittle;
using CodecSupport::storeLittle;
using Orvi::DataModelAttributes;

namespace {

constexpr unsigned int nameText = 15117;

constexpr std::int64_t maxFileBytes = 1 << 24;

constexpr char magic[] = "IST RESOURCE FILE\r\x1a\r";
constexpr std::size_t magicBytes = 20;

// Header, both versions.
constexpr std::size_t headerBytes = 48;
constexpr std::size_t byteOrderAt = 26, versionAt = 28, numEntriesAt = 30, blockAt = 32,
                      entrySizeAt = 40;

// Version 1: a directory whose entries point at records.
constexpr std::size_t entryBytes = 24;
constexpr std::size_t entryOrderAt = 4, entryRecordAt = 8, entryRecordSizeAt = 16;
constexpr std::int16_t rasterHeaderEntry = 258;
constexpr int rasterHeaderSegment = 2;

constexpr std::size_t rasterHeaderBytes = 216;
constexpr std::size_t rowsAt = 4, columnsAt = 6, insertionXAt = 8, insertionYAt = 16,
                      scaleAt = 24, pixelsPerUnitAt = 32, degreesAt = 40,
                      quarterTurnsAt = 52, colorAt = 56;

// Version 2: tagged entries that point at doubles or hold a number.
constexpr std::size_t version2HeaderBytes = 56;
constexpr int numTags = 8;
constexpr std::size_t tagBytes = 12, tagValueAt = 8;
struct Tag {
  std::uint16_t tag, type;
};
// Entries are written in this order and read back by position, not by tag number, so the order
// must match `TagIndex`.
constexpr Tag tags[numTags] = {{286, 12}, {287, 12}, {326, 12}, {327, 12},
                               {328, 4},  {329, 1},  {330, 1},  {331, 1}};
// Loops run from `InsertionX` to `ScaleY` and over three colours from `Red`, so neither run may be
// broken up.
enum TagIndex {
  InsertionX,
  InsertionY,
  ScaleX,
  ScaleY,
  BackgroundIsClear,
  Red,
  Green,
  Blue
};

// Raster headers are stored with their bytes moved on and turned.
constexpr std::size_t scrambleOffset = 89;
constexpr int scrambleTurn = 3;

// Byte 0 goes to place 89, and byte 127 wraps round to place 0, as (127 + 89) % 216. An `I`, 0x49,
// turned left by three bits becomes 0x4A. The second array is needed because writing in place
// would overwrite bytes not yet moved.
void rh_encode(std::uint8_t* record) {
  std::array<std::uint8_t, rasterHeaderBytes> scrambled;
  for (std::size_t i = 0; i < rasterHeaderBytes; ++i)
    scrambled[(i + scrambleOffset) % rasterHeaderBytes] =
        std::rotl(record[i], scrambleTurn);
  std::memcpy(record, scrambled.data(), rasterHeaderBytes);
}

// Undoes `rh_encode`: byte 0 comes back from place 89 and is turned right by the same three bits.
void rh_decode(std::uint8_t* record) {
  std::array<std::uint8_t, rasterHeaderBytes> plain;
  for (std::size_t i = 0; i < rasterHeaderBytes; ++i)
    plain[i] = std::rotr(record[(i + scrambleOffset) % rasterHeaderBytes], scrambleTurn);
  std::memcpy(record, plain.data(), rasterHeaderBytes);
}

/// False when the file ends before.
bool copyAt(std::span<std::uint8_t const> file, std::int64_t position,
            std::span<std::uint8_t> bytes) {
  // Subtracting the length from the file size, not adding it to the position, keeps a huge
  // position from overflowing. In a file of 48 bytes, 24 bytes can start at 24 at the latest; if
  // the file is shorter than the bytes wanted, the limit is negative and every position fails.
  if (position < 0 || position > std::ssize(file) - std::ssize(bytes)) return false;
  std::ranges::copy(file.subspan(static_cast<std::size_t>(position), bytes.size()),
                    bytes.begin());
  return true;
}

/// A header with what both versions have.
std::vector<std::uint8_t> newHeader(std::size_t bytes, std::int16_t version) {
  std::vector<std::uint8_t> file(bytes);
  std::memcpy(file.data(), magic, magicBytes);
  std::memcpy(&file[byteOrderAt], "II", 2);
  storeLittle<std::int16_t>(&file[versionAt], version);
  return file;
}

}  // namespace

FormatCodecResourceCorrelation::FormatCodecResourceCorrelation(
    Orvi::ImageFormatCodec const& codec, Orvi::FileSpecifier const& image,
    Orvi::FindFileInterface* finder)
    : WritableCorrelation(nameText, image, false),
      color_(DataModelAttributes::PixelData1) {
  // `setCorrelationFromIP` counts the quarter turns of a version 1 file while the orientation has
  // this value, and ignores them under another one.
  orientation_ = Orvi::OrientationTransposed;
  fileExtension_ = Orvi::StringBuffer(L".res");
  valid_ = SideFile::find(codec, image, L".res", finder, fileSpecifier_);
  regeneratePathAndNameFromFileSpec();
  if (valid_) found = SideFile::contentOf(fileSpecifier_, maxFileBytes);
}

FormatCodecResourceCorrelation::FormatCodecResourceCorrelation(
    Orvi::FileSpecifier const& output)
    : WritableCorrelation(nameText, output, true),
      color_(DataModelAttributes::PixelData1) {
  orientation_ = Orvi::OrientationTransposed;
  makeFilename(output.string());
}

FormatCodecResourceCorrelation::FormatCodecResourceCorrelation(
    FormatCodecResourceCorrelation const& other) = default;

FormatCodecResourceCorrelation::~FormatCodecResourceCorrelation() = default;

Orvi::FormatCodecPropertyInterface* FormatCodecResourceCorrelation::clone() const {
  return new FormatCodecResourceCorrelation(*this);
}

bool FormatCodecResourceCorrelation::getColor(Orvi::ImagePixel& color) const {
  color = color_;
  return valid_;
}

bool FormatCodecResourceCorrelation::setColor(Orvi::ImagePixel color) {
  // The choice follows the version to be written: one bit per pixel stores a single index, eight
  // or more an RGB colour. For 2 to 7 bits, and while the depth is below 1, each colour is refused
  // and the old one stays.
  bool const suits =
      bitsPerPixel_ == 1
          ? color.pixelType == DataModelAttributes::PixelBitonal ||
                color.pixelType == DataModelAttributes::PixelPalette
          : bitsPerPixel_ >= 8 && color.pixelType == DataModelAttributes::PixelRgb;
  if (suits) color_ = color;
  return suits;
}

void FormatCodecResourceCorrelation::makeFilename(Orvi::StringBuffer const& output) {
  std::wstring const path = output.toWide();
  if (!path.empty()) nameAfter(path, L".res");
}

void FormatCodecResourceCorrelation::readCorrelation() {
  if (!valid_) return;
  // Cleared first, so that an early return or an unknown version leaves the correlation invalid; a
  // later call then returns at once.
  valid_ = false;
  auto const file = SideFile::take(found, fileSpecifier_, maxFileBytes);
  // The size is checked first, because the comparison and the loads at fixed offsets need a whole
  // header.
  if (file.size() < headerBytes || std::memcmp(file.data(), magic, magicBytes) != 0)
    return;
  switch (loadLittle<std::int16_t>(&file[versionAt])) {
    case 1:
      valid_ = readVersion1(file);
      break;
    case 2:
      valid_ = readVersion2(file);
      break;
  }
}

bool FormatCodecResourceCorrelation::readVersion1(std::span<std::uint8_t const> file) {
  bool applied = false;
  auto position = loadLittle<std::int64_t>(&file[blockAt]);
  int const numEntries = loadLittle<std::int16_t>(&file[numEntriesAt]);
  // The loop goes on after a raster header, so the last of several wins. An entry or raster header
  // beyond the end of the file rejects it all, even if an earlier header has been applied.
  for (int i = 0; i < numEntries; ++i, position += entryBytes) {
    std::array<std::uint8_t, entryBytes> entry;
    if (!copyAt(file, position, entry)) return false;
    if (loadLittle<std::int16_t>(entry.data()) != rasterHeaderEntry) continue;

    std::array<std::uint8_t, rasterHeaderBytes> record;
    if (!copyAt(file, loadLittle<std::int64_t>(&entry[entryRecordAt]), record))
      return false;
    // The byte order mark is scrambled like the rest, so decoding comes before the checks.
    rh_decode(record.data());
    // Whether to swap is decided by the mark in the entry, not by the one in the record. The
    // literals below are four bytes with their closing zero, so two zeros must follow the record's
    // mark.
    bool const little = std::memcmp(&entry[entryOrderAt], "II", 2) == 0;
    // Other programs scramble otherwise: their records give no sense.
    if (std::memcmp(record.data(), little ? "II\0" : "MM\0", 4) != 0 &&
        std::memcmp(record.data(), "II\0", 4) != 0)
      return false;
    if (!little)
      CorrelationUtils::swab_segment(reinterpret_cast<char*>(record.data()),
                                     rasterHeaderSegment);
    setCorrelationFromIP(record.data());
    applied = true;
  }
  return applied;
}

void FormatCodecResourceCorrelation::setCorrelationFromIP(
    std::uint8_t const* rasterHeader) {
  auto const number = [&](std::size_t at) {
    return loadLittle<double>(rasterHeader + at);
  };
  color_ = Orvi::ImagePixel(DataModelAttributes::PixelPalette);
  color_.value[0] = rasterHeader[colorAt];

  // Zero pixels per unit would divide by zero and counts as a resolution of 1; 4 pixels per unit
  // give 0.25.
  double const pixelsPerUnit = number(pixelsPerUnitAt);
  double const resolution = pixelsPerUnit == 0 ? 1.0 : 1 / pixelsPerUnit;
  resolution_.set(resolution, resolution);
  resolutionUnits_ = NoUnits;
  scale_.set(number(scaleAt), number(scaleAt));
  insertionPoint_.set(number(insertionXAt), number(insertionYAt), 0.0);

  using std::numbers::pi;
  int const quarterTurns = orientation_ == Orvi::OrientationTransposed
                               ? loadLittle<std::int16_t>(rasterHeader + quarterTurnsAt)
                               : 0;
  rotation_ = quarterTurns * pi / 2 + pi * number(degreesAt) / 180;

  // The size in ground units: 800 columns at a resolution of 0.25 and a scale of 2 are 400 wide.
  // Resolution, scale, rotation and the stored insertion point must be set by now, since the
  // corner is worked out from them.
  double const width = columns_ * resolution_.x * scale_.x;
  double const height = rows_ * resolution_.y * scale_.y;
  insertionPoint_ =
      CodecSupport::rasterCornerOf(insertionPoint_, rotation_, width, height);
}

// Rotation and resolution have no entry in this version: the rotation becomes 0, the resolution
// keeps its value. The count and all entries are read at once, 2 + 8 * 12 = 98 bytes, and another
// count is refused.
bool FormatCodecResourceCorrelation::readVersion2(std::span<std::uint8_t const> file) {
  rotation_ = 0;
  std::array<std::uint8_t, 2 + numTags * tagBytes> entries;
  if (!copyAt(file, loadLittle<std::int64_t>(&file[blockAt]), entries) ||
      loadLittle<std::int16_t>(entries.data()) != numTags)
    return false;
  auto const value = [&](TagIndex tag) {
    return loadLittle<std::uint32_t>(&entries[2 + tag * tagBytes + tagValueAt]);
  };
  double* const numbers[] = {&insertionPoint_.x, &insertionPoint_.y, &scale_.x,
                             &scale_.y};
  for (int tag = InsertionX; tag <= ScaleY; ++tag) {
    std::array<std::uint8_t, 8> bytes;
    if (!copyAt(file, value(static_cast<TagIndex>(tag)), bytes)) return false;
    *numbers[tag] = loadLittle<double>(bytes.data());
  }
  color_ = Orvi::ImagePixel(DataModelAttributes::PixelRgb);
  for (int i = 0; i < 3; ++i)
    color_.value[i] = static_cast<std::uint8_t>(value(static_cast<TagIndex>(Red + i)));
  // A background marked as clear gets 0 as its fourth value, otherwise 255; the writer turns 0
  // back into the mark.
  color_.value[3] = value(BackgroundIsClear) != 0 ? 0 : 255;
  return true;
}

void FormatCodecResourceCorrelation::writeCorrelation() {
  CodecSupport::PendingSideFiles files;
  writeTo(files);
  files.takePlace();
}

void FormatCodecResourceCorrelation::writeTo(CodecSupport::PendingSideFiles& files) {
  constexpr char const* failure = "Write file error";
  // Without a known depth no version can be chosen. The exception is thrown as a pointer, so a
  // handler must catch a pointer.
  if (bitsPerPixel_ < 1)
    throw new Orvi::FileIOException(Orvi::AsciiStringBuffer(failure),
                                    Orvi::FileIOException::SideFileNotWritten);
  files.write(fileSpecifier_, image,
              bitsPerPixel_ == 1 ? WriteVer1ResourceFile() : WriteVer2ResourceFile(),
              failure);
}

std::vector<std::uint8_t> FormatCodecResourceCorrelation::WriteVer1ResourceFile() {
  // The reciprocal is stored below, so a zero has to go first. This changes the member, which is
  // why the method isn't const.
  if (resolution_.x == 0) resolution_.x = 1.0;

  auto file = newHeader(headerBytes + entryBytes + rasterHeaderBytes, 1);
  storeLittle<std::int16_t>(&file[numEntriesAt], 1);
  storeLittle<std::int64_t>(&file[blockAt], headerBytes);
  storeLittle<std::int64_t>(&file[entrySizeAt], entryBytes);

  std::uint8_t* const entry = &file[headerBytes];
  storeLittle<std::int16_t>(entry, rasterHeaderEntry);
  std::memcpy(entry + entryOrderAt, "II", 2);
  storeLittle<std::int16_t>(entry + 6, 1);
  storeLittle<std::int64_t>(entry + entryRecordAt, headerBytes + entryBytes);
  storeLittle<std::int64_t>(entry + entryRecordSizeAt, rasterHeaderBytes);

  std::uint8_t* const record = entry + entryBytes;
  std::memcpy(record, "II", 2);
  storeLittle<std::uint16_t>(record + rowsAt, static_cast<std::uint16_t>(rows_));
  storeLittle<std::uint16_t>(record + columnsAt, static_cast<std::uint16_t>(columns_));
  storeLittle<double>(record + insertionXAt, insertionPoint_.x);
  storeLittle<double>(record + insertionYAt, insertionPoint_.y);
  storeLittle<double>(record + scaleAt, scale_.x);
  storeLittle<double>(record + pixelsPerUnitAt, 1 / resolution_.x);
  storeLittle<std::int16_t>(record + 48, -1);
  storeLittle<std::int16_t>(record + 54, 1);
  record[colorAt] = color_.value[0];
  // Must come last: once the bytes are moved, the offsets no longer find the fields.
  rh_encode(record);
  return file;
}

std::vector<std::uint8_t> FormatCodecResourceCorrelation::WriteVer2ResourceFile() const {
  // 56 + 2 + 8 * 12 = 154, so the four doubles start at 154, 162, 170 and 178 and the file ends at
  // 186. The entries hold these positions in the order in which the doubles are written.
  constexpr std::size_t numbersAt = version2HeaderBytes + 2 + numTags * tagBytes;
  auto file = newHeader(numbersAt + 4 * sizeof(double), 2);
  storeLittle<std::int64_t>(&file[blockAt], version2HeaderBytes);
  storeLittle<std::int16_t>(&file[version2HeaderBytes], numTags);

  std::uint32_t const values[numTags] = {numbersAt,
                                         numbersAt + 8,
                                         numbersAt + 16,
                                         numbersAt + 24,
                                         color_.value[3] == 0 ? 1u : 0u,
                                         color_.value[0],
                                         color_.value[1],
                                         color_.value[2]};
  std::uint8_t* entry = &file[version2HeaderBytes + 2];
  for (int i = 0; i < numTags; ++i, entry += tagBytes) {
    storeLittle<std::uint16_t>(entry, tags[i].tag);
    storeLittle<std::uint16_t>(entry + 2, tags[i].type);
    storeLittle<std::uint32_t>(entry + 4, 1);
    storeLittle<std::uint32_t>(entry + tagValueAt, values[i]);
  }
  std::uint8_t* number = &file[numbersAt];
  for (double const value : {insertionPoint_.x, insertionPoint_.y, scale_.x, scale_.y}) {
    storeLittle<double>(number, value);
    number += sizeof value;
  }
  return file;
}
