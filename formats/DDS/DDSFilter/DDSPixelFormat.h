#pragma once

#include <array>
#include <cstdint>

#include "formats/DDS/DDSFilter/DDSHeader.h"

namespace DDS {

/// Channels are named from the highest bits down. 70 to 99 are DXGI's numbers.
enum ImgFormat : std::int32_t {
  A1R5G5B5 = 0,
  A4L4 = 1,
  A4R4G4B4 = 2,
  A8L8 = 3,
  A8R3G3B2 = 5,
  A8R8G8B8 = 6,
  R3G3B2 = 7,
  R5G6B5 = 8,
  X4R4G4B4 = 9,
  R8G8B8 = 10,
  X8B8G8R8 = 11,
  X8R8G8B8 = 12,
  L8 = 13,
  L16 = 14,
  A8B8G8R8 = 15,
  A2R10G10B10 = 16,
  A2B10G10R10 = 17,
  R16F = 18,
  A16B16G16R16 = 20,
  A16B16G16R16F = 21,
  A32B32G32R32F = 22,
  G32R32F = 23,
  R32F = 24,
  BC1Typeless = 70,
  BC1 = 71,
  BC1Srgb = 72,
  BC2Typeless = 73,
  BC2 = 74,
  BC2Srgb = 75,
  BC3Typeless = 76,
  BC3 = 77,
  BC3Srgb = 78,
  BC4Typeless = 79,
  BC4 = 80,
  BC4Signed = 81,
  BC5Typeless = 82,
  BC5 = 83,
  BC5Signed = 84,
  BC6HTypeless = 94,
  BC6H = 95,
  BC6HSigned = 96,
  BC7Typeless = 97,
  BC7 = 98,
  BC7Srgb = 99,
  DXT3 = 100,
  DXT5 = 101,
  G16R16F = 105,
  UnknownFormat = 117,
};

constexpr bool isBlockFormat(ImgFormat format) {
  return (format >= BC1Typeless && format <= BC5Signed) ||
         (format >= BC6HTypeless && format <= DXT5);
}

struct DDSPixelFormat {
  std::uint32_t bitCount = 0;
  /// Red or luminance, green, blue, alpha. Widths in bits where a number names the
  /// format.
  std::array<std::uint32_t, 4> masks{};
  ImgFormat format = UnknownFormat;
};

/// What the header says about its pixels; UnknownFormat for all that isn't in the tables.
DDSPixelFormat pixelFormatOf(DDSHeader const& header);

/// Makes the header say so: by masks, else by a code, else by a DX10 header, which block
/// formats also get when they ask for it. False for a format that none of them tells.
bool setPixelFormat(DDSHeader& header, ImgFormat format, bool wantsDX10);

}  // namespace DDS
