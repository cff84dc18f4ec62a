#include "filters/palette/MedianCutQuantize.h"

#include <algorithm>
#include <array>
#include <span>

#include "filters/palette/ColorCell.h"
#include "filters/palette/ReadColors.h"

namespace OrviFilters {

using namespace Orvi;

namespace {

/// Pixels in each cell.
using Histogram = std::vector<std::uint64_t>;

/// A box of cells that hold pixels.
struct Cube {
  std::span<int> cells;
  std::uint64_t count;
  int level;  ///< how many cuts made it
};

/// Of equal ones the last.
int longestChannel(Cube const& cube) {
  int longest = 0, greatest = 0;
  for (int channel = 0; channel < 3; ++channel) {
    auto const valueOf = [channel](int cell) { return lowestOfCell(cell, channel); };
    auto const [low, high] = std::ranges::minmax(cube.cells, {}, valueOf);
    int const range = valueOf(high) - valueOf(low);
    if (range >= greatest) {
      greatest = range;
      longest = channel;
    }
  }
  return longest;
}

/// Leaves the lower half in `cube`, and answers the upper.
Cube split(Cube& cube, Histogram const& histogram) {
  // Ties go by the cell's number, which has the other two channels in their order.
  std::ranges::sort(cube.cells, {}, [channel = longestChannel(cube)](int cell) {
    return lowestOfCell(cell, channel) * numColorCells + cell;
  });
  std::uint64_t sum = 0;
  std::size_t median = 0;
  while (sum < cube.count / 2 && median + 1 < cube.cells.size())
    sum += histogram[cube.cells[median++]];
  Cube const upper{cube.cells.subspan(median), cube.count - sum, cube.level + 1};
  cube = {cube.cells.first(median), sum, upper.level};
  return upper;
}

std::vector<Cube> cut(Cube const& all, Histogram const& histogram, int maxCubes) {
  std::vector<Cube> cubes{all};
  while (int(cubes.size()) < maxCubes) {
    Cube* next = nullptr;
    for (Cube& cube : cubes)
      if (cube.cells.size() > 1 && (!next || cube.level < next->level)) next = &cube;
    if (!next) break;
    cubes.push_back(split(*next, histogram));
  }
  return cubes;
}

RgbColor meanColor(Cube const& cube, Histogram const& histogram) {
  auto const meanOf = [&](int channel) {
    std::uint64_t sum = 0;
    for (int const cell : cube.cells)
      sum += histogram[cell] * lowestOfCell(cell, channel);
    return static_cast<unsigned char>(sum / cube.count);
  };
  RgbColor const mean(meanOf(0), meanOf(1), meanOf(2));
  // Paper stays white, though its cell begins lower.
  return mean == RgbColor(248, 248, 248) ? RgbColor(255, 255, 255) : mean;
}

/// Answers a colour for each cube, and enters its index for the cube's cells.
ColorList makeInverseMap(std::vector<Cube> const& cubes, Histogram const& histogram,
                         std::span<std::uint8_t> indexOfCell) {
  ColorList palette;
  for (Cube const& cube : cubes) {
    for (int const cell : cube.cells) indexOfCell[cell] = std::uint8_t(palette.size());
    palette.append(meanColor(cube, histogram));
  }
  return palette;
}

}  // namespace

MedianCutQuantize::MedianCutQuantize(RowProviderInterface* provider, int maxColors) {
  Histogram histogram(numColorCells);
  readColors(provider, [&](std::span<RgbColor const> row) {
    for (RgbColor const color : row) ++histogram[cellOf(color)];
  });

  std::vector<int> cells;
  std::uint64_t numPixels = 0;
  for (int cell = 0; cell < numColorCells; ++cell) {
    if (histogram[cell] > 0) cells.push_back(cell);
    if (histogram[cell] > histogram[modalCell_]) modalCell_ = cell;
    numPixels += histogram[cell];
  }
  colorCount_ = int(cells.size());
  indexOfCell_.resize(numColorCells);
  if (cells.empty()) return;

  auto const cubes =
      cut({cells, numPixels, 0}, histogram, std::min(maxColors, ColorList::capacity));
  palette_ = makeInverseMap(cubes, histogram, indexOfCell_);
}

unsigned char MedianCutQuantize::quantizeColor(RgbColor color) const {
  return indexOfCell_[cellOf(color)];
}

int MedianCutQuantize::numColors() const { return palette_.size(); }

void MedianCutQuantize::getColors(RgbColor* colors) const {
  std::copy_n(palette_.data(), palette_.size(), colors);
}

int MedianCutQuantize::getColorCount() const { return colorCount_; }

RgbColor MedianCutQuantize::getModalColor() const {
  return {lowestOfCell(modalCell_, 0), lowestOfCell(modalCell_, 1),
          lowestOfCell(modalCell_, 2)};
}

}  // namespace OrviFilters
