/*
 * Computes how much a source sample counts by its distance from the point being resampled, and
 * creates a kernel by filter type. Each curve works on the absolute distance, so it is symmetric,
 * and answers 0 outside its range. The scale is unknown here: whoever widens a kernel for
 * shrinking divides the distance first.
 */
#include "core/transform/ResampleKernels.h"

#include <cmath>
#include <numbers>

#include "core/pipeline/ImageFilterException.h"

namespace Orvi {

namespace {

double sinc(double x) {
  // The limit at 0, where the quotient below would be 0 / 0.
  if (x == 0) return 1;
  x *= std::numbers::pi;
  return std::sin(x) / x;
}

}  // namespace

TriangleResampler::~TriangleResampler() = default;
double TriangleResampler::width() const { return 1.0; }
double TriangleResampler::filter(double distance) const {
  double const t = std::abs(distance);
  // Linear interpolation: neighbours at 0.25 and 0.75 get 0.75 and 0.25, which sum to 1.
  return t < 1 ? 1 - t : 0;
}

CubicResampler::~CubicResampler() = default;
double CubicResampler::width() const { return 1.0; }
double CubicResampler::filter(double distance) const {
  double const t = std::abs(distance);
  // Flat at both ends and nowhere negative, so mixing doesn't overshoot: 0.25 gives 0.84375 and
  // 0.75 gives 0.15625.
  return t < 1 ? 2 * t * t * t - 3 * t * t + 1 : 0;
}

BellResampler::~BellResampler() = default;
double BellResampler::width() const { return 1.5; }
double BellResampler::filter(double distance) const {
  double const t = std::abs(distance);
  if (t < 0.5) return 0.75 - t * t;
  if (t < 1.5) return (t - 1.5) * (t - 1.5) / 2;
  return 0;
}

BSplineResampler::~BSplineResampler() = default;
double BSplineResampler::width() const { return 2.0; }
double BSplineResampler::filter(double distance) const {
  double const t = std::abs(distance);
  // Both pieces give 1/6 at 1. A sample right at the centre weighs just 2/3, so this blurs even
  // without scaling.
  if (t < 1) return t * t * t / 2 - t * t + 2.0 / 3;
  if (t < 2) return (2 - t) * (2 - t) * (2 - t) / 6;
  return 0;
}

Lanczos3Resampler::~Lanczos3Resampler() = default;
double Lanczos3Resampler::width() const { return 3.0; }
double Lanczos3Resampler::filter(double distance) const {
  double const t = std::abs(distance);
  // Negative between 1 and 2, so mixed values can leave the range of their inputs.
  return t < 3 ? sinc(t) * sinc(t / 3) : 0;
}

MitchellResampler::~MitchellResampler() = default;
double MitchellResampler::width() const { return 2.0; }
double MitchellResampler::filter(double distance) const {
  double const t = std::abs(distance);
  if (t < 1) return (7 * t * t * t - 12 * t * t + 16.0 / 3) / 6;
  if (t < 2) return (-7.0 / 3 * t * t * t + 12 * t * t - 20 * t + 32.0 / 3) / 6;
  return 0;
}

FlatResampler::~FlatResampler() = default;
double FlatResampler::width() const { return 1.5; }
double FlatResampler::filter(double distance) const {
  double const t = std::abs(distance);
  // Distances t and 1 - t together weigh 1.5; `balance` leaves that sum alone.
  return t < 1 ? 1.25 - t : 0;
}

std::unique_ptr<Resampler> newResampleKernel(Resample::FilterTypes type,
                                             double threshold) {
  switch (type) {
    case Resample::Triangle:
      return std::make_unique<TriangleResampler>(threshold);
    case Resample::Cubic:
      return std::make_unique<CubicResampler>(threshold);
    case Resample::Bell:
      return std::make_unique<BellResampler>(threshold);
    case Resample::BSpline:
      return std::make_unique<BSplineResampler>(threshold);
    case Resample::Lanczos3:
      return std::make_unique<Lanczos3Resampler>(threshold);
    case Resample::Mitchell:
      return std::make_unique<MitchellResampler>(threshold);
    default:
      return nullptr;
  }
}

void refuseRows() {
  // Thrown as a pointer, so a handler has to catch a pointer too.
  throw new ImageFilterException(AsciiStringBuffer("Init has not been called"),
                                 ImageFilterException::NotInitialized);
}

}  // namespace Orvi
