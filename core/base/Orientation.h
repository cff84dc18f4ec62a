#pragma once

#include <cstdint>

namespace Orvi {

/// The order in which the rows and pixels of a region are delivered or stored, relative
/// to the region from the top down. From 4 on, its columns become rows.
enum Orientation : std::int32_t {
  OrientationTopDown = 0,
  OrientationMirrored = 1,
  OrientationUpsideDown = 2,
  OrientationHalfTurn = 3,
  OrientationTransposed = 4,
  /// The region's right column comes first, from the top down.
  OrientationTurnedLeft = 5,
  /// The region's left column comes first, from the bottom up.
  OrientationTurnedRight = 6,
  OrientationTransverse = 7
};

}  // namespace Orvi
