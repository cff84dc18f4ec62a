#pragma once

#include <numbers>

#include "core/base/Point3d.h"

namespace CodecSupport {

/// After whole quarter turns a drawing's file names the lower left corner of the turned
/// sheet, which is no longer that of the raster. Answers the raster's; `width` and
/// `height` are its own, in the units of the point.
inline Orvi::Point3d rasterCornerOf(Orvi::Point3d corner, double rotation, double width,
                                    double height) {
  using std::numbers::pi;
  if (rotation == pi / 2) {
    corner.x += height;
  } else if (rotation == pi) {
    corner.x += width;
    corner.y += height;
  } else if (rotation == 3 * pi / 2) {
    corner.y += width;
  }
  return corner;
}

}  // namespace CodecSupport
