#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "core/codec/SeekableDataStreamInterface.h"

/// The header of a Targa file.
struct TargaHeader {
  enum ImageType : int { NoImage = 0, ColorMapped = 1, TrueColor = 2, Grey = 3 };
  static constexpr int bytes = 18;
  /// The types of run-length encoded images are so much higher.
  static constexpr int runLengthTypes = 8;
  /// Eight bits of alpha, and the bottom left pixel first.
  static constexpr int alphaDescriptor = 8;

  int idLength = 0;
  int colorMapType = 0;
  int imageType = NoImage;
  int firstEntry = 0;
  int numEntries = 0;
  int entryBits = 0;
  int width = 0;
  int height = 0;
  int depth = 0;
  int descriptor = 0;

  bool isRunLength() const { return imageType > runLengthTypes; }
  /// An ImageType, however the pixels are encoded.
  int kind() const { return isRunLength() ? imageType - runLengthTypes : imageType; }
  /// From 0 to 3: bottom left, bottom right, top left, top right.
  int firstCorner() const { return descriptor >> 4 & 3; }
  bool isInterleaved() const { return descriptor >> 6 != 0; }
  int pixelBytes() const { return depth == 15 ? 2 : depth / 8; }
  int entryBytes() const { return (entryBits + 7) / 8; }
  int colorMapOffset() const { return bytes + idLength; }
  /// Without a map its fields may hold anything.
  bool hasColorMap() const { return colorMapType == 1 || kind() == ColorMapped; }
  int dataOffset() const {
    return colorMapOffset() + (hasColorMap() ? numEntries * entryBytes() : 0);
  }

  std::array<std::uint8_t, bytes> stored() const;
};

/// Null when the stream is too short.
std::optional<TargaHeader> readTargaHeader(Orvi::SeekableDataStreamInterface& stream);

/// What follows the pixels in the files that this library writes. It is the footer and
/// extension area of Targa 2.0 with wider fields, which other programs ignore.
struct TargaTrailer {
  bool saysAlpha = false;

  /// The bytes to write at `position`, the end of the pixels.
  std::vector<std::uint8_t> stored(std::int64_t position) const;
};

/// Null when the file has none; a standard footer counts as none.
std::optional<TargaTrailer> readTargaTrailer(Orvi::SeekableDataStreamInterface& stream);
