/*
 * Turns contrast settings into lookup tables each time one is set. Grey follows the contrast of
 * all channels and ignores the single ones.
 */
#include "filters/adjust/ContrastAdjuster.h"

#include <cmath>
#include <numbers>

namespace OrviFilters {

using namespace Orvi;

namespace {

ByteTable setupTable(double contrast) {
  using std::numbers::pi;
  if (contrast == 0) return identityTable;
  // The formula below would divide by a cosine of about 0 here, so the flat line is made directly.
  if (contrast == -100) return tableOf([](int) { return 127; });
  // At 50 the angle is 67.5 degrees and halfWidth about 52.8: inputs up to 74 give 0, those from
  // 180 give 255.
  double const degrees = contrast / 100 * 45 + 45;
  double const halfLength = 255 / std::cos((90 - degrees) * pi / 180) * 0.5;
  double const halfWidth = std::cos(degrees * pi / 180) * halfLength;
  double const low = 127.5 - halfWidth, high = halfWidth + 127.5;
  return tableOf([&](int value) -> double {
    if (value <= std::floor(low)) return 0;
    if (value >= std::floor(high)) return 255;
    return (value - low) * -255 / (low - high);
  });
}

}  // namespace

void ContrastAdjuster::setContrast(Channel channel, double const& contrast) {
  if (channel < Red || channel > All) return;
  contrasts_[channel] = contrast;
  // The single contrasts stay stored, so they count again once All returns to 0.
  if (contrasts_[All] != 0)
    tables_ = ColorTables::forChannel(All, setupTable(contrasts_[All]));
  else
    tables_ = {setupTable(contrasts_[Red]), setupTable(contrasts_[Green]),
               setupTable(contrasts_[Blue]), identityTable};
}

double ContrastAdjuster::contrast(Channel channel) const {
  return channel < Red || channel > All ? 0 : contrasts_[channel];
}

bool ContrastAdjuster::hasAdjustment() const {
  return contrasts_ != std::array<double, 4>{};
}

ContrastAdjuster* ContrastAdjuster::clone() const { return new ContrastAdjuster(*this); }

}  // namespace OrviFilters
