/*
 * Turns the first 128 bytes of a stream into a PcxHeader and back. Reading rejects only what
 * doesn't begin as PCX, so that a caller can tell a foreign file from a PCX variant it can't
 * decode; hasKnownLayout and the reader's own checks come afterwards. Reading also works out where
 * a palette at the file's end would start, which needs the size of the whole stream.
 */
#include "formats/PCX/PcxHeader.h"

#include <algorithm>

#include "formats/common/CodecSupport.h"

namespace {

// Byte offsets. The corners, densities, BytesPerLine and PaletteInformation are little-endian
// words of two bytes.
enum Field {
  Manufacturer = 0,
  Version = 1,
  Encoding = 2,
  BitsPerPlane = 3,
  XMin = 4,
  YMin = 6,
  XMax = 8,
  YMax = 10,
  DotsPerInchX = 12,
  DotsPerInchY = 14,
  Palette = 16,
  Planes = 65,
  BytesPerLine = 66,
  PaletteInformation = 68,
};

constexpr std::uint8_t manufacturer = 10;
constexpr int greyLevels = 2;

bool isVersion(int version) {
  return version == 0 || version == 2 || version == 3 || version == 5;
}

}  // namespace

bool PcxHeader::hasKnownLayout() const {
  switch (bitsPerPlane) {
    case 1:
      return planes == 1 || planes == 2 || planes == 4 || planes == 8;
    case 4:
      return planes == 1;
    case 8:
      return planes == 1 || planes == 3;
    default:
      return false;
  }
}

std::optional<PcxHeader> readPcxHeader(Orvi::SeekableDataStreamInterface& stream) {
  std::array<std::uint8_t, PcxHeader::bytes> bytes;
  if (!CodecSupport::readAt(stream, 0, bytes) || bytes[Manufacturer] != manufacturer ||
      !isVersion(bytes[Version]))
    return std::nullopt;
  auto const word = [&](Field field) {
    return CodecSupport::loadLittle<std::uint16_t>(&bytes[field]);
  };
  // The corners are inclusive, so 0 to 639 makes 640 columns. The sums are done in int: corners in
  // the wrong order give 0 or less instead of wrapping round.
  PcxHeader header{.version = bytes[Version],
                   .encoding = bytes[Encoding],
                   .bitsPerPlane = bytes[BitsPerPlane],
                   .columns = word(XMax) - word(XMin) + 1,
                   .rows = word(YMax) - word(YMin) + 1,
                   .dotsPerInchX = word(DotsPerInchX),
                   .dotsPerInchY = word(DotsPerInchY),
                   .planes = bytes[Planes],
                   .bytesPerLine = word(BytesPerLine),
                   .saysGrey = word(PaletteInformation) == greyLevels};
  std::copy_n(&bytes[Palette], header.palette.size(), header.palette.begin());
  // Eight planes of one bit count as well. In a stream of 20000 bytes the palette starts at 19232;
  // a stream too short for it keeps 0, which sends the reader to the header's palette.
  if (header.bitCount() == 8 && header.version == PcxHeader::endPaletteVersion) {
    std::int64_t const start =
        CodecSupport::streamSize(stream) - PcxHeader::endPaletteBytes;
    if (start > PcxHeader::bytes) header.endPaletteStart = start;
  }
  return header;
}

bool writePcxHeader(Orvi::DataStreamInterface& stream, PcxHeader const& header) {
  std::array<std::uint8_t, PcxHeader::bytes> bytes{};
  auto const setWord = [&](Field field, int value) {
    CodecSupport::storeLittle<std::uint16_t>(&bytes[field], value);
  };
  bytes[Manufacturer] = manufacturer;
  bytes[Version] = header.version;
  bytes[Encoding] = header.encoding;
  bytes[BitsPerPlane] = header.bitsPerPlane;
  // XMin and YMin stay 0, so 65536 columns give 65535, which still fits a word.
  setWord(XMax, header.columns - 1);
  setWord(YMax, header.rows - 1);
  setWord(DotsPerInchX, header.dotsPerInchX);
  setWord(DotsPerInchY, header.dotsPerInchY);
  bytes[Planes] = header.planes;
  setWord(BytesPerLine, header.bytesPerLine);
  return stream.write(bytes.size(), bytes.data());
}
