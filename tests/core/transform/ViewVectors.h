#pragma once

#include "core/base/Orientation.h"
#include "core/base/Point2d.h"
#include "core/base/Size.h"
#include "core/base/Vector2d.h"

namespace testsupport {

/// The view that shows a whole image as reading it in an orientation delivers it.
struct ViewVectors {
  ViewVectors(Orvi::Size image, Orvi::Orientation orientation)
      : output(orientation < 4 ? image : Orvi::Size(image.height, image.width)) {
    double const right = orientation & 1 ? -image.width : image.width;
    double const down = orientation & 2 ? -image.height : image.height;
    if (orientation < 4) {
      xAxis.set(right, 0);
      yAxis.set(0, down);
    } else {
      xAxis.set(0, right);
      yAxis.set(down, 0);
    }
    // Mirrored, the image begins at the far side.
    origin.set(xAxis.x + yAxis.x < 0 ? output.width : 0.0,
               xAxis.y + yAxis.y < 0 ? output.height : 0.0);
  }

  Orvi::Size output;
  Orvi::Point2d origin;
  Orvi::Vector2d xAxis, yAxis;
};

}  // namespace testsupport
