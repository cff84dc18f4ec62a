#pragma once

#include <cstdint>

#include "filters/common/RowFilter.h"

namespace OrviFilters {

/// Makes one row of two, as far as both images reach. It owns both, valid or not.
class PairFilter : public RowFilter {
 private:
  virtual void combine(std::uint8_t const* first, std::uint8_t const* second,
                       Orvi::DataBuffer& out) = 0;

  void makeRow(Orvi::DataBuffer& row) final;

  Orvi::DataBuffer rows_[2];
};

}  // namespace OrviFilters
