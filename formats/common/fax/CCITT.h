#pragma once

#include <cstdint>

/// What the facsimile decoder and encoder share (ITU-T T.4 and T.6).
namespace CCITT {

enum EncodeMethod : std::int32_t {
  ModifiedHuffman = 0,  ///< run lengths, rows without end-of-line codes
  Group3OneDimensional = 1,
  Group3TwoDimensional = 2,
  Group4 = 3,
};

enum FillOrder : std::int32_t {
  LeastSignificantFirst = 0,
  MostSignificantFirst = 1,
};

/// A mask.
enum EncodeFlags : std::uint32_t {
  NoFlags = 0,
  /// Encoder: end-of-line codes end on a byte boundary.
  FillBeforeEol = 0x1,
  /// Rows of ModifiedHuffman start on a byte boundary; an encoder's after each row coded
  /// in one dimension.
  ByteAlignedRows = 0x10,
  /// The same on a boundary of 16 bits, unless ByteAlignedRows is set too.
  WordAlignedRows = 0x100,
  /// Encoder: no end-of-line codes.
  WithoutEol = 0x1000,
};

}  // namespace CCITT

/// 256 bytes: each byte reversed, or as it is when `reversed` is 0.
unsigned char const* GetBitRevTable(int reversed);
/// Reverses the bits of every byte.
void ReverseBits(unsigned char* bytes, unsigned long count);
