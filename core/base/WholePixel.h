#pragma once

#include <algorithm>
#include <cmath>
#include <limits>

namespace Orvi {

/// Cut off towards zero and limited to what an int holds.
inline int toPixel(double position) {
  constexpr double least = std::numeric_limits<int>::min();
  constexpr double most = std::numeric_limits<int>::max();
  return position > least ? static_cast<int>(std::min(position, most))
                          : std::numeric_limits<int>::min();
}

/// The nearest one, of two the higher.
inline int nearestPixel(double position) { return toPixel(std::floor(position + 0.5)); }

}  // namespace Orvi
