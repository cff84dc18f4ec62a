#pragma once

#include <Imath/half.h>

namespace Orvi {

/// Whole rows, by the processor's own conversions where it has them. Rounds to nearest
/// even, as single conversions do.
void halfToFloat(Imath::half const* halves, float* floats, int count);
void floatToHalf(float const* floats, Imath::half* halves, int count);

}  // namespace Orvi
