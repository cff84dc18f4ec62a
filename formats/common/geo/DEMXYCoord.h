#pragma once

/// A position in the ground units of an elevation model.
struct DEMXYCoord {
  DEMXYCoord() = default;
  DEMXYCoord(double east, double north) : x(east), y(north) {}

  double x = 0;
  double y = 0;
};
