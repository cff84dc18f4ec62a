/*
 * Builds DDS files in memory from a short description, for comparison or as input. coded(), dxgi()
 * and grey describe pixels, Texture adds the size and optional fields, and fileOf() lays out
 * header and data.
 */
#pragma once

#include <array>
#include <cstdint>
#include <string_view>
#include <vector>

#include "formats/common/io/ByteOrder.h"

namespace textures {

using Bytes = std::vector<std::uint8_t>;

constexpr std::uint32_t rgb = 0x40, luminance = 0x20000;
constexpr std::uint32_t wholeCube = 0xFE00, volume = 0x200000;

// Reads four bytes, so `letters` must have at least four.
inline std::uint32_t code(std::string_view letters) {
  return CodecSupport::loadLittle<std::uint32_t>(letters.data());
}

struct Pixels {
  std::uint32_t flags = 4, code = 0, bits = 0;
  std::array<std::uint32_t, 4> masks{};
  std::uint32_t dxgi = 0;
};

inline Pixels coded(std::string_view letters) { return {.code = code(letters)}; }
inline Pixels dxgi(std::uint32_t number) {
  return {.code = code("DX10"), .dxgi = number};
}
inline Pixels const grey{luminance, 0, 8, {0xFF}};

struct Texture {
  Pixels pixels;
  std::uint32_t width = 1, height = 1;
  std::uint32_t levels = 0, caps2 = 0, depth = 0, pitch = 0;  // 0: not stated
};

inline Bytes fileOf(Texture const& texture, Bytes const& data) {
  Pixels const& pixels = texture.pixels;
  // The mark and the header take 4 + 124 bytes; a dxgi number other than 0 adds five words, 20
  // bytes. Pitch, levels and depth have their flags set below only when they are not 0.
  Bytes file(pixels.dxgi ? 148 : 128);
  auto const put = [&](int offset, auto... words) {
    ((CodecSupport::storeLittle<std::uint32_t>(&file[offset], words), offset += 4), ...);
  };
  put(0, code("DDS "), 124,
      0x1007 | (texture.pitch ? 8 : 0) | (texture.levels ? 0x20000 : 0) |
          (texture.depth ? 0x800000 : 0),
      texture.height, texture.width, texture.pitch, texture.depth, texture.levels);
  put(76, 32, pixels.flags, pixels.code, pixels.bits, pixels.masks[0], pixels.masks[1],
      pixels.masks[2], pixels.masks[3], texture.caps2 ? 0x1008 : 0x1000, texture.caps2);
  if (pixels.dxgi) put(128, pixels.dxgi, 3, 0, 1, 0);
  file.insert(file.end(), data.begin(), data.end());
  return file;
}

}  // namespace textures
