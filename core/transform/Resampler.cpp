/*
 * Works out which source samples make up an output sample, and with what weights.
 * `ContributerTable` sizes a pool, lets the kernel's `setColumns` fill it for a whole line and
 * then balances each column. `YResampleContributers` does one output index at a time, without
 * balancing. Both go through `buildContributers`.
 */
#include "core/transform/Resampler.h"

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "core/transform/ResampleFilter.h"
#include "core/transform/ResampleKernels.h"

namespace Orvi {

namespace {

/// The source position that stands in for one beyond an edge: the image goes on there as
/// in a mirror.
int reflected(std::int64_t position, int length) {
  if (position >= 0 && position < length) return int(position);
  // The pattern repeats after two lengths. With 4 samples, -1 becomes 7 and then 0, and 4 becomes
  // 3: the edge sample comes twice. The second `%` is for negative positions, whose first
  // remainder can be negative.
  std::int64_t const period = 2 * std::int64_t(length);
  position = (position % period + period) % period;
  return int(std::min(position, period - 1 - position));
}

/// Answers how many were written. `stretch` is 1 unless the kernel is widened.
int buildContributers(Resampler const& kernel, int inputLength, int outputIndex,
                      double scale, double halfWidth, double stretch, Contributer* out) {
  // Both images cover the same ground: their edges meet, not the middles of their pixels.
  double const center = (outputIndex + 0.5) / scale - 0.5;
  // Halving with the triangle, output 0 has its centre at 0.5 and a half width of 2: positions -1
  // to 2 weigh 0.125, 0.375, 0.375 and 0.125.
  auto const first = std::int64_t(std::ceil(center - halfWidth));
  auto const last = std::int64_t(std::floor(center + halfWidth));
  int count = 0;
  for (std::int64_t position = first; position <= last; ++position) {
    auto const weight = float(kernel.filter((center - position) / stretch) / stretch);
    if (weight != 0.0f) out[count++] = {weight, reflected(position, inputLength)};
  }
  return count;
}

}  // namespace

Resampler::~Resampler() = default;

void Resampler::setColumns(double const& scale, int inputLength, int outputLength,
                           ContributerList* lists, Contributer* pool) const {
  // Shrinking widens the kernel, so that samples between the output centres count as well.
  double const stretch = scale < 1 ? 1 / scale : 1;
  // A line shorter than the kernel limits it: a single sample cuts Lanczos3 from 3 to 1.
  double const halfWidth = std::min(width(), double(inputLength)) * stretch;
  for (int i = 0; i < outputLength; ++i) {
    int const count =
        buildContributers(*this, inputLength, i, scale, halfWidth, stretch, pool);
    // Lists lie packed behind one another; weights of 0 take no place.
    lists[i] = {pool, count};
    pool += count;
  }
}

void balance(Resampler const& kernel, std::span<Contributer> contributers) {
  // Dividing would take away the surplus weight that keeps lines dark.
  if (dynamic_cast<FlatResampler const*>(&kernel)) return;
  double sum = 0;
  for (Contributer const& one : contributers) sum += one.weight;
  // Whole factors come out as they are.
  if (std::abs(sum - 1) < 1e-6) return;
  for (Contributer& one : contributers) one.weight = float(one.weight / sum);
}

ContributerTable::ContributerTable(Resampler const& kernel, int inputLength,
                                   int outputLength)
    : numColumns_(outputLength), lists_(new ContributerList[outputLength]) {
  double const scale = double(outputLength) / inputLength;
  double const reach = scale < 1 ? kernel.width() / scale : kernel.width();
  // Halving with Lanczos3 reaches 6 samples, which makes 2 * 7 + 1 = 15 places a column.
  pool_.reset(new Contributer[outputLength * (2 * std::size_t(reach + 1) + 1)]);
  kernel.setColumns(scale, inputLength, outputLength, lists_.get(), pool_.get());
  for (ContributerList const& list : columns())
    balance(kernel, {list.contributers, std::size_t(list.count)});
}

double Resampler::threshold() const { return threshold_; }

void YResampleContributers(Resampler const* kernel, int inputLength, int outputIndex,
                           double const& inverseScale, double const& scale,
                           double const& halfWidth, Contributer* out, int& count) {
  count = buildContributers(*kernel, inputLength, outputIndex, scale, halfWidth,
                            scale < 1 ? inverseScale : 1, out);
}

int ResampleFilter::minimumInputWidth(int inputLength, int outputLength,
                                      Resample::FilterTypes type) {
  // These radii have to match the kernels' `width`. For Bell from 100 to 50 samples, 1.5 becomes 3
  // and the answer 2 * 4 + 1 = 9.
  double support = 3;
  switch (type) {
    case Resample::Triangle:
    case Resample::Cubic:
      support = 1;
      break;
    case Resample::Bell:
      support = 1.5;
      break;
    case Resample::BSpline:
    case Resample::Mitchell:
      support = 2;
      break;
    default:
      break;
  }
  double const scale = double(outputLength) / inputLength;
  if (scale < 1) support /= scale;
  return 2 * int(support + 1.0) + 1;
}

}  // namespace Orvi
