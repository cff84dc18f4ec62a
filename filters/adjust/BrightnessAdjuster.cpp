/*
 * Turns brightness offsets into lookup tables whenever one is set, so that adjusting pixels later
 * takes just lookups. Channels out of range change nothing and read as 0.
 */
#include "filters/adjust/BrightnessAdjuster.h"

namespace OrviFilters {

using namespace Orvi;

void BrightnessAdjuster::setBrightness(Channel channel, int offset) {
  if (channel < Red || channel > All) return;
  offsets_[channel] = offset;
  // Both offsets are summed before a byte is made: Red -50 with All 60 raises red by 10.
  auto const raisedBy = [&](double own) {
    return tableOf([&](int value) { return value + own + offsets_[All]; });
  };
  tables_ = {raisedBy(offsets_[Red]), raisedBy(offsets_[Green]), raisedBy(offsets_[Blue]),
             raisedBy(0)};
}

int BrightnessAdjuster::brightness(Channel channel) const {
  return channel < Red || channel > All ? 0 : offsets_[channel];
}

bool BrightnessAdjuster::hasAdjustment() const {
  return offsets_ != std::array<int, 4>{};
}

BrightnessAdjuster* BrightnessAdjuster::clone() const {
  return new BrightnessAdjuster(*this);
}

}  // namespace OrviFilters
