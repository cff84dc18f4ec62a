#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "formats/PICT/PictRecords.h"

namespace Pict {

/// What stands before the picture in a file, and means nothing to us.
inline constexpr int fileHeaderBytes = 512;

struct Picture {
  Rect frame;
  std::vector<Blit> blits;  // in the order in which they are drawn
};

/// Walks the opcodes of a whole file and keeps the copies of pixels. Throws an
/// ImageException for damage, and for copies that can't be carried out.
Picture interpretPict(std::span<std::uint8_t const> file);

}  // namespace Pict
