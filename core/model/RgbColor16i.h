#pragma once

#include <cstdint>

#include "core/base/DataModelAttributes.h"

namespace Orvi {

/// A pixel of 16-bit samples.
struct RgbColor16i {
  /// Red-first order stores the first and third sample exchanged, any other as they are
  /// given: the opposite of RgbColor. Readers whose file samples come red first pass blue
  /// first.
  constexpr RgbColor16i& set(unsigned short s0, unsigned short s1, unsigned short s2,
                             unsigned short s3, DataModelAttributes::ChannelOrder order) {
    bool const exchange = order == DataModelAttributes::OrderRgb;
    samples[0] = exchange ? s2 : s0;
    samples[1] = s1;
    samples[2] = exchange ? s0 : s2;
    samples[3] = s3;
    return *this;
  }

  std::uint16_t samples[4];
};

}  // namespace Orvi
