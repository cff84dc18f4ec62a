/*
 * Recognises Targa files and delivers their rows as single bytes or as red, green, blue and alpha.
 * `open` gives a decoder only for what `isTarga` calls decodable, and settles beforehand whether
 * the alphas count, which can take a pass over the rows. `beginReadingRows` then chooses the plain
 * or the run-length reader, and each `getRow` draws on it through `readStoredRow`. Rows stay in
 * the order of the file; `format` tells how they are turned.
 */
#include "formats/Targa/TargaDecoder.h"

#include <algorithm>
#include <array>
#include <bit>

using CodecSupport::loadBig;
using CodecSupport::loadLittle;
using CodecSupport::storeLittle;
using Orvi::DataModelAttributes;
using Orvi::ImageFormatCodec;

namespace {

// As many as an index of one byte can reach.
constexpr int maxEntries = 256;
constexpr std::uint32_t opaque = 0xFF000000;

// Spreads 0 to 31 over 0 to 255, rounding down: 16 becomes 131, and 31 becomes 255 exactly.
constexpr auto c5to8bits = [] {
  std::array<std::uint8_t, 32> levels{};
  for (int i = 0; i < 32; ++i) levels[i] = static_cast<std::uint8_t>(i * 255 / 31);
  return levels;
}();

// Of stored colours: red, green, blue and alpha, from the lowest byte.

std::uint32_t convert16to32(std::uint8_t const* stored) {
  // Five bits each, with red highest: 0x7C00 becomes red 255, green 0, blue 0. The top bit isn't
  // looked at, and the result is opaque.
  auto const value = loadLittle<std::uint16_t>(stored);
  return c5to8bits[value >> 10 & 31] | c5to8bits[value >> 5 & 31] << 8 |
         c5to8bits[value & 31] << 16 | opaque;
}

/// Looks at a fourth byte: one load is faster than three.
std::uint32_t bgr2rgba(std::uint8_t const* stored) {
  // Loaded big end first, blue is in the top byte and the foreign fourth byte in the lowest. The
  // shift drops that one and leaves red lowest.
  return loadBig<std::uint32_t>(stored) >> 8 | opaque;
}

std::uint32_t bgra2rgba(std::uint8_t const* stored) {
  // The load gives blue, green, red, alpha from the top down; the rotation brings alpha to the top
  // and red to the bottom.
  return std::rotr(loadBig<std::uint32_t>(stored), 8);
}

template <std::size_t storedBytes, auto convert>
void convertAll(std::uint8_t const* stored, std::span<std::uint8_t> colors) {
  // The room in `colors` sets the count, so `stored` must hold at least as many pixels.
  for (std::size_t i = 0; i < colors.size() / 4; ++i)
    storeLittle<std::uint32_t>(&colors[4 * i], convert(stored + storedBytes * i));
}

/// For files whose alphas are none.
std::uint32_t bgrx2rgba(std::uint8_t const* stored) { return bgra2rgba(stored) | opaque; }

/// Fills `colors` with four bytes each. One more byte must follow the stored ones.
void convertColors(std::uint8_t const* stored, int storedBytes,
                   std::span<std::uint8_t> colors, bool hasAlpha = true) {
  if (storedBytes == 2)
    convertAll<2, convert16to32>(stored, colors);
  else if (storedBytes == 3)
    convertAll<3, bgr2rgba>(stored, colors);
  else if (!hasAlpha)
    convertAll<4, bgrx2rgba>(stored, colors);
  else
    convertAll<4, bgra2rgba>(stored, colors);
}

bool isColorDepth(int bits) {
  return bits == 15 || bits == 16 || bits == 24 || bits == 32;
}

/// The format has no signature: this is all that tells it from other files.
bool isPlausible(TargaHeader const& header) {
  // True colour needs 2 to 4 bytes per pixel, indexes and greys just one. An entry size of 0
  // passes, for files without a colour map.
  int const bytes = header.pixelBytes();
  bool const fitsType = header.kind() == TargaHeader::TrueColor
                            ? bytes >= 2 && bytes <= 4
                            : bytes == 1 && (header.kind() == TargaHeader::ColorMapped ||
                                             header.kind() == TargaHeader::Grey);
  return fitsType && header.colorMapType < 2 && header.width > 0 && header.height > 0 &&
         (header.entryBits % 8 == 0 || header.entryBits == 15);
}

bool isSupported(TargaHeader const& header) {
  switch (header.kind()) {
    case TargaHeader::ColorMapped:
      return header.depth == 8 && isColorDepth(header.entryBits) &&
             header.numEntries >= 1 && header.numEntries <= maxEntries;
    case TargaHeader::TrueColor:
      return isColorDepth(header.depth);
    case TargaHeader::Grey:
      return header.depth == 8;
    default:
      return false;
  }
}

}  // namespace

// A trailer with the signature settles that this is a Targa file, so one that can't be read is
// then an unsupported variant. Without it the header has to be plausible, and interleaved rows are
// reported as unsupported only if the rest would be supported.
int TargaDecoder::isTarga(Orvi::SeekableDataStreamInterface& stream) {
  auto const header = readTargaHeader(stream);
  if (!header) return ImageFormatCodec::NotThisFormat;
  if (!readTargaTrailer(stream)) {
    if (!isPlausible(*header)) return ImageFormatCodec::NotThisFormat;
    if (header->isInterleaved())
      return isSupported(*header) ? ImageFormatCodec::UnsupportedVariant
                                  : ImageFormatCodec::NotThisFormat;
  }
  return isSupported(*header) ? ImageFormatCodec::Decodable
                              : ImageFormatCodec::UnsupportedVariant;
}

std::optional<TargaDecoder> TargaDecoder::open(
    Orvi::SeekableDataStreamInterface& stream) {
  auto const header = readTargaHeader(stream);
  if (!header || isTarga(stream) != ImageFormatCodec::Decodable ||
      !CodecSupport::canHold(CodecSupport::streamSize(stream), header->height,
                             header->width))
    return std::nullopt;
  TargaDecoder decoder(stream, *header);
  // Must come before `format` and `getRow`, which both go by the result.
  decoder.hasAlpha_ = decoder.findAlpha();
  return decoder;
}

TargaDecoder::TargaDecoder(Orvi::SeekableDataStreamInterface& stream,
                           TargaHeader const& header)
    : stream_(stream), header_(header) {}

std::vector<std::uint8_t> TargaDecoder::readPalette() const {
  // The spare byte is for the conversion of three-byte entries, which loads four bytes for the
  // last one too.
  std::vector<std::uint8_t> stored(header_.numEntries * header_.entryBytes() + 1);
  CodecSupport::ByteReader(stream_, header_.colorMapOffset()).take(stored);
  std::vector<std::uint8_t> colors(4 * header_.numEntries);
  convertColors(stored.data(), header_.entryBytes(), colors);

  // Entries before the first stored one stay black, and those past 255 are left out: of 10 entries
  // from 250 on, 6 are copied.
  int const count = std::min(header_.firstEntry + header_.numEntries, maxEntries);
  std::vector<std::uint8_t> palette(3 * count);
  for (int i = header_.firstEntry; i < count; ++i)
    std::copy_n(&colors[4 * (i - header_.firstEntry)], 3, &palette[3 * i]);
  return palette;
}

bool TargaDecoder::findAlpha() const {
  if (header_.depth != 24) return header_.depth == 32 && canBeSeen();
  return header_.descriptor == TargaHeader::alphaDescriptor ||
         readTargaTrailer(stream_).value_or(TargaTrailer()).saysAlpha;
}

bool TargaDecoder::canBeSeen() const {
  // A decoder of its own does the reading, so that the readers of this one stay unopened. It stops
  // at the first alpha that isn't 0; a picture with none is read to its end.
  TargaDecoder rows(stream_, header_);
  std::vector<std::uint8_t> row(4 * static_cast<std::size_t>(header_.width));
  try {
    rows.beginReadingRows();
    for (int y = 0; y < header_.height; ++y) {
      rows.readStoredRow(row);
      for (std::size_t alpha = 3; alpha < row.size(); alpha += 4)
        if (row[alpha] != 0) return true;
    }
  } catch (Orvi::ORVIException* thrown) {
    // Who reads the rows is told.
    delete thrown;
  }
  return false;
}

CodecSupport::FrameFormat TargaDecoder::format() const {
  // Indexed by the corner where the first pixel belongs. Corner 0 is the bottom left: the rows
  // come from the bottom up.
  constexpr Orvi::Orientation byCorner[] = {
      Orvi::OrientationUpsideDown, Orvi::OrientationHalfTurn, Orvi::OrientationTopDown,
      Orvi::OrientationMirrored};
  CodecSupport::FrameFormat format{.rows = header_.height,
                                   .columns = header_.width,
                                   .model = DataModelAttributes::TypeRgbGray,
                                   .bitsUsed = 8,
                                   .orientation = byCorner[header_.firstCorner()]};
  if (header_.kind() == TargaHeader::ColorMapped) {
    format.model = DataModelAttributes::TypeRgbPalette;
    format.palette = readPalette();
  } else if (header_.kind() == TargaHeader::TrueColor) {
    format.model = DataModelAttributes::TypeRgb;
    // Rows are handed over with 4 bytes per pixel, even where the file stores 2 or 3.
    format.bitsPerPixel = DataModelAttributes::Bits32;
    format.bitsUsed = hasAlpha_ ? 32 : 24;
  }
  return format;
}

// Another call replaces the reader and so starts again with the first row.
void TargaDecoder::beginReadingRows() {
  if (header_.isRunLength())
    packets_.emplace(stream_, header_.dataOffset(), header_.pixelBytes());
  else
    plain_.emplace(stream_, header_.dataOffset());
}

void TargaDecoder::readStoredRow(std::span<std::uint8_t> stored) {
  if (packets_) return packets_->readPixels(stored);
  if (plain_) plain_->take(stored);
  // Also fails when `beginReadingRows` wasn't called. The run-length reader throws by itself.
  if (!plain_ || plain_->hasEnded()) CodecSupport::failCorrupt();
}

void TargaDecoder::getRow(std::span<std::uint8_t> row) {
  // Indexes and greys need no conversion and go straight into `row`.
  if (header_.depth == 8) return readStoredRow(row);
  std::size_t const bytes = header_.width * header_.pixelBytes();
  // One byte more than the row, since converting three-byte pixels looks one byte past the last.
  // Only the row itself is filled from the file.
  stored_.resize(bytes + 1);
  readStoredRow(std::span(stored_).first(bytes));
  convertColors(stored_.data(), header_.pixelBytes(), row, hasAlpha_);
}
