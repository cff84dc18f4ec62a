#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "formats/TIFF/TiffLayout.h"

/// Turns light and colour differences into red, green and blue, with the numbers of
/// libtiff.
class TiffYCbCr {
 public:
  /// Of the current directory.
  TiffYCbCr(tiff* handle, TiffLayout const& layout);

  /// Of a stored strip or tile.
  std::int64_t storedBytes(std::int64_t width, std::int64_t length) const;
  void convert(std::uint8_t const* stored, std::int64_t width, std::int64_t length,
               std::uint8_t* pixels) const;

 private:
  void put(int light, int blue, int red, std::uint8_t* pixel) const;

  bool isSeparate_;
  std::int64_t across_;  // pixels that share a colour
  std::int64_t down_;
  std::vector<std::max_align_t> tables_;  // a TIFFYCbCrToRGB
};
