#pragma once

#include <memory>
#include <span>

namespace Orvi {

class Resampler;

/// The share of one source sample in one output sample.
struct Contributer {
  float weight;
  int pixel;  ///< index along the row or column, already reflected into the input
};

/// The source samples that make up one output sample. They lie in a pool that the
/// resampler owns.
struct ContributerList {
  Contributer* contributers;
  int count;
};

/// Makes the weights of one output sample add up to 1. Sampled kernels don't where a size
/// changes by broken factors: flat areas would show a grid. The flat kernel stays as it
/// is; it is there to strengthen thin lines.
void balance(Resampler const& kernel, std::span<Contributer> contributers);

/// The contributors of all columns of a row that changes its length, balanced.
class ContributerTable {
 public:
  ContributerTable(Resampler const& kernel, int inputLength, int outputLength);

  std::span<ContributerList const> columns() const {
    return {lists_.get(), std::size_t(numColumns_)};
  }

 private:
  int numColumns_;
  std::unique_ptr<Contributer[]> pool_;
  std::unique_ptr<ContributerList[]> lists_;
};

/// Builds the contributors of output row `outputIndex`. `out` needs room for
/// 2 * int(halfWidth + 1) + 1 of them. `halfWidth` is the smaller of the kernel's width
/// and `inputLength`, divided by `scale` when that is below 1; `inverseScale` is only
/// read then.
void YResampleContributers(Resampler const* kernel, int inputLength, int outputIndex,
                           double const& inverseScale, double const& scale,
                           double const& halfWidth, Contributer* out, int& count);

}  // namespace Orvi
