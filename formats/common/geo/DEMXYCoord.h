#pragma once

/// A position in the ground units of an elevation model.
struct DEMXYCoord {
  DEMXYCoord() = default;
  DEMXYCoord(double x, double y) : x(x), y(y) {}

  double x = 0;
  double y = 0;
};
