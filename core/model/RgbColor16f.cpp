/*
 * Weighs a half-float pixel into one grey, summing in double and rounding to half only at the end.
 */
#include "core/model/RgbColor16f.h"

namespace Orvi {

half RgbColor16f::asGray(DataModelAttributes::ChannelOrder order) const {
  int const red = order == DataModelAttributes::OrderRgb ? 0 : 2;
  double const r = float(samples[red]), g = float(samples[1]),
               b = float(samples[2 - red]);
  return half(float((g * 0.587 + r * 0.299) + b * 0.114));
}

}  // namespace Orvi
