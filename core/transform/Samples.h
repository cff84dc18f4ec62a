#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>
#include <type_traits>

#include "core/model/DataModel.h"

namespace Orvi {

/// What the integer samples of a grey or elevation model can hold.
struct SampleRange {
  /// Signed samples have the whole width: the bits used may come from the largest sample.
  explicit SampleRange(DataModel const& model)
      : isSigned(DataModel::isSigned(model.dataType())) {
    int const width = DataModel::bitsPerPixel(model.bitsPerPixel());
    int const bits =
        isSigned ? width - 1 : std::clamp(model.bitsUsedPerPixel(), 1, width);
    highest = (std::int64_t(1) << bits) - 1;
    lowest = isSigned ? -highest - 1 : 0;
  }

  /// What the sums of unsigned samples start from, so that cutting them off rounds them.
  float start() const { return isSigned ? 0.0f : 0.5f; }

  bool isSigned;
  std::int64_t lowest;
  std::int64_t highest;
};

/// The sum of weighted samples as a sample. Signed ones are rounded here.
template <typename Sample, typename Sum>
Sample sampleOf(Sum sum, SampleRange const& range) {
  using Whole = std::conditional_t<sizeof(Sample) == 2, std::int32_t, std::int64_t>;
  Whole whole = Whole(sum);
  if constexpr (std::numeric_limits<Sample>::is_signed) {
    double const raised = double(sum) + 0.5;
    whole = Whole(raised);
    whole -= whole > raised;
  }
  return Sample(std::clamp(whole, Whole(range.lowest), Whole(range.highest)));
}

// Function objects, so that loops take them in.

/// Cut off towards zero and limited.
template <int highest>
inline constexpr auto limited =
    [](float sum) { return std::clamp(int(sum), 0, highest); };

/// NaN stays what it is in both.
inline constexpr auto limitedToHalf = [](float sum) {
  return sum < 0 ? 0 : sum > 65504 ? 65504 : sum;
};
inline constexpr auto limitedToFloat = [](double sum) {
  constexpr double highest = std::numeric_limits<float>::max();
  return float(sum < 0 ? 0 : sum > highest ? highest : sum);
};

/// One channel of a packed 16-bit pixel.
struct PackedField {
  float of(unsigned word) const { return float(word >> shift & highest); }
  unsigned packed(float sum) const {
    return unsigned(std::clamp(int(sum), 0, highest)) << shift;
  }

  int shift;
  int highest;
};

struct PackedFields {
  explicit PackedFields(DataModelAttributes::BitFields fields)
      : alpha(fields == DataModelAttributes::Fields565 ? 0 : 0x8000),
        colors{{0, 31}, {5, alpha ? 31 : 63}, {alpha ? 10 : 11, 31}} {}

  unsigned alpha;  // the bit that is set in opaque pixels, if there is one
  PackedField colors[3];
};

}  // namespace Orvi
