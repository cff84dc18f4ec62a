#pragma once

namespace Orvi {

struct Resample {
  /// The kernel that a size change is filtered with. `Mitchell` suits thumbnails and
  /// all else; `Lanczos3` is sharper, with slight rings around hard edges.
  enum FilterTypes : int {
    NearestNeighbor = 0,  ///< no kernel: pixels are picked or repeated
    Triangle = 1,
    Cubic = 2,
    Bell = 3,
    BSpline = 4,
    Lanczos3 = 5,
    Mitchell = 6,
    Flat = 7  ///< for dark drawings of bits, which get it whenever they get smaller
  };
};

}  // namespace Orvi
