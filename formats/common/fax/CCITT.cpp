/*
 * Puts the bits of bytes in opposite order, by a table built at compile time for single bytes and
 * by word arithmetic for longer stretches.
 */
#include "formats/common/fax/CCITT.h"

#include <array>
#include <cstdint>
#include <cstring>

namespace {

template <bool reversed>
constexpr auto bitTable = [] {
  std::array<unsigned char, 256> table{};
  for (unsigned int i = 0; i < 256; ++i) {
    unsigned int value = reversed ? 0 : i;
    for (unsigned int bit = 0; reversed && bit < 8; ++bit)
      value |= (i >> bit & 1) << (7 - bit);
    table[i] = static_cast<unsigned char>(value);
  }
  return table;
}();

}  // namespace

unsigned char const* GetBitRevTable(int reversed) {
  return reversed ? bitTable<true>.data() : bitTable<false>.data();
}

void ReverseBits(unsigned char* bytes, unsigned long count) {
  for (; count >= 8; bytes += 8, count -= 8) {
    std::uint64_t word;
    std::memcpy(&word, bytes, 8);
    // Swaps neighbouring bits, then pairs, then halves of each byte: 0x01 becomes 0x02, 0x08,
    // 0x80. No bit leaves its byte, so the machine's byte order doesn't matter.
    word = (word >> 1 & 0x5555555555555555) | (word & 0x5555555555555555) << 1;
    word = (word >> 2 & 0x3333333333333333) | (word & 0x3333333333333333) << 2;
    word = (word >> 4 & 0x0F0F0F0F0F0F0F0F) | (word & 0x0F0F0F0F0F0F0F0F) << 4;
    std::memcpy(bytes, &word, 8);
  }
  for (; count > 0; ++bytes, --count) *bytes = bitTable<true>[*bytes];
}
