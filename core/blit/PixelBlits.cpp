/*
 * Copies and fills runs of pixels of a fixed size for callers with C linkage. A run starts at the
 * given address, for single bits at the highest bit of its first byte. Copies of whole bytes share
 * `copyPixels`, and fills of 16 bits and more share `drawPixels`.
 */
#include "core/blit/PixelBlits.h"

#include <cstring>

#include "core/blit/OneBit.h"
#include "core/blit/PixelAccess.h"

namespace {

template <typename Pixel>
void copyPixels(void* dst, void const* src, int count) {
  // The test comes before the conversion: a negative count would become a huge `size_t`. `memmove`
  // lets the runs overlap.
  if (count > 0) std::memmove(dst, src, std::size_t(count) * sizeof(Pixel));
}

template <typename Pixel>
void drawPixels(void* dst, Pixel value, int count) {
  Orvi::fillPixels(static_cast<unsigned char*>(dst), 0, value, count);
}

}  // namespace

extern "C" {

int gMMXState = 2;
int gSSEState = 2;
int gSSE2State = 2;

void pixelBlitsInitialize() {
  // A state already set to 0 or 1 stays as it is, so repeated calls change nothing.
  for (int* state : {&gMMXState, &gSSEState, &gSSE2State})
    if (*state == 2) *state = 1;
}

void pixelCopy1(unsigned char* dst, unsigned char const* src, int count) {
  OneBit::copy(dst, 0, src, 0, count);
}
void pixelCopy8(void* dst, void const* src, int count) {
  copyPixels<std::uint8_t>(dst, src, count);
}
void pixelCopy16(void* dst, void const* src, int count) {
  copyPixels<std::uint16_t>(dst, src, count);
}
void pixelCopy32(void* dst, void const* src, int count) {
  copyPixels<std::uint32_t>(dst, src, count);
}
void pixelCopy64(void* dst, void const* src, int count) {
  copyPixels<std::uint64_t>(dst, src, count);
}
void pixelCopy128(void* dst, void const* src, int count) {
  copyPixels<Orvi::_ORVI_DATA128>(dst, src, count);
}

void pixelDraw1(void* dst, int value, int count) { OneBit::putRun(dst, value, 0, count); }
void pixelDraw8(void* dst, unsigned value, int count) {
  // `memset` takes an unsigned size, so negative counts are kept away here too.
  if (count > 0) std::memset(dst, value & 0xFF, count);
}
void pixelDraw16(void* dst, unsigned value, int count) {
  // Of `value`, the low 16 bits count.
  drawPixels(dst, static_cast<std::uint16_t>(value), count);
}
void pixelDraw32(void* dst, unsigned value, int count) {
  drawPixels<std::uint32_t>(dst, value, count);
}
void pixelDraw64(void* dst, unsigned long long value, int count) {
  drawPixels<std::uint64_t>(dst, value, count);
}
void pixelDraw128(void* dst, unsigned long long low, unsigned long long high, int count) {
  drawPixels(dst, Orvi::_ORVI_DATA128{low, high}, count);
}

void memoryCopy(void* dst, void const* src, int bytes) {
  copyPixels<std::uint8_t>(dst, src, bytes);
}
}
