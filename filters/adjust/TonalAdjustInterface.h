#pragma once

#include <cstdint>

#include "filters/adjust/ColorAdjustInterface.h"

namespace InternalFilters {

/// A curve between two input levels: below the low one is 0, from the high one on 255. At
/// 0 and 255 they cut nothing.
class TonalAdjustInterface : public OrviFilters::ColorAdjustInterface {
 public:
  enum Channel : std::int32_t { Red, Green, Blue, All };

  virtual void setLevels(int low, int high) = 0;
  virtual void getLevels(int& low, int& high) = 0;
  /// Grey is adjusted whatever the channel.
  virtual void setRgbChannel(Channel channel) = 0;
  virtual Channel rgbChannel() const = 0;
};

}  // namespace InternalFilters
