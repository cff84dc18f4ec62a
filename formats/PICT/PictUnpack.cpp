/*
 * Unpacks the rows of a pixel map, one after the other, into a single buffer of bytes. A row is
 * read as it is or decoded from its packed form into a scratch buffer, then pixels smaller than a
 * byte are spread to one byte each. The scratch buffer is shared by the rows, so a row must be
 * spread before the next is unpacked.
 */
#include "formats/PICT/PictUnpack.h"

#include <algorithm>
#include <bit>

namespace Pict {

namespace {

using Bytes = std::span<std::uint8_t const>;

/// Spreads stored bytes to one value a pixel, as far as both reach.
void expand_buf(Bytes stored, int pixelSize, std::span<std::uint8_t> row) {
  if (pixelSize >= 8) {
    std::copy_n(stored.begin(), std::min(stored.size(), row.size()), row.begin());
    return;
  }
  std::size_t const count = std::min(stored.size() * 8 / pixelSize, row.size());
  // The leftmost pixel is in the highest bits: at 2 bits, pixel 1 starts at bit 2 and is shifted
  // down by 8 - 2 - 2 = 4.
  for (std::size_t x = 0, bit = 0; x < count; ++x, bit += pixelSize)
    row[x] = stored[bit / 8] >> (8 - pixelSize - bit % 8) & ((1 << pixelSize) - 1);
}

int readPackedLength(Input& input, int rowBytes, int pixelSize) {
  constexpr int longestShortRow = 250;
  if (rowBytes > longestShortRow) return input.read_word();
  // For direct colours a first byte of 0 is taken as the high half of a word, so 00 2C gives 44.
  int const length = input.read_byte();
  // Some programs give all rows of direct colours a word.
  return length == 0 && pixelSize > 8 ? input.read_byte() : length;
}

/// Answers the part of `room` that it filled; more than that is damage.
Bytes unpackRow(Input packed, std::size_t unitBytes, std::span<std::uint8_t> room) {
  std::size_t filled = 0;
  while (!packed.hasEnded()) {
    int const flag = packed.read_byte();
    bool const isRun = flag >= 0x80;
    // Flag 2 copies the next 3 units, and flag 0xFE repeats the next unit 257 - 254 = 3 times.
    std::size_t const bytes = (isRun ? 257 - flag : flag + 1) * unitBytes;
    if (bytes > room.size() - filled) failCorrupted();
    Bytes const given = packed.read_n(isRun ? unitBytes : bytes);
    std::uint8_t* const to = &room[filled];
    if (!isRun)
      std::ranges::copy(given, to);
    else if (unitBytes == 1)
      std::fill_n(to, bytes, given[0]);
    else
      for (std::size_t i = 0; i < bytes; ++i) to[i] = given[i % 2];
    filled += bytes;
  }
  return room.first(filled);
}

}  // namespace

std::vector<std::uint8_t> unpackbits(Input& input, pixMap const& map, int rowBytes) {
  int const pixelSize = map.pixelSize;
  if (!std::has_single_bit(static_cast<unsigned>(pixelSize)) || pixelSize > 32)
    failCorrupted();
  int const length = map.rowLength();
  if (rowBytes == 0) rowBytes = length;
  if (rowBytes == 0) return {};

  std::size_t const height = map.bounds.height();
  std::vector<std::uint8_t> rows(height * length);
  std::size_t const unitBytes = pixelSize == 16 ? 2 : 1;
  std::vector<std::uint8_t> room(height > 0 ? std::max(length, rowBytes) * unitBytes : 0);
  for (std::size_t y = 0; y < height; ++y) {
    // The packed bytes are taken off the input as a whole, so the next row starts in the right
    // place however this one decodes.
    Bytes const stored =
        rowBytes < shortestPackedRow
            ? input.read_n(rowBytes)
            : unpackRow(Input(input.read_n(readPackedLength(input, rowBytes, pixelSize))),
                        unitBytes, room);
    expand_buf(stored, pixelSize, std::span(rows).subspan(y * length, length));
  }
  return rows;
}

}  // namespace Pict
