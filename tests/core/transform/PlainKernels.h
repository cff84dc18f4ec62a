/*
 * Works out in double precision how much the input samples add to one output sample when a row or
 * column changes length. `sharesOf` finds its reach from `kernelWidth`, weighs the samples within
 * it by `kernel`, and folds positions beyond the ends back inside. A type has to lie within 0 to
 * 7, the indices of the widths.
 */
#pragma once

#include <cmath>
#include <numbers>
#include <vector>

namespace testsupport {

inline double kernelWidth(int type) {
  constexpr double widths[] = {0, 1, 1, 1.5, 2, 3, 2, 1.5};
  return widths[type];
}

inline double kernel(int type, double x) {
  double const t = std::fabs(x);
  auto const sinc = [](double u) {
    return u == 0 ? 1 : std::sin(std::numbers::pi * u) / (std::numbers::pi * u);
  };
  switch (type) {
    case 1:
      return t < 1 ? 1 - t : 0;
    case 2:
      return t < 1 ? 2 * t * t * t - 3 * t * t + 1 : 0;
    case 3:
      return t < 0.5 ? 0.75 - t * t : t < 1.5 ? (t - 1.5) * (t - 1.5) / 2 : 0;
    case 4:
      return t < 1   ? t * t * t / 2 - t * t + 2.0 / 3
             : t < 2 ? (2 - t) * (2 - t) * (2 - t) / 6
                     : 0;
    case 5:
      return t < 3 ? sinc(t) * sinc(t / 3) : 0;
    case 6:
      return t < 1   ? (7 * t * t * t - 12 * t * t + 16.0 / 3) / 6
             : t < 2 ? (-7.0 / 3 * t * t * t + 12 * t * t - 20 * t + 32.0 / 3) / 6
                     : 0;
    default:
      return t < 1 ? 1.25 - t : 0;
  }
}

/// The share of an input sample in an output sample.
struct Share {
  float weight;
  int index;
};

/// A plain second version of the rules.
inline std::vector<Share> sharesOf(int output, int type, int from, int to) {
  double const scale = double(to) / from;
  double const support = from <= kernelWidth(type) ? from : kernelWidth(type);
  // Shrinking stretches the kernel. From 4 to 2 with type 1, output 0 has its center at 0.5 and a
  // reach of 2, so j runs from -1 to 2 with the weights 0.125, 0.375, 0.375 and 0.125.
  double const reach = scale < 1 ? support / scale : support;
  double const center = (output + 0.5) / scale - 0.5;
  std::vector<Share> shares;
  for (int j = int(std::ceil(center - reach)); j <= center + reach; ++j) {
    double const inverse = 1 / scale;
    float const weight = float(scale < 1 ? kernel(type, (center - j) / inverse) / inverse
                                         : kernel(type, center - j));
    if (weight == 0) continue;
    int index = j;
    // Mirrors at the ends: -1 becomes 0, and `from` becomes `from - 1`. A long reach can take
    // several turns; with 2 samples, -3 goes to 2 and then to 1.
    while (index < 0 || index >= from)
      index = index < 0 ? -1 - index : 2 * from - 1 - index;
    shares.push_back({weight, index});
  }
  double sum = 0;
  for (Share const& share : shares) sum += share.weight;
  // A sum this close to 1 is left alone, because dividing by it could still change the last bits
  // of the weights.
  if (type != 7 && std::fabs(sum - 1) >= 1e-6)
    for (Share& share : shares) share.weight = float(share.weight / sum);
  return shares;
}

}  // namespace testsupport
