#pragma once

#include <cstdint>

namespace Orvi {

// Where alphas differ, a colour counts as much as it can be seen: what is hidden would
// show as a ring around all that is soft. What can't be seen keeps its plainly mixed
// colour.

/// The four channels of a pixel, the alpha last.
using Channels = float __attribute__((vector_size(16)));

template <typename Sample>
Channels channelsAt(Sample const* pixel) {
  return Channels{float(pixel[0]), float(pixel[1]), float(pixel[2]), float(pixel[3])};
}

/// The sum of weighted pixels.
class VisibleSum {
 public:
  void add(Channels pixel, float weight) {
    Channels const share = pixel * weight;
    plain_ += share;
    visible_ += share * pixel[3];
  }
  /// The alpha can be seen from `least` on.
  Channels mixed(float least) const {
    float const alpha = plain_[3];
    if (alpha < least) return plain_;
    Channels result = visible_ / alpha;
    result[3] = alpha;
    return result;
  }

 private:
  Channels plain_ = {};
  Channels visible_ = {};
};

/// The alpha that all pixels of a row have, or `unequalAlphas`.
constexpr std::int32_t unequalAlphas = -1;
template <typename Sample>
std::int32_t alphaOfAll(Sample const* pixels, int count) {
  Sample const first = pixels[3];
  Sample differences = 0;
  for (int i = 0; i < count; ++i)
    differences |= Sample(pixels[4 * std::ptrdiff_t(i) + 3] ^ first);
  return differences ? unequalAlphas : first;
}

}  // namespace Orvi
