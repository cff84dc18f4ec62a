#pragma once

#include <cstdint>

#include "filters/combine/PairFilter.h"

namespace OrviFilters {

/// Joins the bits of two images as they are, padding included, in the model of the first.
/// Not valid when their pixels differ in size.
class BitwiseCombine : public PairFilter {
 public:
  /// Where one operand is negated, it is the second.
  enum Method : std::int32_t { Or, OrNot, And, AndNot, Nor, Xor, Xnor };

  BitwiseCombine(Orvi::RowProviderInterface* first, Orvi::RowProviderInterface* second,
                 Method method);

 private:
  void combine(std::uint8_t const* first, std::uint8_t const* second,
               Orvi::DataBuffer& out) override;

  Method method_;
};

}  // namespace OrviFilters
