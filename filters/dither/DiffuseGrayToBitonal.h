#pragma once

#include "filters/convert/BitonalizingFilter.h"
#include "filters/dither/Diffuse.h"

namespace OrviFilters {

/// Grey as black and white dots of the same tone.
class DiffuseGrayToBitonal : public BitonalizingFilter {
 public:
  /// Throws "No valid inputs" for rows that don't convert to grey: they stay the
  /// caller's.
  explicit DiffuseGrayToBitonal(Orvi::RowProviderInterface* input);

 private:
  void decide(std::uint8_t* grays) override;

  Diffuse errors_;
};

}  // namespace OrviFilters
