#pragma once

#include <array>
#include <cstdint>

#include "formats/DDS/DDSFilter/DDSPixelFormat.h"

namespace DDS {

/// Makes red, green, blue and alpha bytes of pixels whose masks have up to eight bits.
class MaskDecoder {
 public:
  explicit MaskDecoder(DDSPixelFormat const& pixels);

  void _Transform2R8G8B8A8(std::uint8_t const* stored, int count,
                           std::uint8_t* rgba) const;

 private:
  struct Channel {
    int shift = 0;
    std::uint32_t largest = 0;
    std::array<std::uint8_t, 256> levels{255};  // all that a channel without bits has
  };

  /// For a mask that isn't 0.
  static Channel _AlignParm(std::uint32_t mask);
  template <int pixelBytes>
  void decodePixels(std::uint8_t const* stored, int count, std::uint8_t* rgba) const;

  std::uint32_t bitCount_;
  std::array<Channel, 4> channels_;
};

}  // namespace DDS
