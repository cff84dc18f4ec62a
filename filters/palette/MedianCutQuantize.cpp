/*
 * Chooses a palette from a histogram of coarse colour cells, and sends each occupied cell to the
 * entry nearest to the mean of its pixels. The constructor does the work: it counts the rows,
 * lists the occupied cells, has cut() halve that list into boxes and appends the mean of each box.
 * The boxes are spans over the one list, so splitting only reorders it in place. After that,
 * quantizeColor is a table lookup.
 */
#include "filters/palette/MedianCutQuantize.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

#include "filters/palette/ColorCell.h"
#include "filters/palette/ReadColors.h"

namespace OrviFilters {

using namespace Orvi;

namespace {

/// The pixels of a cell, or of several.
struct Pixels {
  void add(RgbColor color) {
    ++count;
    for (int channel = 0; channel < 3; ++channel) sums[channel] += color.byte(channel);
  }
  void add(Pixels const& more) {
    count += more.count;
    for (int channel = 0; channel < 3; ++channel) sums[channel] += more.sums[channel];
  }
  // Rounds to the nearest: a sum of 5 over 2 pixels gives (5 + 1) / 2 = 3. The count must not be
  // 0.
  RgbColor mean() const {
    auto const meanOf = [&](int channel) {
      return static_cast<unsigned char>((sums[channel] + count / 2) / count);
    };
    return {meanOf(0), meanOf(1), meanOf(2)};
  }

  std::uint64_t count = 0;
  std::array<std::uint64_t, 3> sums{};
};

/// By cell.
using Histogram = std::vector<Pixels>;

/// A box of cells that hold pixels.
struct Cube {
  Cube(std::span<int> theCells, Histogram const& histogram) : cells(theCells) {
    for (int const cell : cells) pixels.add(histogram[cell]);
    int longest = 0;
    for (int channel = 0; channel < 3; ++channel) {
      auto const valueOf = [channel](int cell) { return lowestOfCell(cell, channel); };
      auto const [low, high] = std::ranges::minmax(cells, {}, valueOf);
      int const side = valueOf(high) - valueOf(low);
      if (side < longest) continue;
      longest = side;
      longestChannel = channel;
    }
    // The side counts squared, the pixels only by their root: side 16 with 100 pixels gives 2560,
    // side 8 with 900 only 1920.
    spread = longest * longest * std::sqrt(double(pixels.count));
  }

  std::span<int> cells;
  Pixels pixels;
  int longestChannel = 0;  ///< of equal ones the last
  double spread;           ///< 0 for a single cell
};

/// Leaves the lower half in `cube`, and answers the upper.
Cube split(Cube& cube, Histogram const& histogram) {
  // Ties go by the cell's number, which has the other two channels in their order.
  std::ranges::sort(cube.cells, {}, [channel = cube.longestChannel](int cell) {
    return lowestOfCell(cell, channel) * numColorCells + cell;
  });
  std::uint64_t sum = 0;
  std::size_t median = 0;
  // Given two cells or more, each half gets at least one: the first is always taken, as half the
  // count is 1 or more, and the last never is. Counts of 1, 1 and 6 stop at median 2, with 2
  // pixels below and 6 above.
  while (sum < cube.pixels.count / 2 && median + 1 < cube.cells.size())
    sum += histogram[cube.cells[median++]].count;
  // Has to come before the assignment, which shortens the span that this one is taken from.
  Cube const upper(cube.cells.subspan(median), histogram);
  cube = Cube(cube.cells.first(median), histogram);
  return upper;
}

std::vector<Cube> cut(std::span<int> cells, Histogram const& histogram, int maxCubes) {
  std::vector<Cube> cubes{{cells, histogram}};
  while (int(cubes.size()) < maxCubes) {
    auto const widest = std::ranges::max_element(cubes, {}, &Cube::spread);
    // The widest is a single cell, so none can be split, and the palette stays smaller than
    // allowed.
    if (widest->spread == 0) break;
    // split is done with its reference before push_back can move the cubes.
    cubes.push_back(split(*widest, histogram));
  }
  return cubes;
}

}  // namespace

MedianCutQuantize::MedianCutQuantize(RowProviderInterface* provider, int maxColors) {
  Histogram histogram(numColorCells);
  readColors(provider, [&](std::span<RgbColor const> row) {
    for (RgbColor const color : row) histogram[cellOf(color)].add(color);
  });

  std::vector<int> cells;
  for (int cell = 0; cell < numColorCells; ++cell)
    if (histogram[cell].count > 0) cells.push_back(cell);
  colorCount_ = int(cells.size());
  indexOfCell_.resize(numColorCells);
  if (cells.empty()) return;

  // Of equally full cells the first wins.
  modalColor_ = std::ranges::max_element(histogram, {}, &Pixels::count)->mean();
  for (Cube const& cube : cut(cells, histogram, std::min(maxColors, ColorList::capacity)))
    palette_.append(cube.pixels.mean());
  // A neighbouring cube's colour can be nearer, and orange doesn't become green.
  for (int const cell : cells)
    indexOfCell_[cell] = palette_.nearestTo(histogram[cell].mean());
}

unsigned char MedianCutQuantize::quantizeColor(RgbColor color) const {
  return indexOfCell_[cellOf(color)];
}

int MedianCutQuantize::numColors() const { return palette_.size(); }

void MedianCutQuantize::getColors(RgbColor* colors) const {
  std::copy_n(palette_.data(), palette_.size(), colors);
}

int MedianCutQuantize::getColorCount() const { return colorCount_; }

RgbColor MedianCutQuantize::getModalColor() const { return modalColor_; }

}  // namespace OrviFilters
