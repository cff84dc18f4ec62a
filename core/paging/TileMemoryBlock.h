#pragma once

#include <cstdint>

namespace Orvi {

/// The memory a job works in: tile i starts i x `tileBytes` from `data`.
struct TileMemoryBlock {
  std::int32_t tiles = 0;
  std::int32_t tileBytes = 0;
  unsigned char* data = nullptr;
};

}  // namespace Orvi
