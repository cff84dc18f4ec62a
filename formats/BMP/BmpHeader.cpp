/*
 * Turns the first bytes of a stream into a BmpHeader and tells which combinations of compression
 * and bit count can be read. readBmpHeader first reads just enough to learn the header size, then
 * the rest, and picks the field layout by that size. It checks only the size; type, planes and
 * dimensions are stored as found, for the callers to judge.
 */
#include "formats/BMP/BmpHeader.h"

#include <algorithm>

#include "formats/common/CodecSupport.h"
#include "formats/common/io/ByteOrder.h"

using CodecSupport::loadLittle;
using CodecSupport::readAt;

namespace {

// Bytes of a longer header beyond this are not read, which keeps the read within the fixed buffer
// of readBmpHeader.
constexpr std::uint32_t largestHeader = 124;
constexpr int maskBytes = 12;

// Width and height are unsigned here, so such a file is never top-down. Compression keeps its
// default, Plain.
void takeCoreFields(BmpHeader& header, std::uint8_t const* fields) {
  header.width = loadLittle<std::uint16_t>(fields + 4);
  header.height = loadLittle<std::uint16_t>(fields + 6);
  header.planes = loadLittle<std::uint16_t>(fields + 8);
  header.bitCount = loadLittle<std::uint16_t>(fields + 10);
}

// Offsets count from the size field, not from the start of the file. Width and height are signed,
// and a negative height is kept as it is.
void takeInfoFields(BmpHeader& header, std::uint8_t const* fields) {
  header.width = loadLittle<std::int32_t>(fields + 4);
  header.height = loadLittle<std::int32_t>(fields + 8);
  header.planes = loadLittle<std::uint16_t>(fields + 12);
  header.bitCount = loadLittle<std::uint16_t>(fields + 14);
  header.compression = loadLittle<std::uint32_t>(fields + 16);
  header.pixelsPerMetreX = loadLittle<std::int32_t>(fields + 24);
  header.pixelsPerMetreY = loadLittle<std::int32_t>(fields + 28);
  header.coloursUsed = loadLittle<std::uint32_t>(fields + 32);
}

void takeMasks(BmpHeader& header, std::uint8_t const* masks) {
  for (int i = 0; i < 3; ++i) header.masks[i] = loadLittle<std::uint32_t>(masks + 4 * i);
}

/// The 64-byte header of another system has other fields where the masks would be.
bool holdsMasks(std::uint32_t size) {
  // True from 52 bytes on, that is 40 for the fields and 12 for three masks.
  return size >= BmpHeader::infoSize + maskBytes && size != 64;
}

}  // namespace

bool BmpHeader::isSupported() const {
  switch (compression) {
    case Plain:
      return bitCount == 1 || bitCount == 4 || bitCount == 8 || bitCount == 24 ||
             (!isCore() && (bitCount == 16 || bitCount == 32));
    case Rle8:
      return bitCount == 8;
    case Rle4:
      return bitCount == 4;
    case BitFields:
      return bitCount == 16 || bitCount == 32;
    default:
      return false;
  }
}

std::optional<BmpHeader> readBmpHeader(Orvi::SeekableDataStreamInterface& stream) {
  std::array<std::uint8_t, BmpHeader::fileHeaderBytes + largestHeader> bytes{};
  std::uint8_t* const fields = bytes.data() + BmpHeader::fileHeaderBytes;
  if (!readAt(stream, 0, std::span(bytes).first(BmpHeader::fileHeaderBytes + 4)))
    return std::nullopt;

  BmpHeader header;
  header.type = loadLittle<std::uint16_t>(bytes.data());
  header.dataOffset = loadLittle<std::uint32_t>(bytes.data() + 10);
  header.size = loadLittle<std::uint32_t>(fields);
  // Sizes of 0 to 11 and 13 to 39 are refused; beyond 40 any size is accepted.
  if (header.size != BmpHeader::coreSize && header.size < BmpHeader::infoSize)
    return std::nullopt;

  std::size_t const known = std::min(header.size, largestHeader);
  if (!readAt(stream, BmpHeader::fileHeaderBytes, std::span(fields, known)))
    return std::nullopt;
  if (header.isCore()) {
    takeCoreFields(header, fields);
    return header;
  }
  takeInfoFields(header, fields);
  // Defaults for files without masks of their own. They also remain when the masks of a BitFields
  // file can't be found or read.
  header.masks = header.bitCount == 16 ? BmpHeader::masks555 : BmpHeader::masks888;
  if (header.compression != BmpHeader::BitFields) return header;

  if (holdsMasks(header.size)) {
    takeMasks(header, fields + BmpHeader::infoSize);
  } else if (header.dataOffset - header.paletteOffset() >= maskBytes) {
    // The masks lie between the header and the pixels. With a 40-byte header they start at 54, so
    // the pixels must not begin before 66.
    std::array<std::uint8_t, maskBytes> masks;
    if (readAt(stream, header.paletteOffset(), masks)) takeMasks(header, masks.data());
  }
  return header;
}
