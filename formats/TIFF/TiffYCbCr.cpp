/*
 * Turns stored strips or tiles of light and colour differences into three bytes of red, green and
 * blue per pixel. The constructor reads the weights and reference levels of the current directory
 * and has libtiff build its lookup tables from them once. After that `convert` walks the stored
 * samples, either in separate planes or in blocks that share a colour, and looks up each pixel
 * through `put`.
 */
#include "formats/TIFF/TiffYCbCr.h"

#include <tiffio.h>

#include <algorithm>
#include <cmath>

namespace {

/// What libtiff's conversion keeps behind its own fields.
constexpr std::size_t tableBytes = sizeof(TIFFYCbCrToRGB) + sizeof(long) +
                                   4 * 256 * sizeof(TIFFRGBValue) +
                                   2 * 256 * sizeof(int) + 3 * 256 * sizeof(std::int32_t);

constexpr float usualWeights[] = {0.299F, 0.587F, 0.114F};
constexpr float usualReferences[] = {0, 255, 128, 255, 128, 255};

/// The numbers of a tag; the usual ones when it has others than can be reckoned with.
template <std::size_t count>
std::vector<float> numbersOf(tiff* handle, std::uint32_t tag,
                             float const (&usual)[count]) {
  // The array belongs to libtiff, so its numbers are copied out. A NaN or an infinity fails the
  // comparison with 65536 as well. Among the weights numbers[1] is that of green, by which libtiff
  // divides.
  float const* numbers = nullptr;
  auto const isUsable = [](float number) { return std::abs(number) < 65536; };
  if (TIFFGetFieldDefaulted(handle, tag, &numbers) && numbers &&
      std::all_of(numbers, numbers + count, isUsable) && numbers[1] != 0)
    return {numbers, numbers + count};
  return {usual, usual + count};
}

}  // namespace

// libtiff puts its tables right behind the struct in the same block. Elements of max_align_t keep
// that block aligned, and the added one makes up for the division rounding down.
TiffYCbCr::TiffYCbCr(tiff* handle, TiffLayout const& layout)
    : isSeparate_(layout.isSeparate),
      across_(layout.columnsPerColor),
      down_(layout.rowsPerColor),
      tables_(tableBytes / sizeof(std::max_align_t) + 1) {
  auto weights = numbersOf(handle, TIFFTAG_YCBCRCOEFFICIENTS, usualWeights);
  auto references = numbersOf(handle, TIFFTAG_REFERENCEBLACKWHITE, usualReferences);
  TIFFYCbCrToRGBInit(reinterpret_cast<TIFFYCbCrToRGB*>(tables_.data()), weights.data(),
                     references.data());
}

// Blocks at the edges are stored whole. With 2 by 2 pixels to a colour, 5 by 3 pixels take 3 * 2
// blocks of 4 + 2 bytes, 36 in all.
std::int64_t TiffYCbCr::storedBytes(std::int64_t width, std::int64_t length) const {
  return (width + across_ - 1) / across_ * ((length + down_ - 1) / down_) *
         (across_ * down_ + 2);
}

void TiffYCbCr::put(int light, int blue, int red, std::uint8_t* pixel) const {
  std::uint32_t color[3];
  auto const* const tables = reinterpret_cast<TIFFYCbCrToRGB const*>(tables_.data());
  TIFFYCbCrtoRGB(const_cast<TIFFYCbCrToRGB*>(tables), static_cast<std::uint32_t>(light),
                 blue, red, &color[0], &color[1], &color[2]);
  // libtiff keeps the three values within 0 to 255, so nothing is lost in a byte.
  std::copy(color, color + 3, pixel);
}

void TiffYCbCr::convert(std::uint8_t const* stored, std::int64_t width,
                        std::int64_t length, std::uint8_t* pixels) const {
  if (isSeparate_) {
    std::int64_t const count = width * length;
    for (std::int64_t i = 0; i < count; ++i)
      put(stored[i], stored[count + i], stored[2 * count + i], pixels + 3 * i);
    return;
  }
  // The lights of neighbouring pixels come before the colour that they share.
  for (std::int64_t top = 0; top < length; top += down_)
    for (std::int64_t left = 0; left < width; left += across_) {
      // Found before `stored` moves on over the lights: in a block of 2 by 2 the colour is in
      // bytes 4 and 5.
      std::uint8_t const* const color = stored + across_ * down_;
      // Lights beyond the right or bottom edge are passed over but still counted, or the next
      // block would begin too early.
      for (std::int64_t y = top; y < top + down_; ++y)
        for (std::int64_t x = left; x < left + across_; ++x, ++stored)
          if (y < length && x < width)
            put(*stored, color[0], color[1], pixels + 3 * (y * width + x));
      stored += 2;
    }
}
