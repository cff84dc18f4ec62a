/*
 * Decodes the numbers and records of a picture from big-endian bytes. Each method takes its bytes
 * through read_n, which checks the bounds and moves the position, so the calls must follow the
 * order of the data and a short input ends in an exception.
 */
#include "formats/PICT/PictInput.h"

#include "core/image/ImageException.h"
#include "formats/common/io/ByteOrder.h"

namespace Pict {

void failCorrupted() {
  // Thrown as a pointer, so whoever catches it must also catch a pointer and delete it.
  throw new Orvi::ImageException(Orvi::AsciiStringBuffer("The data is corrupted."),
                                 Orvi::ImageException::CorruptData);
}

std::uint16_t Input::read_word() {
  return CodecSupport::loadBig<std::uint16_t>(read_n(2).data());
}

std::uint32_t Input::read_long() {
  return CodecSupport::loadBig<std::uint32_t>(read_n(4).data());
}

// Braces evaluate their reads from left to right, which the order of the fields in the file
// depends on. The same call in parentheses would have no fixed order.
Rect Input::read_rect() { return {read_word(), read_word(), read_word(), read_word()}; }

RGBColour Input::read_rgb() { return {read_word(), read_word(), read_word()}; }

// Takes 44 bytes in all, the skipped ones included; what follows is misread if that sum changes.
pixMap Input::read_pixmap() {
  pixMap map{.bounds = read_rect()};
  skip(2);  // version
  map.packType = read_word();
  skip(12);  // packed size and resolutions
  map.pixelType = read_word();
  map.pixelSize = read_word();
  map.componentCount = read_word();
  map.componentSize = read_word();
  skip(12);  // what had a meaning in memory
  return map;
}

std::vector<RGBColour> Input::read_colour_table() {
  constexpr int inOrderFlag = 0x8000;
  skip(4);  // seed
  bool const isInOrder = read_word() & inOrderFlag;
  // The file states the count less one, so 0 means one colour and 0xFFFF means 65536. Colours that
  // no entry sets stay black, and a repeated index keeps the last one.
  std::vector<RGBColour> colours(read_word() + 1);
  for (std::size_t position = 0; position < colours.size(); ++position) {
    // Read even when the entries are in order, because the word is present either way. Otherwise
    // it is the index: with four colours, a stated 4 is damage.
    std::size_t const stated = read_word();
    std::size_t const index = isInOrder ? position : stated;
    if (index >= colours.size()) failCorrupted();
    colours[index] = read_rgb();
  }
  return colours;
}

// Version 1 is the bytes 11 01 and version 2 is 00 11 02 FF, in hexadecimal. Skipping zeros lets
// one loop find both, and it ends with an exception if the data has nothing else. Both bytes of
// the version 2 word are consumed.
int Input::read_version() {
  constexpr std::uint8_t versionOpcode = 0x11;
  std::uint8_t opcode = 0;
  while (opcode == 0) opcode = read_byte();
  if (opcode != versionOpcode) return 0;
  int const version = read_byte();
  return version == 1 || (version == 2 && read_byte() == 0xFF) ? version : 0;
}

}  // namespace Pict
