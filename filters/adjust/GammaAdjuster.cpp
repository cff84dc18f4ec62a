/*
 * Builds a gamma curve between two levels as a table, which is made anew when gamma or a level
 * changes.
 */
#include "filters/adjust/GammaAdjuster.h"

#include <cmath>

namespace InternalFilters {

using namespace Orvi;
using namespace OrviFilters;

void GammaAdjuster::setGamma(double const& gamma) {
  gamma_ = gamma;
  rebuild();
}

double GammaAdjuster::gamma() const { return gamma_; }

bool GammaAdjuster::hasAdjustment() const { return hasLevels() || gamma_ != 1; }

GammaAdjuster* GammaAdjuster::clone() const { return new GammaAdjuster(*this); }

ByteTable GammaAdjuster::makeTable() const {
  return tableOf([&](double value) {
    // Equal levels make this 0 / 0 at the level, which counts as 0.
    double const share = (value - low_) / (double(high_) - low_);
    // With levels 50 and 150 and gamma 2, input 100 has share 0.5 and gives about 180.8. The min
    // keeps the base finite when equal levels make the share infinite.
    return std::pow(share > 0 ? std::min(share, 255.0) : 0, 1 / gamma_) * 255 + 0.5;
  });
}

}  // namespace InternalFilters
