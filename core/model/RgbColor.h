#pragma once

#include <cstdint>

#include "core/base/DataModelAttributes.h"

namespace Orvi {

/// An 8-bit colour, packed as a pixel of RgbModel is: byte 0 lies lowest, byte 3 is the
/// alpha. Byte 0 is red, unless the colour was made for blue first.
class RgbColor {
 public:
  /// Leaves the colour unset.
  RgbColor() = default;
  constexpr RgbColor(unsigned char red, unsigned char green, unsigned char blue,
                     unsigned char alpha = 255)
      : packed_(pack(red, green, blue, alpha)) {}
  constexpr RgbColor(unsigned int packed) : packed_(packed) {}

  constexpr operator unsigned int() const { return packed_; }

  constexpr RgbColor& set(unsigned char red, unsigned char green, unsigned char blue) {
    packed_ = pack(red, green, blue, 255);
    return *this;
  }
  constexpr RgbColor& set(unsigned char red, unsigned char green, unsigned char blue,
                          unsigned char alpha, DataModelAttributes::ChannelOrder order) {
    packed_ = order == DataModelAttributes::OrderRgb ? pack(red, green, blue, alpha)
                                                     : pack(blue, green, red, alpha);
    return *this;
  }

  /// Byte 0 to 3, from the lowest.
  constexpr unsigned char byte(int index) const {
    return static_cast<unsigned char>(packed_ >> (8 * index));
  }
  constexpr unsigned char alpha() const { return byte(3); }
  /// What can't be mixed shows just these.
  constexpr bool isHalfVisible() const { return alpha() >= 128; }
  constexpr RgbColor withAlpha(unsigned char alpha) const {
    return RgbColor((packed_ & 0x00FFFFFFu) | std::uint32_t(alpha) << 24);
  }
  /// The same colour with bytes 0 and 2 exchanged.
  constexpr RgbColor swapped() const {
    return RgbColor(byte(2), byte(1), byte(0), byte(3));
  }
  /// The weighted grey of a colour with red in byte 0.
  constexpr unsigned char gray() const;

 private:
  static constexpr std::uint32_t pack(unsigned char byte0, unsigned char byte1,
                                      unsigned char byte2, unsigned char byte3) {
    return byte0 | std::uint32_t(byte1) << 8 | std::uint32_t(byte2) << 16 |
           std::uint32_t(byte3) << 24;
  }

  std::uint32_t packed_;
};

/// The grey of an 8-bit colour. The order of the sums decides a few colours: keep it.
constexpr unsigned char grayOf(unsigned char red, unsigned char green,
                               unsigned char blue) {
  return static_cast<unsigned char>((red * 0.299 + green * 0.587) + blue * 0.114 + 0.5);
}

constexpr unsigned char RgbColor::gray() const {
  return grayOf(byte(0), byte(1), byte(2));
}

}  // namespace Orvi
