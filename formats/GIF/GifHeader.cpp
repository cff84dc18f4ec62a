/*
 * Walks from the screen descriptor to the first image and collects what the decoder needs: size,
 * palette, transparency and the place where the codes start. Extensions on the way are skipped,
 * except that graphic controls may set the transparent index. An image without a usable size or
 * code size ends in the same exception as a file without an image.
 */
#include "formats/GIF/GifHeader.h"

#include <algorithm>
#include <array>

#include "core/file/FileDescriptorException.h"
#include "formats/common/CodecSupport.h"
#include "formats/common/io/ByteReader.h"

using CodecSupport::ByteReader;
using CodecSupport::loadLittle;

namespace {

constexpr std::uint8_t imageIntroducer = ',', extensionIntroducer = '!';
constexpr std::uint8_t graphicControlLabel = 0xF9;
constexpr std::uint8_t hasTableFlag = 0x80, interlacedFlag = 0x40, tableSizeBits = 7;
constexpr std::uint8_t transparentFlag = 1;

[[noreturn]] void failWithoutImage() {
  throw new Orvi::FileDescriptorException(
      Orvi::AsciiStringBuffer("FileReadDescriptor::FileReadDescriptor"),
      Orvi::FileDescriptorException::NoDataModel);
}

/// The table that `flags` announce; without one, as many greys as it would have entries.
std::vector<std::uint8_t> takeColorTable(ByteReader& bytes, std::uint8_t flags) {
  // The low three bits give the size: 7 means 2 << 7 = 256 entries. Without a table, 4 entries
  // become the greys 0, 85, 170 and 255.
  int const entries = 2 << (flags & tableSizeBits);
  std::vector<std::uint8_t> table(3 * entries);
  if (flags & hasTableFlag)
    bytes.take(table);
  else
    for (int i = 0; i < 3 * entries; ++i) table[i] = i / 3 * 255 / (entries - 1);
  return table;
}

void takeExtension(ByteReader& bytes, GifHeader& header) {
  std::uint8_t const label = bytes.take();
  std::size_t size = bytes.take();
  // The size is tested too, so a graphic control of another length is skipped like an unknown
  // extension.
  if (std::array<std::uint8_t, 4> control;
      label == graphicControlLabel && size == control.size()) {
    bytes.take(control);
    if (control[0] & transparentFlag) header.transparentIndex = control[3];
    // The loop below expects the size of a sub-block not yet read, here usually the closing 0.
    size = bytes.take();
  }
  for (; size != 0; size = bytes.take()) bytes.skip(size);
}

/// A code of a byte and a half can stand for thousands of pixels.
bool isPossibleSize(GifHeader const& header, std::int64_t fileBytes) {
  constexpr std::int64_t blankPixels = 64'000'000, pixelsPerByte = 4096;
  // Two 16-bit sides can multiply beyond an int. The fixed limit counts for files up to 15,625
  // bytes; beyond that, 4096 pixels per byte allow more.
  std::int64_t const pixels = std::int64_t{header.width} * header.height;
  return pixels > 0 && pixels <= std::max(blankPixels, pixelsPerByte * fileBytes);
}

}  // namespace

GifHeader readGifHeader(Orvi::SeekableDataStreamInterface& stream) {
  if (!stream.open(Orvi::DataStreamInterface::Read)) failWithoutImage();
  // Reading starts behind the signature, which `isDecodableFile` compares.
  ByteReader bytes(stream, GifHeader::signatureBytes);
  GifHeader header;
  std::array<std::uint8_t, 7> screen;
  bytes.take(screen);
  header.palette = takeColorTable(bytes, screen[4]);

  for (std::uint8_t introducer; (introducer = bytes.take()) != imageIntroducer;) {
    // Without this test the search would never end in a file that has no image. Other unknown
    // bytes are passed over one at a time.
    if (bytes.hasEnded()) failWithoutImage();
    if (introducer == extensionIntroducer) takeExtension(bytes, header);
  }

  std::array<std::uint8_t, 9> image;
  bytes.take(image);
  header.width = loadLittle<std::uint16_t>(&image[4]);
  header.height = loadLittle<std::uint16_t>(&image[6]);
  std::uint8_t const flags = image[8];
  header.isInterlaced = flags & interlacedFlag;
  // The image's own table replaces the screen's, which otherwise stays in use.
  if (flags & hasTableFlag) header.palette = takeColorTable(bytes, flags);
  header.minimumCodeSize = bytes.take();
  header.dataStart = bytes.position();
  // Codes start one bit wider than the minimum size and have at most 12 bits, so 11 is the largest
  // minimum.
  if (!bytes.ahead(0) || header.minimumCodeSize >= GifHeader::largestCodeSize ||
      !isPossibleSize(header, CodecSupport::streamSize(stream)))
    failWithoutImage();
  return header;
}
