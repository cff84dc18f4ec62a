#pragma once

#include "filters/adjust/ColorAdjustInterface.h"
#include "filters/common/ByteTable.h"

namespace OrviFilters {

/// An adjuster that turns its settings into tables whenever they change.
template <typename Interface>
class TableAdjuster : public Interface {
 public:
  void adjustColor(Orvi::ImagePixel in, Orvi::ImagePixel& out) const override {
    out = tables_.map(in);
  }
  void adjustColors(int count, Orvi::RgbColor* colors) const override {
    tables_.map(colors, count);
  }
  void adjustColors(int count, unsigned char* grays) const override {
    mapBytes(tables_.gray, grays, count);
  }

 protected:
  ColorTables tables_;
};

}  // namespace OrviFilters
