#pragma once

#include <memory>

#include "filters/adjust/ColorAdjustInterface.h"
#include "filters/common/RowFilter.h"

namespace OrviFilters {

/// Adjusts rows of 8-bit RGB and grey, and the entries of a palette. Others pass as they
/// are.
class ColorAdjustFilter : public RowFilter {
 public:
  /// Takes the input, and a copy of the adjuster.
  ColorAdjustFilter(Orvi::RowProviderInterface* input,
                    ColorAdjustInterface const& adjuster);

  void convertColor(Orvi::ImagePixel& color) const override;

 private:
  void makeRow(Orvi::DataBuffer& row) override;

  std::unique_ptr<ColorAdjustInterface> adjuster_;
};

}  // namespace OrviFilters
