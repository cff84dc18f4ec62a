/*
 * Computes the weighted sums of a whole row by adding one shifted input row per weight to an array
 * of sums, which it divides at the end. newSumKernel picks the narrowest type that these sums
 * can't overflow. The array is reused, so apply() has to clear it first.
 */
#include "filters/neighborhood/RowKernel.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <vector>

namespace InternalFilters {

namespace {

/// Adds the rows up, one weight at a time. The narrower `Sum`, the more pixels a step.
template <typename Sum>
class SumKernel : public RowKernel {
 public:
  // A negative divisor passes its sign on to the weights, so that divide() only meets positive
  // ones.
  SumKernel(ConvolveMatrix const& matrix, int width)
      : divisor_(std::abs(std::int64_t(matrix.divisor()))), sums_(width) {
    int const cols = matrix.cols();
    std::int64_t const sign = matrix.divisor() < 0 ? -1 : 1;
    for (int i = 0; int const weight : matrix.weights()) {
      if (weight != 0)
        taps_.push_back({i / cols, i % cols - cols / 2, Sum(sign * weight)});
      ++i;
    }
  }

  void apply(Rows rows, std::uint8_t* out) override {
    std::ranges::fill(sums_, 0);
    for (Tap const& tap : taps_) add(rows[tap.row], tap.shift, tap.weight);
    divide(out);
  }

 private:
  struct Tap {
    int row, shift;
    Sum weight;
  };

  /// Up to here floats divide exactly: half a unit outweighs their error.
  static constexpr int mostFloatDivisor = 2048;

  void add(std::uint8_t const* __restrict row, int shift, Sum weight) {
    Sum* __restrict const sums = sums_.data();
    int const width = int(sums_.size());
    // For width 10 and shift 2, end is 8, and pixels 8 and 9 take the last one of the row. A shift
    // beyond the width makes end negative, hence the max below.
    int const first = std::clamp(-shift, 0, width), end = width - std::max(shift, 0);
    for (int x = 0; x < first; ++x) sums[x] = Sum(sums[x] + weight * row[0]);
    for (int x = first; x < end; ++x) sums[x] = Sum(sums[x] + weight * row[x + shift]);
    for (int x = std::max(end, 0); x < width; ++x)
      sums[x] = Sum(sums[x] + weight * row[width - 1]);
  }

  void divide(std::uint8_t* __restrict out) const {
    Sum const* __restrict const sums = sums_.data();
    std::size_t const width = sums_.size();
    // Limiting before the division gives the same as after it. Where 255 * divisor_ doesn't fit
    // the type, no sum can reach it.
    auto const white =
        Sum(std::min<std::int64_t>(255 * divisor_, std::numeric_limits<Sum>::max()));
    auto const limited = [white](Sum sum) {
      return std::min(std::max(sum, Sum(0)), white);
    };
    if (divisor_ <= mostFloatDivisor) {
      float const factor = 1 / float(divisor_);
      // The 0.5 doesn't change the result: with divisor 9, a sum of 899 gives 99.94 and so 99,
      // while 900 gives 100.06 and stays at 100 even if the factor is rounded down.
      for (std::size_t x = 0; x < width; ++x)
        out[x] = std::uint8_t(int((float(limited(sums[x])) + 0.5f) * factor));
    } else {
      for (std::size_t x = 0; x < width; ++x)
        out[x] = std::uint8_t(limited(sums[x]) / divisor_);
    }
  }

  std::vector<Tap> taps_;
  std::int64_t divisor_;
  std::vector<Sum> sums_;
};

}  // namespace

std::unique_ptr<RowKernel> newSumKernel(ConvolveMatrix const& matrix, int width) {
  std::int64_t total = 0;
  for (std::int64_t const weight : matrix.weights()) total += std::abs(weight);
  // No partial sum exceeds total * 255 in size. For 16 bits the limit is 32767 / 255 = 128, so
  // Gaussian, with a total of 16, qualifies.
  if (total <= std::numeric_limits<std::int16_t>::max() / 255)
    return std::make_unique<SumKernel<std::int16_t>>(matrix, width);
  if (total <= std::numeric_limits<std::int32_t>::max() / 255)
    return std::make_unique<SumKernel<std::int32_t>>(matrix, width);
  return std::make_unique<SumKernel<std::int64_t>>(matrix, width);
}

}  // namespace InternalFilters
