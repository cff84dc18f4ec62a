#pragma once

#include <Imath/half.h>

namespace Orvi {

/// log(x f + 1) / f, which bends bright values down.
float knee(double x, double f);
/// The factor f for which knee(x, f) is y.
float findKneeF(float x, float y);

/// Brings a display value to a byte; the fraction decides how many pixels of a 4 x 4
/// block get the upper one.
inline unsigned char dither(float value, int x, int y) {
  constexpr float matrix[4][4] = {{0.0f, 0.5f, 0.125f, 0.625f},
                                  {0.75f, 0.25f, 0.875f, 0.375f},
                                  {0.1875f, 0.6875f, 0.0625f, 0.5625f},
                                  {0.9375f, 0.4375f, 0.8125f, 0.3125f}};
  return static_cast<unsigned char>(int(value + matrix[y & 3][x & 3]));
}

/// The tone map: from scene light to display values of 0 to 255.
class Gamma {
 public:
  Gamma(float exposure, float defog, float kneeLow, float kneeHigh);
  float operator()(half light) const;

 private:
  float multiplier_;
  float defog_;
  float kneeLow_;
  float kneeFactor_;
};

}  // namespace Orvi
