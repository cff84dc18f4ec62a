#pragma once

#include "filters/adjust/TableAdjuster.h"
#include "filters/adjust/TonalAdjustInterface.h"

namespace InternalFilters {

/// Levels and channel of the tonal adjusters, which differ in their curve.
class TonalAdjuster : public OrviFilters::TableAdjuster<TonalAdjustInterface> {
 public:
  /// Leaves colours with blue in the lowest byte as they are.
  void adjustColor(Orvi::ImagePixel in, Orvi::ImagePixel& out) const override;
  void setLevels(int low, int high) override;
  void getLevels(int& low, int& high) override;
  void setRgbChannel(Channel channel) override;
  Channel rgbChannel() const override;

  /// What becomes of a value from 0 to 255.
  unsigned char functionValue(int value) const;

 protected:
  void rebuild();
  bool hasLevels() const { return low_ != 0 || high_ != 255; }
  OrviFilters::ByteTable cutAtLevels(OrviFilters::ByteTable const& curve) const;

  int low_ = 0;
  int high_ = 255;

 private:
  virtual OrviFilters::ByteTable makeTable() const = 0;

  Channel channel_ = All;
};

}  // namespace InternalFilters
