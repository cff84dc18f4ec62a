#pragma once

#include <Imath/half.h>

namespace Orvi {

// Whole rows, by the processor's own conversions where it has them.

/// An infinite half is light beyond the largest one, and becomes that: mixed with others,
/// an infinite float would be no number.
void halfToFloat(Imath::half const* halves, float* floats, int count);
/// Rounds to nearest even, as single conversions do.
void floatToHalf(float const* floats, Imath::half* halves, int count);

}  // namespace Orvi
