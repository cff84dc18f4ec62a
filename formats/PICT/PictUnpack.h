#pragma once

#include <cstdint>
#include <vector>

#include "formats/PICT/PictInput.h"

namespace Pict {

/// Rows of fewer bytes are stored as they are.
inline constexpr int shortestPackedRow = 8;

/// The rows of `map`, `rowLength()` bytes each; what a row lacks is 0. `rowBytes` are
/// those of a stored row before it was packed, 0 for as many as that length. The caller
/// has checked the bounds.
std::vector<std::uint8_t> unpackbits(Input& input, pixMap const& map, int rowBytes);

}  // namespace Pict
