#pragma once

#include <vector>

#include "core/model/RgbColor.h"
#include "filters/common/RowFilter.h"

namespace OrviFilters {

/// 8-bit RGBA in which the key colours are transparent and all others opaque.
class RgbaTransparency : public RowFilter {
 public:
  /// 8-bit RGB keeps its channel order, which the keys must have; other rows become red
  /// first. Throws "No valid inputs" when they don't convert: they stay the caller's.
  RgbaTransparency(Orvi::RowProviderInterface* input, int count,
                   Orvi::RgbColor const* keys);

 private:
  void makeRow(Orvi::DataBuffer& row) override;

  std::vector<Orvi::RgbColor> keys_;  // with an alpha of 0
};

}  // namespace OrviFilters
