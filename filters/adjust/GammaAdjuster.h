#pragma once

#include "filters/adjust/TonalAdjuster.h"

namespace InternalFilters {

/// Stretches the values between the levels over 0..255, to the power of 1 / gamma.
class GammaAdjuster : public TonalAdjuster {
 public:
  void setGamma(double const& gamma);
  double gamma() const;

  bool hasAdjustment() const override;
  GammaAdjuster* clone() const override;

 private:
  OrviFilters::ByteTable makeTable() const override;

  double gamma_ = 1;
};

}  // namespace InternalFilters
