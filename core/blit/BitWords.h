#pragma once

#include <algorithm>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>

// Rows of single bits in words of 64. The first pixel is the highest bit of a word.

namespace OneBit {

inline std::uint64_t loadWord(unsigned char const* bytes) {
  std::uint64_t word;
  std::memcpy(&word, bytes, sizeof word);
  return std::endian::native == std::endian::little ? __builtin_bswap64(word) : word;
}

inline void storeWord(unsigned char* bytes, std::uint64_t word) {
  if (std::endian::native == std::endian::little) word = __builtin_bswap64(word);
  std::memcpy(bytes, &word, sizeof word);
}

inline std::uint64_t reversed(std::uint64_t word) {
  word = (word >> 1 & 0x5555555555555555) | (word & 0x5555555555555555) << 1;
  word = (word >> 2 & 0x3333333333333333) | (word & 0x3333333333333333) << 2;
  word = (word >> 4 & 0x0F0F0F0F0F0F0F0F) | (word & 0x0F0F0F0F0F0F0F0F) << 4;
  return __builtin_bswap64(word);
}

/// 1 to 64 bits; what follows them in the word means nothing.
/// Touches only the bytes that hold them: the row can end there.
inline std::uint64_t readBits(unsigned char const* src, std::ptrdiff_t bit, int count) {
  src += bit >> 3;
  int const shift = bit & 7;
  int const bytes = (shift + count + 7) >> 3;
  if (bytes >= 8) {
    std::uint64_t const word = loadWord(src) << shift;
    return bytes == 8 ? word : word | src[8] >> (8 - shift);
  }
  std::uint64_t word = 0;
  for (int i = 0; i < bytes; ++i) word |= std::uint64_t(src[i]) << (56 - 8 * i);
  return word << shift;
}

/// Writes `count` bits. `source(first, n)` answers n of them, from number `first` on, 64
/// at most. With `SetOnly` the zeros among them change nothing.
template <bool SetOnly, typename Source>
void writeBits(unsigned char* dst, std::ptrdiff_t bit, int count, Source source) {
  if (count < 1) return;
  auto const put = [](unsigned char& byte, unsigned mask, unsigned bits) {
    byte = (SetOnly ? byte : byte & ~mask) | (bits & mask);
  };
  dst += bit >> 3;
  int const shift = bit & 7;
  int done = 0;
  if (shift != 0) {
    done = std::min(8 - shift, count);
    put(*dst++, (0xFFu >> shift) & (0xFFu << (8 - shift - done)),
        source(0, done) >> 56 >> shift);
  }
  for (; count - done >= 64; done += 64, dst += 8) {
    std::uint64_t const word = source(done, 64);
    storeWord(dst, SetOnly ? word | loadWord(dst) : word);
  }
  int left = count - done;
  if (left == 0) return;
  for (std::uint64_t word = source(done, left); left > 0; left -= 8, word <<= 8)
    put(*dst++, left >= 8 ? 0xFFu : 0xFFu << (8 - left), word >> 56);
}

}  // namespace OneBit
