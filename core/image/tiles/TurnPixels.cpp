/*
 * Turns a block of pixels so that its rows become columns: the pixel at row r and column c goes to
 * row c and column r of the target. The entry point picks a way by pixel size. Single bits are
 * turned as 8 x 8 in one word, bytes as 8 x 8 in eight words, and larger pixels one by one within
 * small blocks. The row lengths in bytes are separate from the pixel counts, so either side can be
 * part of something larger, but the two must not overlap.
 */
#include "core/image/tiles/TurnPixels.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "core/base/ImagePixel.h"

namespace Orvi {

namespace {

// Copying bytes works at any address and for any type of data behind it, which a cast pointer
// would not.
template <typename Word>
Word load(std::uint8_t const* from) {
  Word word;
  std::memcpy(&word, from, sizeof word);
  return word;
}

template <typename Word>
void store(std::uint8_t* to, Word word) {
  std::memcpy(to, &word, sizeof word);
}

/// Exchanges the bits of `mask` with those `shift` higher.
std::uint64_t exchange(std::uint64_t word, int shift, std::uint64_t mask) {
  // A bit is set where the two differ, and flipping both then exchanges them: with shift 1 and
  // mask 1, binary 10 gives 11 and 1, and becomes 01.
  std::uint64_t const moved = (word ^ (word >> shift)) & mask;
  return word ^ moved ^ (moved << shift);
}

/// The same between two words: the high half of each pair in `a` with the low one in `b`.
void exchange(std::uint64_t& a, std::uint64_t& b, int shift, std::uint64_t mask) {
  std::uint64_t const moved = ((a >> shift) ^ b) & mask;
  b ^= moved;
  a ^= moved << shift;
}

/// A block of 8 x 8 bytes; `rows[i]` holds row i, its first byte lowest.
void turnBytes(std::uint64_t (&rows)[8]) {
  // Exchanges quarters of 4 x 4 bytes, then 2 x 2, then single ones. Byte 5 of row 0 goes to byte
  // 1 of row 4, stays there in the second step, and ends as byte 0 of row 5.
  for (int i = 0; i < 4; ++i) exchange(rows[i], rows[i + 4], 32, 0x00000000FFFFFFFFu);
  for (int i : {0, 1, 4, 5}) exchange(rows[i], rows[i + 2], 16, 0x0000FFFF0000FFFFu);
  for (int i : {0, 2, 4, 6}) exchange(rows[i], rows[i + 1], 8, 0x00FF00FF00FF00FFu);
}

// Its own inverse, so it serves after loading and again before storing. The shifts above count on
// the first byte being the lowest.
std::uint64_t littleEndian(std::uint64_t word) {
  if constexpr (std::endian::native == std::endian::little) return word;
  return __builtin_bswap64(word);
}

/// 8 x 8 bits, a row a byte, the first pixel in its highest bit.
std::uint64_t turnBits(std::uint64_t block) {
  // Row 0 is the highest byte, so its second pixel is bit 62 and changes places with the first of
  // row 1, bit 55: 7 apart. Pairs are 14 apart and groups of four 28.
  block = exchange(block, 7, 0x00AA00AA00AA00AAu);
  block = exchange(block, 14, 0x0000CCCC0000CCCCu);
  return exchange(block, 28, 0x00000000F0F0F0F0u);
}

// Does nothing for zero rows or columns, which the callers with leftovers rely on.
template <typename Pixel>
void turnPlain(std::uint8_t const* source, std::int64_t sourceRowBytes, int rows,
               int columns, std::uint8_t* target, std::int64_t targetRowBytes) {
  for (int column = 0; column < columns; ++column)
    for (int row = 0; row < rows; ++row)
      store(target + column * targetRowBytes + row * sizeof(Pixel),
            load<Pixel>(source + row * sourceRowBytes + column * sizeof(Pixel)));
}

/// Blocks of this many pixels each way lie in the nearest cache, source and target.
template <typename Pixel>
constexpr int blockEdge = 64 / sizeof(Pixel);

// The arguments of one call, shared by the ways to turn. Rows and columns are those of the source,
// so the target has as many rows as there are columns here.
struct Turn {
  std::uint8_t const* source;
  std::int64_t sourceRowBytes;
  int rows, columns;
  std::uint8_t* target;
  std::int64_t targetRowBytes;

  template <typename Pixel>
  void pixels() const {
    // 16 x 16 pixels of 32 bits, or 4 x 4 of 128.
    constexpr int edge = blockEdge<Pixel>;
    for (int row = 0; row < rows; row += edge) {
      int const height = std::min(edge, rows - row);
      for (int column = 0; column < columns; column += edge) {
        int const width = std::min(edge, columns - column);
        std::uint8_t const* const from =
            source + row * sourceRowBytes + column * sizeof(Pixel);
        std::uint8_t* const to = target + column * targetRowBytes + row * sizeof(Pixel);
        // Known counts let the compiler unroll the inner loops.
        if (height == edge && width == edge)
          turnPlain<Pixel>(from, sourceRowBytes, edge, edge, to, targetRowBytes);
        else
          turnPlain<Pixel>(from, sourceRowBytes, height, width, to, targetRowBytes);
      }
    }
  }

  void bytes() const {
    // 21 rows and 13 columns give 16 x 8 bytes in blocks; the two calls at the end do the rest.
    int const wholeRows = rows & ~7;
    int const wholeColumns = columns & ~7;
    // Bands of 64 rows, so that the lines of the cache that are written get full.
    for (int band = 0; band < wholeRows; band += 64)
      for (int column = 0; column < wholeColumns; column += 8)
        for (int row = band; row < std::min(band + 64, wholeRows); row += 8) {
          std::uint64_t block[8];
          for (int i = 0; i < 8; ++i)
            block[i] = littleEndian(
                load<std::uint64_t>(source + (row + i) * sourceRowBytes + column));
          turnBytes(block);
          for (int i = 0; i < 8; ++i)
            store(target + (column + i) * targetRowBytes + row, littleEndian(block[i]));
        }
    // First the columns on the right over all rows, then the rows below for the whole columns
    // only, so that the corner is turned once: 21 x 5 and 5 x 8 in the example.
    turnPlain<std::uint8_t>(source + wholeColumns, sourceRowBytes, rows,
                            columns - wholeColumns,
                            target + wholeColumns * targetRowBytes, targetRowBytes);
    turnPlain<std::uint8_t>(source + wholeRows * sourceRowBytes, sourceRowBytes,
                            rows - wholeRows, wholeColumns, target + wholeRows,
                            targetRowBytes);
  }

  // Works in whole bytes both ways. With 13 columns it writes 16 target rows, so the target needs
  // room for the count rounded up to 8.
  void bits() const {
    for (int row = 0; row < rows; row += 8)
      for (int column = 0; column < columns; column += 8) {
        std::uint64_t block = 0;
        for (int i = 0; i < 8; ++i) {
          // Shifts for missing rows too: with three rows left they still end up in the three
          // highest bytes, and the others are 0.
          block <<= 8;
          if (row + i < rows) block |= source[(row + i) * sourceRowBytes + column / 8];
        }
        block = turnBits(block);
        // The highest byte is the first target row, just as it was the first source row.
        for (int i = 0; i < 8; ++i)
          target[(column + i) * targetRowBytes + row / 8] =
              static_cast<std::uint8_t>(block >> (56 - 8 * i));
      }
  }
};

}  // namespace

// Row lengths are in bytes, rows and columns in pixels. For one-bit pixels source and target both
// have to start at a whole byte.
void turnPixels(DataModelAttributes::BitsPerPixel bitsPerPixel,
                std::uint8_t const* source, std::int64_t sourceRowBytes, int rows,
                int columns, std::uint8_t* target, std::int64_t targetRowBytes) {
  Turn const turn{source, sourceRowBytes, rows, columns, target, targetRowBytes};
  switch (bitsPerPixel) {
    case DataModelAttributes::Bits1:
      return turn.bits();
    case DataModelAttributes::Bits8:
      return turn.bytes();
    case DataModelAttributes::Bits16:
      return turn.pixels<std::uint16_t>();
    case DataModelAttributes::Bits32:
      return turn.pixels<std::uint32_t>();
    case DataModelAttributes::Bits64:
      return turn.pixels<std::uint64_t>();
    case DataModelAttributes::Bits128:
      return turn.pixels<_ORVI_DATA128>();
  }
}

}  // namespace Orvi
