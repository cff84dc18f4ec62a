#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>

#include "core/codec/SeekableDataStreamInterface.h"

/// Both headers of a BMP file, whichever of their versions it has.
struct BmpHeader {
  enum Compression : std::uint32_t { Plain = 0, Rle8 = 1, Rle4 = 2, BitFields = 3 };
  /// The header size of the oldest files, whose fields have 16 bits.
  static constexpr std::uint32_t coreSize = 12;
  static constexpr std::uint32_t infoSize = 40;
  static constexpr int fileHeaderBytes = 14;

  using Masks = std::array<std::uint32_t, 3>;  // red, green, blue
  static constexpr Masks masks555{0x7C00, 0x3E0, 0x1F};
  static constexpr Masks masks565{0xF800, 0x7E0, 0x1F};
  static constexpr Masks masks888{0xFF0000, 0xFF00, 0xFF};

  std::uint16_t type = 0;
  std::int64_t dataOffset = 0;
  std::uint32_t size = 0;
  std::int64_t width = 0;
  std::int64_t height = 0;  // negative when the top row is stored first
  int planes = 0;
  int bitCount = 0;
  std::uint32_t compression = Plain;
  std::int32_t pixelsPerMetreX = 0;
  std::int32_t pixelsPerMetreY = 0;
  std::uint32_t coloursUsed = 0;
  Masks masks{};  // where the colours of 16- and 32-bit pixels lie

  bool isBmp() const { return type == 0x4D42; }
  bool isCore() const { return size < infoSize; }
  bool isTopDown() const { return height < 0; }
  bool isRunLength() const { return compression == Rle8 || compression == Rle4; }
  /// Whether its pixels can be read.
  bool isSupported() const;
  /// Whether the pixels begin behind the header.
  bool hasRoom() const { return dataOffset >= paletteOffset(); }
  std::int64_t paletteOffset() const { return fileHeaderBytes + std::int64_t{size}; }
  /// Bytes of a stored row, padded to a multiple of 4.
  std::int64_t stride() const { return (bitCount * width + 31) / 32 * 4; }
  std::int64_t rows() const { return height < 0 ? -height : height; }
  /// Stored rows that a file of so many bytes holds. The last may lack its padding.
  std::int64_t rowsWithin(std::int64_t fileBytes) const {
    std::int64_t const padding = stride() - (bitCount * width + 7) / 8;
    return (fileBytes - dataOffset + padding) / stride();
  }
};

/// Null when the file ends inside the header, or the header is of no known size.
std::optional<BmpHeader> readBmpHeader(Orvi::SeekableDataStreamInterface& stream);
