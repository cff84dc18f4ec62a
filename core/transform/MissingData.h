#pragma once

#include <algorithm>
#include <limits>

namespace Orvi {

/// One output sample of float data. `sampleAt(k)` and `weightAt(k)` give the k-th of the
/// `count` contributors. Samples equal to `noData` are missing, and what is no number:
/// where they weigh more than half, so is the result, else the heaviest of the others
/// stands in for them.
///
/// What is no number shows in the sum: only then is each sample asked.
template <bool hasNaN = false, typename SampleAt, typename WeightAt>
float resampleWithGaps(int count, SampleAt sampleAt, WeightAt weightAt, float noData) {
  double total = 0;
  double missing = 0;
  double sum = 0;
  double lowest = std::numeric_limits<double>::max();
  double highest = std::numeric_limits<double>::lowest();
  float best = noData;
  float bestWeight = -std::numeric_limits<float>::infinity();
  int numMissing = 0;
  for (int k = 0; k < count; ++k) {
    float const sample = sampleAt(k);
    float const weight = weightAt(k);
    total += weight;
    if (sample == noData || (hasNaN && sample != sample)) {
      missing += weight;
      ++numMissing;
      continue;
    }
    sum += sample * weight;
    if (sample < lowest) lowest = sample;
    if (sample > highest) highest = sample;
    if (weight > bestWeight) {
      bestWeight = weight;
      best = sample;
    }
  }
  if (!hasNaN && sum != sum)
    return resampleWithGaps<true>(count, sampleAt, weightAt, noData);
  if (numMissing) {
    if (numMissing == count || 2 * missing > total) return noData;
    sum += missing * best;
  }
  return float(sum < lowest ? lowest : sum > highest ? highest : sum);
}

}  // namespace Orvi
