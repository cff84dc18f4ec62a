/*
 * Repacks or inverts one row of pixels in the caller's own buffer. The packing loops run from left
 * to right and write no byte that they have yet to read, so the row needs no second buffer. Widths
 * count pixels, not bytes.
 */
#include "formats/TIFF/TiffPrepareRow.h"

#include <cstdint>
#include <cstring>

void TiffCompress32to24::prepareRow(unsigned char* row) {
  // Each pixel's fourth byte is written over by the next one.
  unsigned char* to = row;
  for (int i = 0; i + 1 < width_; ++i, row += 4, to += 3) {
    // The local is needed because source and target overlap: the second pixel goes from bytes 4 to
    // 7 into bytes 3 to 6.
    std::uint32_t pixel;
    std::memcpy(&pixel, row, 4);
    std::memcpy(to, &pixel, 4);
  }
  std::memmove(to, row, 3);
}

void TiffCompress8to4::prepareRow(unsigned char* row) {
  for (int i = 0; i + 1 < width_; i += 2)
    row[i / 2] = static_cast<unsigned char>(row[i] << 4 | (row[i + 1] & 15));
  if (width_ % 2 != 0) row[width_ / 2] = static_cast<unsigned char>(row[width_ - 1] << 4);
}

void TiffCompress8to2::prepareRow(unsigned char* row) {
  for (int i = 0; i < width_; i += 4) {
    unsigned int packed = 0;
    // With a width of 5 the second byte holds the last pixel in its top two bits and zeros below.
    for (int j = 0; j < 4; ++j)
      packed = packed << 2 | (i + j < width_ ? row[i + j] & 3u : 0u);
    row[i / 4] = static_cast<unsigned char>(packed);
  }
}

TiffInvertRow::TiffInvertRow(int width, int bitsPerPixel, int bitsUsed)
    : width_(width), bitsPerPixel_(bitsPerPixel), greatest_((1u << bitsUsed) - 1) {}

void TiffInvertRow::prepareRow(unsigned char* row) {
  if (bitsPerPixel_ == 16) {
    auto* const pixels = reinterpret_cast<std::uint16_t*>(row);
    for (int i = 0; i < width_; ++i)
      pixels[i] = static_cast<std::uint16_t>(greatest_ - pixels[i]);
  } else if (bitsPerPixel_ == 8) {
    for (int i = 0; i < width_; ++i)
      row[i] = static_cast<unsigned char>(greatest_ - row[i]);
  } else {
    // Ten pixels take 2 bytes, and the mask 0xC0 keeps two bits of the second.
    int const bytes = (width_ + 7) / 8;
    for (int i = 0; i < bytes; ++i) row[i] = static_cast<unsigned char>(~row[i]);
    // Whatever follows the last pixel stays 0.
    if (width_ % 8 != 0)
      row[bytes - 1] &= static_cast<unsigned char>(0xFF00 >> width_ % 8);
  }
}
