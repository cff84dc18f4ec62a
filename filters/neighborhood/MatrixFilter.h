#pragma once

#include <memory>

#include "filters/neighborhood/MatrixInterface.h"
#include "filters/neighborhood/RowKernel.h"
#include "filters/neighborhood/WindowFilter.h"

namespace InternalFilters {

/// Replaces each pixel by what a matrix makes of its neighbourhood. A matrix of even size
/// reaches one further down than up, and one further left than right. For a
/// ConvolveMatrix the pixels on the border repeat outside the image; other classes get
/// abyss there.
class MatrixFilter : public WindowFilter {
 public:
  /// Copies the matrix. When that has no size, or the rows are neither 8-bit grey nor
  /// 8-bit data, they stay the caller's and the filter is not valid.
  MatrixFilter(Orvi::RowProviderInterface* input, MatrixInterface const* matrix);

 private:
  void filterRow(Window rows, std::uint8_t* out) override;

  std::unique_ptr<RowKernel> kernel_;
};

}  // namespace InternalFilters
