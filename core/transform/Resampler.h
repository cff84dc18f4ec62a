#pragma once

#include "core/transform/Contributer.h"

namespace Orvi {

/// A reconstruction kernel: the weight of a source sample by its distance.
class Resampler {
 public:
  explicit Resampler(double threshold) : threshold_(threshold) {}
  Resampler(Resampler const&) = delete;
  Resampler& operator=(Resampler const&) = delete;
  virtual ~Resampler();

  /// The support radius: `filter` is 0 from there on.
  virtual double width() const = 0;
  virtual double filter(double distance) const = 0;

  /// Fills `lists`, one for each output column, and `pool`, into which they point. The
  /// pool needs room for 2 * int(h + 1) + 1 contributors a column, h being `width`,
  /// divided by `scale` when that is below 1. `scale` is outputLength / inputLength.
  virtual void setColumns(double const& scale, int inputLength, int outputLength,
                          ContributerList* lists, Contributer* pool) const;
  virtual double threshold() const;

 private:
  double threshold_;
};

}  // namespace Orvi
