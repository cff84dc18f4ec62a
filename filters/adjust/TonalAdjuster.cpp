/*
 * Keeps levels and channel for the tonal curves. New levels make rebuild ask the subclass for its
 * curve through makeTable, and the result is spread over the tables of the chosen channel.
 */
#include "filters/adjust/TonalAdjuster.h"

namespace InternalFilters {

using namespace Orvi;
using namespace OrviFilters;

void TonalAdjuster::adjustColor(ImagePixel in, ImagePixel& out) const {
  out = in.pixelType == DataModelAttributes::PixelBgr ? in : tables_.map(in);
}

void TonalAdjuster::setLevels(int low, int high) {
  low_ = low;
  high_ = high;
  rebuild();
}

void TonalAdjuster::getLevels(int& low, int& high) {
  low = low_;
  high = high_;
}

void TonalAdjuster::setRgbChannel(Channel channel) {
  channel_ = channel;
  // The grey table holds the curve whatever the channel, so makeTable needn't run again.
  tables_ = ColorTables::forChannel(channel_, tables_.gray);
}

TonalAdjuster::Channel TonalAdjuster::rgbChannel() const { return channel_; }

unsigned char TonalAdjuster::functionValue(int value) const {
  return tables_.gray[toByte(value)];
}

void TonalAdjuster::rebuild() {
  tables_ = ColorTables::forChannel(channel_, makeTable());
}

ByteTable TonalAdjuster::cutAtLevels(ByteTable const& curve) const {
  return tableOf([&](int value) {
    // With levels 20 and 200, input 19 gives 0, 199 follows the curve and 200 gives 255.
    return value < low_ ? 0 : value < high_ || high_ == 255 ? curve[value] : 255;
  });
}

}  // namespace InternalFilters
