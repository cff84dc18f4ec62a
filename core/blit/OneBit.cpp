/*
 * Finds, fills, copies and mirrors runs of bits that need not begin at a byte. The copying
 * functions give `writeBits` a callback that delivers up to 64 source bits, the first in the
 * highest place, while `getRun` and `putRun` mask the partly covered bytes themselves. No state is
 * kept between calls.
 */
#include "core/blit/OneBit.h"

#include "core/blit/BitWords.h"

namespace OneBit {

namespace {

template <bool SetOnly>
void copyBits(void const* src, int srcBit, void* dst, int dstBit, int count) {
  auto* const from = static_cast<unsigned char const*>(src);
  writeBits<SetOnly>(static_cast<unsigned char*>(dst), dstBit, count,
                     [=](int first, int n) {
                       return readBits(from, std::ptrdiff_t(srcBit) + first, n);
                     });
}

template <bool SetOnly>
void mirrorBits(void const* src, int srcBit, void* dst, int dstBit, int count) {
  auto* const from = static_cast<unsigned char const*>(src);
  // Bits are taken from the end of the run: with `srcBit` 0 and `count` 20, a request for the
  // first 8 reads bits 12 to 19. `reversed` leaves them in the low places, hence the shift.
  std::ptrdiff_t const end = std::ptrdiff_t(srcBit) + count;
  writeBits<SetOnly>(static_cast<unsigned char*>(dst), dstBit, count,
                     [=](int first, int n) {
                       return reversed(readBits(from, end - first - n, n)) << (64 - n);
                     });
}

}  // namespace

int getRun(unsigned char const*& p, int& bit, int& value, int limit) {
  // Returns before `*p` is read, as `p` may stand behind the last byte of a finished row.
  if (limit < 1) return 0;
  value = *p >> (7 - bit) & 1;
  std::uint64_t const flip = value ? ~std::uint64_t(0) : 0;

  // Bits and bytes from the first byte on; a set bit in `p ^ flip` ends the run.
  std::ptrdiff_t const endBit = std::ptrdiff_t(bit) + limit;
  std::ptrdiff_t const endByte = (endBit + 7) / 8;
  std::ptrdiff_t end = endBit;
  // Bits before `bit` are masked out. In 0x18 from bit 3 on, 0xE7 & 0x1F leaves 0x07, whose 5
  // leading zeros end the run at bit 5, with length 2.
  unsigned different = (*p ^ flip) & (0xFFu >> bit);
  std::ptrdiff_t at = 0;
  while (different == 0 && ++at < endByte) {
    while (endByte - at >= 8 && (loadWord(p + at) ^ flip) == 0) at += 8;
    if (at < endByte) different = (p[at] ^ flip) & 0xFFu;
  }
  // The differing bit may lie behind `limit`, hence the minimum.
  if (different != 0)
    end =
        std::min(endBit, at * 8 + std::countl_zero(static_cast<std::uint8_t>(different)));

  int const length = static_cast<int>(end - bit);
  p += end / 8;
  bit = static_cast<int>(end % 8);
  return length;
}

void putRun(void* dst, int value, int bit, int count) {
  if (count < 1) return;
  unsigned char* byte = static_cast<unsigned char*>(dst) + bit / 8;
  int const shift = bit % 8;
  auto const put = [value](unsigned char& target, unsigned mask) {
    target = value ? target | mask : target & ~mask;
  };
  if (count <= 8 - shift) {
    // For `shift` 2 and `count` 3 the mask is 7 << 3, or 0x38.
    put(*byte, 0xFFu >> (8 - count) << (8 - count - shift));
    return;
  }
  if (shift != 0) {
    put(*byte++, 0xFFu >> shift);
    count -= 8 - shift;
  }
  std::memset(byte, value ? 0xFF : 0, count / 8);
  // Without a remainder the byte behind the run isn't touched; it may lie outside the buffer.
  if (count % 8 != 0) put(byte[count / 8], 0xFFu << (8 - count % 8));
}

void copyRun(void const* src, int srcBit, void* dst, int dstBit, int count) {
  copyBits<false>(src, srcBit, dst, dstBit, count);
}

void transparentCopyRun(void const* src, int srcBit, void* dst, int dstBit, int count) {
  copyBits<true>(src, srcBit, dst, dstBit, count);
}

void copy(unsigned char* dst, int dstBit, unsigned char const* src, int srcBit,
          int count) {
  if (count < 1) return;
  int whole = 0;
  if (dstBit % 8 == 0 && srcBit % 8 == 0) {
    // Of 19 aligned bits, two bytes are moved and 3 bits are left to `copyRun`; unaligned runs go
    // there in full.
    whole = count / 8 * 8;
    std::memmove(dst + dstBit / 8, src + srcBit / 8, count / 8);
  }
  copyRun(src + whole / 8, srcBit, dst + whole / 8, dstBit, count - whole);
}

void mirror(void const* src, int srcBit, void* dst, int dstBit, int count) {
  mirrorBits<false>(src, srcBit, dst, dstBit, count);
}

void transparentMirror(void const* src, int srcBit, void* dst, int dstBit, int count) {
  mirrorBits<true>(src, srcBit, dst, dstBit, count);
}

}  // namespace OneBit
