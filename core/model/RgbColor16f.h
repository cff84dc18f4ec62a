#pragma once

#include <Imath/half.h>

#include "core/base/DataModelAttributes.h"

namespace Orvi {

/// A pixel of half-float samples.
struct RgbColor16f {
  /// The weighted grey: 0 for black, 1 for white.
  half asGray(DataModelAttributes::ChannelOrder order) const;

  half samples[4];
};

}  // namespace Orvi
