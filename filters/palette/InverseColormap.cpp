#include "filters/palette/InverseColormap.h"

#include <algorithm>
#include <array>
#include <limits>

namespace OrviFilters {

using namespace Orvi;

namespace {

constexpr int cellsPerChannel = 32;

/// The squared distances of a value from the middles of the cells, above a byte left
/// free.
std::array<int, cellsPerChannel> distancesFrom(int value) {
  std::array<int, cellsPerChannel> distances;
  for (int cell = 0; cell < cellsPerChannel; ++cell) {
    int const difference = cell * 8 + 4 - value;
    distances[cell] = difference * difference << 8;
  }
  return distances;
}

}  // namespace

InverseColormap::InverseColormap(RgbColor const* colors, int count)
    : palette_(colors, count), indexOfCell_(numColorCells) {
  if (palette_.size() == 0) return;
  // With the index in the lowest byte, the least number is the first of the nearest.
  std::vector<int> nearest(numColorCells, std::numeric_limits<int>::max());
  for (int index = 0; index < palette_.size(); ++index) {
    RgbColor const color = palette_.data()[index];
    auto const reds = distancesFrom(color.byte(0)), greens = distancesFrom(color.byte(1)),
               blues = distancesFrom(color.byte(2));
    int* cell = nearest.data();
    for (int const red : reds)
      for (int const green : greens)
        for (int const blue : blues) {
          *cell = std::min(*cell, red + green + blue + index);
          ++cell;
        }
  }
  std::ranges::transform(nearest, indexOfCell_.begin(),
                         [](int best) { return std::uint8_t(best); });
}

unsigned char InverseColormap::nearestColor(RgbColor color) const {
  return indexOfCell_[cellOf(color)];
}

unsigned char InverseColormap::indexClosestTo(unsigned char index) const {
  return palette_.nearestTo(palette_[index], index);
}

RgbColor const* InverseColormap::getColors() const { return palette_.data(); }

int InverseColormap::getNumColors() const { return palette_.size(); }

}  // namespace OrviFilters
