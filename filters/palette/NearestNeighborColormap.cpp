/*
 * Passes both queries to a search of its own palette, and for indexClosestTo hands over the
 * entry's own index too, lest it find itself.
 */
#include "filters/palette/NearestNeighborColormap.h"

namespace OrviFilters {

using namespace Orvi;

NearestNeighborColormap::NearestNeighborColormap(RgbColor const* colors, int count)
    : palette_(colors, count) {}

unsigned char NearestNeighborColormap::nearestColor(RgbColor color) const {
  return palette_.nearestTo(color);
}

unsigned char NearestNeighborColormap::indexClosestTo(unsigned char index) const {
  return palette_.nearestTo(palette_[index], index);
}

}  // namespace OrviFilters
