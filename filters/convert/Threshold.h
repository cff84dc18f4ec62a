#pragma once

#include "filters/common/ByteTable.h"
#include "filters/convert/BitonalizingFilter.h"

namespace OrviFilters {

/// Greys above the threshold become white, the others and all outside the spans black. So
/// does what is clear, unless the rows are laid on white first
/// (`examples/support/Paper.cpp`).
class Threshold : public BitonalizingFilter {
 public:
  /// Rows that don't convert to grey stay the caller's, and the filter is not valid.
  Threshold(Orvi::RowProviderInterface* input, unsigned char threshold);

 private:
  void decide(std::uint8_t* grays) override;

  ByteTable decisions_{};
};

}  // namespace OrviFilters
