#pragma once

#include <Imath/half.h>

namespace Orvi {

/// log(x f + 1) / f, which bends bright values down.
float knee(double x, double f);
/// The factor f for which knee(x, f) is y.
float findKneeF(float x, float y);
/// Brings a display value to a byte; the fraction decides how many pixels of a 4 x 4
/// block get the upper one.
unsigned char dither(float value, int x, int y);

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
