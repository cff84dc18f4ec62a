#pragma once

#include <array>
#include <cstdint>

#include "formats/DDS/DDSFilter/DDSPixelFormat.h"

namespace DDS {

constexpr int blockEdge = 4;

/// Red, green, blue, alpha.
using Pixel = std::array<std::uint8_t, 4>;
/// Row by row.
using BlockPixels = std::array<Pixel, blockEdge * blockEdge>;

struct BlockDecoder {
  int blockBytes;
  void (*decode)(std::uint8_t const* block, BlockPixels& pixels);
};

/// For a block format.
BlockDecoder blockDecoderOf(ImgFormat format);

}  // namespace DDS
