/*
 * Holds a pixel of four floats and stores red or blue first, as the given order asks.
 */
#pragma once

#include "core/base/DataModelAttributes.h"

namespace Orvi {

/// A pixel of float samples.
struct RgbColor32f {
  constexpr RgbColor32f& set(float red, float green, float blue) {
    return set(red, green, blue, 1.0f, DataModelAttributes::OrderRgb);
  }
  // Any order but OrderRgb stores blue first. Nothing is clamped, so values above 1 stay.
  constexpr RgbColor32f& set(float red, float green, float blue, float alpha,
                             DataModelAttributes::ChannelOrder order) {
    bool const redFirst = order == DataModelAttributes::OrderRgb;
    samples[0] = redFirst ? red : blue;
    samples[1] = green;
    samples[2] = redFirst ? blue : red;
    samples[3] = alpha;
    return *this;
  }

  float samples[4];
};

}  // namespace Orvi
