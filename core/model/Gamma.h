#pragma once

#include <Imath/half.h>

namespace Orvi {

/// log(x f + 1) / f, which bends bright values down.
float knee(double x, double f);
/// The factor f for which knee(x, f) is y.
float findKneeF(float x, float y);

/// By how many sixteenths a pixel of a 4 x 4 block is raised, by row and column.
inline constexpr unsigned char ditherSixteenths[4][4] = {
    {0, 8, 2, 10}, {12, 4, 14, 6}, {3, 11, 1, 9}, {15, 7, 13, 5}};

/// Brings a display value to a byte; the fraction decides how many pixels of a block get
/// the upper one.
inline unsigned char dither(float value, int x, int y) {
  return static_cast<unsigned char>(
      int(value + float(ditherSixteenths[y & 3][x & 3]) / 16));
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
