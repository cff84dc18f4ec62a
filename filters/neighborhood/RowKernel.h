#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "filters/neighborhood/ConvolveMatrix.h"

namespace InternalFilters {

/// Applies a matrix to every pixel of a row.
class RowKernel {
 public:
  /// One for each row of the matrix.
  using Rows = std::span<std::uint8_t const* const>;

  virtual ~RowKernel() = default;
  virtual void apply(Rows rows, std::uint8_t* out) = 0;
};

// These give what ConvolveMatrix::value() gives, for many pixels at once. The first and
// last pixel of each row repeat beyond it.
std::unique_ptr<RowKernel> newSumKernel(ConvolveMatrix const& matrix, int width);
std::unique_ptr<RowKernel> newMedianKernel(ConvolveMatrix const& matrix, int width);

}  // namespace InternalFilters
