#pragma once

#include <cstdint>

#include "core/base/ImagePixel.h"
#include "core/pipeline/ImageFilter.h"

namespace Orvi {

/// How far row `y` of `height` rows is moved: from the first row on for a positive shear,
/// from the last one for a negative.
inline double displacement(double shear, double y, int height) {
  return shear * (shear < 0 ? y - height + 1 : y);
}

/// Makes of the fill what the rows' filters, if any, have made of their pixels.
void convertFill(RowProviderInterface const& rows, ImagePixel& fill);

/// The fill as a pixel of the rows that the filter delivers. Throws with the name of the
/// class when it isn't of that type or the one with red and blue exchanged.
ImagePixel fillOf(ImageFilter const& filter, ImagePixel fill,
                  DataModelAttributes::PixelType type, char const* className);

/// A factor for all values of a byte: (value * factor) >> 16 is what value * part, a part
/// below 1, is when it is cut off.
std::uint16_t factorOf(double part);

}  // namespace Orvi
