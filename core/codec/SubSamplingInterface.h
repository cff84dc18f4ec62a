#pragma once

#include "core/base/Size.h"

namespace Orvi {

/// Second base of frames that can be read at a lower resolution.
class SubSamplingInterface {
 public:
  SubSamplingInterface() = default;
  virtual ~SubSamplingInterface() = default;

  /// `nearest` is the available resolution closest to `wanted`; when the two differ, read
  /// at `toRead` and scale to `wanted`. False: neither was filled.
  virtual bool getAvailableResolution(Size const& full, Size const& wanted, Size& nearest,
                                      Size& toRead) = 0;
};

}  // namespace Orvi
