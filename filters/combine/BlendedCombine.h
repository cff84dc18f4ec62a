#pragma once

#include "filters/combine/PairFilter.h"
#include "filters/common/ByteTable.h"

namespace OrviFilters {

/// Mixes two images as 8-bit RGB or grey, whichever suits the first; a first without
/// colours takes them on from some models of the second. Alpha is that of the first. Not
/// valid unless both convert to that model.
class BlendedCombine : public PairFilter {
 public:
  /// `weight` is the share of the first image, in 255ths.
  BlendedCombine(Orvi::RowProviderInterface* first, Orvi::RowProviderInterface* second,
                 unsigned char weight);

 private:
  void combine(std::uint8_t const* first, std::uint8_t const* second,
               Orvi::DataBuffer& out) override;

  ByteTable firstShare_;
  ByteTable secondShare_;
};

}  // namespace OrviFilters
