/*
 * Translates the header and the trailer of a Targa file between bytes and structs. One table of
 * fields serves reading and writing, so the two can't drift apart. Of the trailer only the
 * signature and the word on alpha matter: `stored` writes them and `readTargaTrailer` looks for
 * them at the end of the file.
 */
#include "formats/Targa/TargaHeader.h"

#include <algorithm>
#include <string_view>

#include "formats/common/CodecSupport.h"

using CodecSupport::loadLittle;
using CodecSupport::readAt;
using CodecSupport::storeLittle;

namespace {

// A member of the header and its place in the file, lowest byte first.
struct Field {
  int TargaHeader::*value;
  int offset;
  int bytes;
};

// Bytes 8 to 11 aren't listed: they are written as 0 and ignored when read.
constexpr Field fields[] = {
    {&TargaHeader::idLength, 0, 1},   {&TargaHeader::colorMapType, 1, 1},
    {&TargaHeader::imageType, 2, 1},  {&TargaHeader::firstEntry, 3, 2},
    {&TargaHeader::numEntries, 5, 2}, {&TargaHeader::entryBits, 7, 1},
    {&TargaHeader::width, 12, 2},     {&TargaHeader::height, 14, 2},
    {&TargaHeader::depth, 16, 1},     {&TargaHeader::descriptor, 17, 1},
};

constexpr int trailerBytes = 82;
constexpr int signatureOffset = 16;
constexpr std::string_view signature = "TRUEVISION-XFILE";

constexpr int extensionBytes = 511;
constexpr int versionLetterOffset = 469;
constexpr int attributeTypeOffset = 510;
constexpr std::uint8_t alphaAttribute = 4;

}  // namespace

std::array<std::uint8_t, TargaHeader::bytes> TargaHeader::stored() const {
  std::array<std::uint8_t, bytes> header{};
  // A width of 300 is 0x012C, so byte 12 becomes 0x2C and byte 13 becomes 0x01. Bits beyond the
  // field's bytes are cut off.
  for (Field const& field : fields)
    for (int i = 0; i < field.bytes; ++i)
      header[field.offset + i] = static_cast<std::uint8_t>(this->*field.value >> 8 * i);
  return header;
}

std::optional<TargaHeader> readTargaHeader(Orvi::SeekableDataStreamInterface& stream) {
  std::array<std::uint8_t, TargaHeader::bytes> bytes;
  if (!readAt(stream, 0, bytes)) return std::nullopt;
  TargaHeader header;
  // The bytes are or-ed in, which needs fields that start at 0: 0x2C and 0x01 give 300 again.
  for (Field const& field : fields)
    for (int i = 0; i < field.bytes; ++i)
      header.*field.value |= bytes[field.offset + i] << 8 * i;
  return header;
}

// `position` is where these bytes will go in the file. With alpha the extension comes first, so
// this is also its offset; without it the offset stays 0, which the reader takes for no extension.
std::vector<std::uint8_t> TargaTrailer::stored(std::int64_t position) const {
  std::vector<std::uint8_t> bytes((saysAlpha ? extensionBytes : 0) + trailerBytes);
  std::uint8_t* const trailer = &bytes[bytes.size() - trailerBytes];
  if (saysAlpha) {
    storeLittle<std::uint16_t>(bytes.data(), extensionBytes);
    bytes[versionLetterOffset] = ' ';
    bytes[attributeTypeOffset] = alphaAttribute;
    storeLittle<std::int64_t>(trailer, position);
  }
  *std::ranges::copy(signature, trailer + signatureOffset).out = '.';
  return bytes;
}

std::optional<TargaTrailer> readTargaTrailer(Orvi::SeekableDataStreamInterface& stream) {
  std::int64_t const fileBytes = CodecSupport::streamSize(stream);
  std::array<std::uint8_t, trailerBytes> bytes;
  if (!readAt(stream, fileBytes - trailerBytes, bytes) ||
      !std::equal(signature.begin(), signature.end(), &bytes[signatureOffset]))
    return std::nullopt;
  auto const extension = loadLittle<std::int64_t>(bytes.data());
  // Stays 0, and so says no alpha, when there is no extension.
  std::uint8_t attribute = 0;
  // The extension has to fit whole into the file. Subtracting from the file's size, instead of
  // adding to an offset that could hold any number, can't overflow. With pixels up to 1000 and
  // alpha, the file has 1000 + 511 + 82 = 1593 bytes, and offset 1000 is within the limit of 1082.
  if (extension > 0 && extension <= fileBytes - extensionBytes)
    readAt(stream, extension + attributeTypeOffset, {&attribute, 1});
  return TargaTrailer{.saysAlpha = attribute == alphaAttribute};
}
