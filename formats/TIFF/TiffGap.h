#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "formats/TIFF/TiffLayout.h"

/// Some files leave out strips and tiles that have nothing in them. Their samples have
/// the value that means "no data", or are 0.
class TiffGap {
 public:
  explicit TiffGap(TiffLayout const& layout) : layout_(layout) {}

  /// Fills a strip, a tile or rows of them. `handle` stands on the directory.
  void fill(tiff* handle, std::span<std::uint8_t> samples);
  /// The same for memory that is all zeros. Where these say it, it isn't touched.
  void fillZeros(tiff* handle, std::span<std::uint8_t> zeros);

 private:
  TiffLayout const& layout_;
  std::vector<std::uint8_t> sample_;  // empty before the file was asked
};
