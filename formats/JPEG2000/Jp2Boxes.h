#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "formats/JPEG2000/Jp2Source.h"

/// How many bits samples have, as boxes and code streams say it in one byte.
struct Jp2Depth {
  explicit Jp2Depth(std::uint8_t stored = 7)
      : bits((stored & 0x7f) + 1), isSigned((stored & 0x80) != 0) {}

  /// A sample of at most 31 bits as one of 0 to 255.
  std::uint8_t toByte(std::int32_t sample) const {
    std::uint32_t const raised =
        static_cast<std::uint32_t>(sample) + (isSigned ? 1u << (bits - 1) : 0);
    if (bits >= 8) return static_cast<std::uint8_t>(raised >> (bits - 8));
    std::uint32_t const highest = (1u << bits) - 1;
    return static_cast<std::uint8_t>((raised * 255 + highest / 2) / highest);
  }

  int bits;
  bool isSigned;
};

/// How samples become bytes: scaled from 0 to 255, or as they are stored, in which case
/// they are taken for signed ones or not.
enum class Jp2Samples { Scaled, Unsigned, Signed };

/// What the boxes of a JP2 file say. A bare code stream has only `codeStream`.
struct Jp2Boxes {
  /// Where the samples of one band come from.
  struct Band {
    int component = 0;
    std::vector<std::uint8_t> palette = {};  // empty: the samples are no indices
  };

  static constexpr std::array<std::uint8_t, 12> signature{
      0, 0, 0, 12, 'j', 'P', ' ', ' ', 0x0d, 0x0a, 0x87, 0x0a};
  static constexpr std::array<std::uint8_t, 16> geoTiffUuid{
      0xb1, 0x4b, 0xf8, 0xbd, 0x08, 0x3d, 0x4b, 0x43,
      0xa5, 0xae, 0x8c, 0xd7, 0xd5, 0xa6, 0xce, 0x03};
  enum ColourSpace : std::uint32_t {
    Cmyk = 12,
    Lab = 14,
    Srgb = 16,
    Grey = 17,
    Sycc = 18
  };

  /// None when the source is neither. Throws when the header is damaged.
  static std::optional<Jp2Boxes> read(Jp2Source& source);

  /// The bands of a code stream of so many components, colours first and in their order.
  /// Throws when the header names others.
  std::vector<Band> bands(int numComponents) const;

  Jp2Range codeStream;
  Jp2Range geoTiff;
  std::vector<Jp2Range> xml;
  std::int64_t columns = 0, rows = 0;        // 0: not said
  std::optional<std::uint32_t> colourSpace;  // 0: a profile describes it
  bool isCmykOrLab = false;
  // The contents of these boxes of the header.
  std::vector<std::uint8_t> palette;
  std::vector<std::uint8_t> componentMap;
  std::vector<std::uint8_t> channelDefinitions;
};
