#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <vector>

// In a namespace because the system's headers have a Rect of their own on macOS.
namespace Pict {

/// Without its bottom row and right column. Coordinates are taken as unsigned.
struct Rect {
  std::uint16_t top = 0, left = 0, bottom = 0, right = 0;

  int width() const { return right - left; }
  int height() const { return bottom - top; }
  /// An empty one is valid.
  bool isValid() const { return width() >= 0 && height() >= 0; }
};

inline Rect rectinter(Rect const& a, Rect const& b) {
  return {std::max(a.top, b.top), std::max(a.left, b.left), std::min(a.bottom, b.bottom),
          std::min(a.right, b.right)};
}

using RGBColour = std::array<std::uint16_t, 3>;  // red, green, blue
inline constexpr RGBColour black{0, 0, 0};
inline constexpr RGBColour white{0xFFFF, 0xFFFF, 0xFFFF};

/// What matters of a pixel map's record. It starts as that of a bitmap.
struct pixMap {
  Rect bounds;
  int packType = 0;
  int pixelType = 0;
  int pixelSize = 1;
  int componentCount = 1;
  int componentSize = 1;

  /// Of a row that is unpacked: small pixels take a byte each.
  int rowLength() const { return bounds.width() * std::max(pixelSize / 8, 1); }
};

/// A copy of pixels into the picture.
struct Blit {
  pixMap map;  // its pixel size is that of `rows`
  std::vector<std::uint8_t> rows;
  std::vector<RGBColour> colours;  // none in a direct copy
  Rect source;                     // within the bounds of the map
  Rect destination;                // within the picture frame
  int mode = 0;
  RGBColour opColour = black;
};

}  // namespace Pict
