#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

/// The palette of red, green and blue in which entry n is the grey n.
namespace CodecSupport {

inline void makeGreyRamp(std::span<std::uint8_t> palette) {
  for (std::size_t i = 0; i < palette.size(); ++i)
    palette[i] = static_cast<std::uint8_t>(i / 3);
}

inline bool isGreyRamp(std::span<std::uint8_t const> palette) {
  for (std::size_t i = 0; i < palette.size(); ++i)
    if (palette[i] != i / 3) return false;
  return true;
}

}  // namespace CodecSupport
