#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>

#include "core/base/BoundingBox.h"

namespace OrviFilters {

// Shapes may reach beyond what an int holds: they compute in 64 bits.

constexpr int limitedToInt(std::int64_t value) {
  using Limits = std::numeric_limits<int>;
  return int(std::clamp<std::int64_t>(value, Limits::min(), Limits::max()));
}

/// The pixel that far from another, or the last that there is.
inline Orvi::Offset movedBy(Orvi::Offset pixel, std::int64_t right, std::int64_t down) {
  return {limitedToInt(pixel.x + right), limitedToInt(pixel.y + down)};
}

/// Columns of a row; both ends belong to it.
struct Run {
  bool isEmpty() const { return first > last; }
  Run within(Run other) const {
    return {std::max(first, other.first), std::min(last, other.last)};
  }
  Run movedBy(std::int64_t columns) const { return {first + columns, last + columns}; }

  /// False when an int reaches nothing of it. Of a run too long to count, the part around
  /// column 0 remains: there lie the images.
  bool asSpan(int& start, int& count) const {
    constexpr std::int64_t most = std::numeric_limits<int>::max();
    Run run = within({-most - 1, most});
    if (run.isEmpty()) return false;
    if (run.last - run.first >= most) run.first = std::max(run.first, -most / 2);
    start = int(run.first);
    count = limitedToInt(run.last - run.first + 1);
    return true;
  }

  std::int64_t first, last;
};

}  // namespace OrviFilters
