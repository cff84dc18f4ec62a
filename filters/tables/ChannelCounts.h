#pragma once

#include "core/model/RgbColor.h"

namespace InternalFilters {

/// The client's histograms of colours, 256 counters each. That of grey may be missing.
struct ChannelCounts {
  void count(Orvi::RgbColor color) const {
    ++red[color.byte(0)];
    ++green[color.byte(1)];
    ++blue[color.byte(2)];
    if (gray) ++gray[color.gray()];
  }

  unsigned int* red;
  unsigned int* green;
  unsigned int* blue;
  unsigned int* gray;
};

}  // namespace InternalFilters
