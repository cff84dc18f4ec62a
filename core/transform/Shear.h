#pragma once

namespace Orvi {

struct Shear {
  enum Quality : int {
    Interpolated = 0,  ///< rows moved by fractions of a pixel
    Rounded = 1        ///< rows moved by whole pixels
  };
};

}  // namespace Orvi
