#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "filters/neighborhood/ConvolveMatrix.h"

namespace InternalFilters {

/// Applies a matrix to every pixel of a row.
class RowKernel {
 public:
  /// One for each row of the matrix; null for those outside the image.
  using Rows = std::span<std::uint8_t const* const>;

  virtual ~RowKernel() = default;
  virtual void apply(Rows rows, std::uint8_t* out) = 0;
};

// Both give what ConvolveMatrix::value() gives, for many pixels at once.
std::unique_ptr<RowKernel> newSumKernel(ConvolveMatrix const& matrix, int width);
std::unique_ptr<RowKernel> newMedianKernel(int cols, int width);

}  // namespace InternalFilters
