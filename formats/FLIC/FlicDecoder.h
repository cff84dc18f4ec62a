#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "formats/common/io/FormatStreamIo.h"
#include "formats/FLIC/FlicHeader.h"

struct FlicPicture {
  std::vector<std::uint8_t> palette;  // 256 times red, green, blue
  /// By row; the others are all 0. A file can make its picture black any number of times,
  /// and that must not take longer than it took to draw it.
  std::map<int, std::vector<std::uint8_t>> lines;
};

/// Throws when the file ends before the frame does, or has a chunk of impossible size.
FlicPicture decodeFirstFlicFrame(FormatStreamIo& stream, FlicHeader const& header);
