#include "core/model/Gamma.h"

#include <algorithm>
#include <cmath>

namespace Orvi {

float knee(double x, double f) { return float(std::log(x * f + 1.0) / f); }

float findKneeF(float x, float y) {
  float low = 0.0f, high = 1.0f;
  while (knee(x, high) > y) {
    low = high;
    high *= 2.0f;
  }
  for (int round = 0; round < 30; ++round) {
    float const middle = (low + high) * 0.5f;
    (knee(x, middle) < y ? high : low) = middle;
  }
  return (low + high) * 0.5f;
}

Gamma::Gamma(float exposure, float defog, float kneeLow, float kneeHigh)
    : multiplier_(float(std::exp2(double(exposure) + 2.47393))),
      defog_(defog),
      kneeLow_(float(std::exp2(double(kneeLow)))),
      // The high knee is to come out at 2 to the power 3.5.
      kneeFactor_(findKneeF(float(std::exp2(double(kneeHigh))) - kneeLow_,
                            11.313708f - kneeLow_)) {}

float Gamma::operator()(half light) const {
  float x = std::max(0.0f, float(light) - defog_) * multiplier_;
  if (x > kneeLow_) x = kneeLow_ + knee(x - kneeLow_, kneeFactor_);
  // 84.66 is what a value of 1 after exposure comes out at.
  return std::clamp(std::pow(x, 0.4545f) * 84.66f, 0.0f, 255.0f);
}

}  // namespace Orvi
