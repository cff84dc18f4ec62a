#pragma once

namespace Orvi {

struct Resample {
  /// The kernel that a size change is filtered with.
  enum FilterTypes : int {
    NearestNeighbor = 0,  ///< no kernel: pixels are picked or repeated
    Triangle = 1,
    Cubic = 2,
    Bell = 3,
    BSpline = 4,
    Lanczos3 = 5,
    Mitchell = 6,
    Flat = 7  ///< for bitonal images, which get it whatever is asked for
  };
};

}  // namespace Orvi
