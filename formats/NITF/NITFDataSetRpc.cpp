// The data set's rational polynomials. L, P and H are longitude, latitude and height,
// each brought into the range from -1 to 1.

#include <cmath>
#include <numeric>

#include "formats/NITF/NITFDataSet.h"

namespace {

using Coefficients = NITFRPC00BInfo::Coefficients;

// The order of the terms is the order of the coefficients. The slopes in Miss address them by
// index, for example 4 for L * P, 7 for L * L and 14 for L * L * P, so both have to change
// together.
double valueAt(Coefficients const& polynomial, double l, double p, double h) {
  Coefficients const terms = {1,         l,         p,         h,         l * p,
                              l * h,     p * h,     l * l,     p * p,     h * h,
                              l * p * h, l * l * l, l * p * p, l * h * h, l * l * p,
                              p * p * p, p * h * h, l * l * h, p * p * h, h * h * h};
  return std::inner_product(polynomial.begin(), polynomial.end(), terms.begin(), 0.0);
}

/// A polynomial that is 0 where a quotient has the wanted value, at H = 0.
class Miss {
 public:
  // N / D = w holds where N - w * D = 0, so one set of coefficients replaces the quotient. For N =
  // 2L, D = 1 and w = 0.5 this gives -0.5 + 2L, which is 0 at L = 0.25.
  Miss(Coefficients const& numerator, Coefficients const& denominator, double wanted) {
    for (std::size_t i = 0; i < a_.size(); ++i)
      a_[i] = numerator[i] - wanted * denominator[i];
  }

  double at(double l, double p) const { return valueAt(a_, l, p, 0); }
  // The derivative of valueAt by L. Terms with a factor H drop out because at() fixes H at 0.
  double slopeByL(double l, double p) const {
    return a_[1] + a_[4] * p + 2 * a_[7] * l + 3 * a_[11] * l * l + a_[12] * p * p +
           2 * a_[14] * l * p;
  }
  double slopeByP(double l, double p) const {
    return a_[2] + a_[4] * l + 2 * a_[8] * p + 2 * a_[12] * l * p + a_[14] * l * l +
           3 * a_[15] * p * p;
  }

 private:
  Coefficients a_;
};

/// Moves `l` and `p` to where both are 0, by at least one step.
bool findRoot(Miss const& f, Miss const& g, double& l, double& p, double tolerance,
              int maxSteps) {
  int steps = 0;
  do {
    double const fValue = f.at(l, p), fByL = f.slopeByL(l, p), fByP = f.slopeByP(l, p);
    double const gValue = g.at(l, p), gByL = g.slopeByL(l, p), gByP = g.slopeByP(l, p);
    // Newton's method in two unknowns, the 2 x 2 system solved by Cramer's rule. For f = 2l - 0.5
    // and g = 4p - 1 from 0, 0 the determinant is 8 and one step lands on 0.25, 0.25. Values and
    // slopes are all taken before `l` moves, since both corrections belong to the same point.
    double const determinant = fByL * gByP - fByP * gByL;
    l -= (gByP * fValue - fByP * gValue) / determinant;
    p -= (fByL * gValue - gByL * fValue) / determinant;
    // A zero determinant makes `l` and `p` infinite or NaN. The comparisons then fail, and the
    // loop ends at maxSteps with false.
    if (std::abs(f.at(l, p)) <= tolerance && std::abs(g.at(l, p)) <= tolerance)
      return true;
  } while (++steps < maxSteps);
  return false;
}

}  // namespace

// Normalizes the ground point, evaluates both quotients and scales them back to image coordinates.
// With LONG_OFF 10 and LONG_SCALE 0.5, longitude 10.25 becomes l = 0.5. Without `info` the results
// stay untouched.
void NITFDataSet::RPCTransform(NITFRPC00BInfo* info, double longitude, double latitude,
                               double height, double& sample, double& line) const {
  if (!info) return;
  double const l = (longitude - info->LONG_OFF) / info->LONG_SCALE;
  double const p = (latitude - info->LAT_OFF) / info->LAT_SCALE;
  double const h = (height - info->HEIGHT_OFF) / info->HEIGHT_SCALE;
  auto const quotient = [&](Coefficients const& above, Coefficients const& below) {
    return valueAt(above, l, p, h) / valueAt(below, l, p, h);
  };
  sample = quotient(info->SAMP_NUM_COEFF, info->SAMP_DEN_COEFF) * info->SAMP_SCALE +
           info->SAMP_OFF;
  line = quotient(info->LINE_NUM_COEFF, info->LINE_DEN_COEFF) * info->LINE_SCALE +
         info->LINE_OFF;
}

bool NITFDataSet::RPCReverseTransform(NITFRPC00BInfo* info, double sample, double line,
                                      double longitudeGuess, double latitudeGuess,
                                      double& longitude, double& latitude, double& height,
                                      double tolerance, int maxIterations) const {
  // The sign of the tolerance is ignored. It bounds the normalized polynomials of Miss, not a
  // distance in pixels or degrees.
  tolerance = std::abs(tolerance);
  if (!info || tolerance <= 1e-10) return false;
  // The search runs at H = 0, which is this height. It is set before the guess is checked, so it
  // changes even when a guess outside the normalized range is refused.
  height = info->HEIGHT_OFF;
  double l = (longitudeGuess - info->LONG_OFF) / info->LONG_SCALE;
  double p = (latitudeGuess - info->LAT_OFF) / info->LAT_SCALE;
  if (std::abs(l) > 1 || std::abs(p) > 1) return false;

  bool const isFound = findRoot(Miss(info->SAMP_NUM_COEFF, info->SAMP_DEN_COEFF,
                                     (sample - info->SAMP_OFF) / info->SAMP_SCALE),
                                Miss(info->LINE_NUM_COEFF, info->LINE_DEN_COEFF,
                                     (line - info->LINE_OFF) / info->LINE_SCALE),
                                l, p, tolerance, maxIterations);
  // Also written when no root was found, so callers have to go by the return value.
  longitude = l * info->LONG_SCALE + info->LONG_OFF;
  latitude = p * info->LAT_SCALE + info->LAT_OFF;
  return isFound && std::isfinite(longitude) && std::isfinite(latitude);
}

// Looks up the ground point of sample 0.5 and line rows - 1.5, so 998.5 for 1000 rows. The search
// starts from the offsets, which is l = p = 0, and x, y and z change only on success.
bool NITFDataSet::GetInsertionPointFromRPC00B(int frame, double& x, double& y,
                                              double& z) const {
  NITFRPC00BInfo info;
  double longitude = 0, latitude = 0, height = 0;
  if (!ReadRPC00B(frame, &info) || info.SUCCESS != 1 ||
      !RPCReverseTransform(&info, 0.5, getFrame(frame)->getRows() - 1.5, info.LONG_OFF,
                           info.LAT_OFF, longitude, latitude, height, 1e-9, 50))
    return false;
  x = longitude;
  y = latitude;
  z = height;
  return true;
}
