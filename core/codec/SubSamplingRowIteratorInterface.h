#pragma once

#include "core/base/Size.h"
#include "core/codec/SubRegionRowIteratorInterface.h"

namespace Orvi {

/// Rows of a region at another resolution.
class SubSamplingRowIteratorInterface : public SubRegionRowIteratorInterface {
 public:
  /// The region is delivered at this size. Set it before the region.
  virtual void setScaledSize(Size const& size) = 0;
  virtual void resetScaleFactor() = 0;
};

}  // namespace Orvi
