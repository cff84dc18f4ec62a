#pragma once

#include <memory>

#include "core/base/Resample.h"
#include "core/transform/Resampler.h"

namespace Orvi {

class TriangleResampler : public Resampler {
 public:
  using Resampler::Resampler;
  ~TriangleResampler() override;
  double width() const override;
  double filter(double distance) const override;
};

class CubicResampler : public Resampler {
 public:
  using Resampler::Resampler;
  ~CubicResampler() override;
  double width() const override;
  double filter(double distance) const override;
};

class BellResampler : public Resampler {
 public:
  using Resampler::Resampler;
  ~BellResampler() override;
  double width() const override;
  double filter(double distance) const override;
};

class BSplineResampler : public Resampler {
 public:
  using Resampler::Resampler;
  ~BSplineResampler() override;
  double width() const override;
  double filter(double distance) const override;
};

class Lanczos3Resampler : public Resampler {
 public:
  using Resampler::Resampler;
  ~Lanczos3Resampler() override;
  double width() const override;
  double filter(double distance) const override;
};

/// Mitchell and Netravali's cubic with B = C = 1/3.
class MitchellResampler : public Resampler {
 public:
  using Resampler::Resampler;
  ~MitchellResampler() override;
  double width() const override;
  double filter(double distance) const override;
};

/// Wide and heavy (its weights sum to about 1.5), so that thin lines of bitonal images
/// stay dark.
class FlatResampler : public Resampler {
 public:
  using Resampler::Resampler;
  ~FlatResampler() override;
  double width() const override;
  double filter(double distance) const override;
};

/// The kernel of a type from Triangle to Mitchell; null for any other.
std::unique_ptr<Resampler> newResampleKernel(Resample::FilterTypes type,
                                             double threshold);

/// For resamplers without a kernel: they are not valid and have no rows.
[[noreturn]] void refuseRows();

}  // namespace Orvi
