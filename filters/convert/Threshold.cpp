/*
 * Decides black or white for the greys once, in a table, so that a row needs only lookups.
 */
#include "filters/convert/Threshold.h"

#include "core/model/RgbGrayModel.h"
#include "filters/convert/MapSpans.h"

namespace OrviFilters {

using namespace Orvi;

// A threshold of 100 leaves 100 black and makes 101 white, hence the + 1; 255 leaves nothing
// white.
Threshold::Threshold(RowProviderInterface* input, unsigned char threshold)
    : BitonalizingFilter(threshold + 1) {
  if (!connectInput(input, RgbGrayModel())) return;
  startBitonal();
  decisions_ = tableOf([&](int gray) {
    return gray > threshold && !isTransparent(std::uint8_t(gray)) ? 255 : 0;
  });
}

void Threshold::decide(std::uint8_t* grays) { mapSpans(*input(0), grays, decisions_, 0); }

}  // namespace OrviFilters
