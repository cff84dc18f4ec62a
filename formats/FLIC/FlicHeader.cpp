/*
 * Reads the few fields that the decoder needs from the start of the file, all little-endian and at
 * fixed offsets, without moving through the stream.
 */
#include "formats/FLIC/FlicHeader.h"

#include <array>

#include "formats/common/io/ByteOrder.h"

using CodecSupport::loadLittle;

bool hasFlicMagic(FormatStreamIo const& stream) {
  constexpr std::uint16_t fli = 0xAF11, flc = 0xAF12;
  std::array<std::uint8_t, 2> bytes;
  // The magic number follows the four bytes of the file size.
  if (!stream.readAt(4, bytes)) return false;
  auto const magic = loadLittle<std::uint16_t>(bytes.data());
  return magic == fli || magic == flc;
}

FlicHeader readFlicHeader(FormatStreamIo const& stream) {
  std::array<std::uint8_t, FlicHeader::bytes> bytes;
  if (!stream.readAt(0, bytes)) return {};
  return {.numFrames = loadLittle<std::uint16_t>(&bytes[6]),
          .width = loadLittle<std::uint16_t>(&bytes[8]),
          .height = loadLittle<std::uint16_t>(&bytes[10])};
}
