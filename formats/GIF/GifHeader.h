#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "core/codec/SeekableDataStreamInterface.h"

/// What a GIF file says before the codes of its first image.
struct GifHeader {
  static constexpr int signatureBytes = 6;
  static constexpr int largestCodeSize = 12;

  int width = 0;
  int height = 0;
  bool isInterlaced = false;
  std::vector<std::uint8_t> palette;  // red, green, blue
  std::optional<std::uint8_t> transparentIndex;
  int minimumCodeSize = 0;
  std::int64_t dataStart = 0;  // of the first sub-block
};

/// Opens the stream. Throws a FileDescriptorException when there is no image that could
/// be decoded.
GifHeader readGifHeader(Orvi::SeekableDataStreamInterface& stream);
