/*
 * Holds the samples of a neighbourhood and turns them into one value, by a weighted sum or by a
 * median. setSize makes the cells, all abyss at first, and the setters fill them, row after row in
 * one vector. value() leaves the cells as they are, so those that stay the same needn't be set
 * again. A matrix with no size answers 0.
 */
#include "filters/neighborhood/ConvolveMatrix.h"

#include <algorithm>
#include <iterator>
#include <limits>

namespace InternalFilters {

namespace {

struct Kernel {
  int rows, cols, divisor;
  // Room for the largest, 3 x 5 or 5 x 3; a 3 x 3 kernel uses the first 9 and leaves the rest 0.
  int weights[15];
};

// By StockFilter.
constexpr Kernel stockKernels[] = {
    {3, 3, 6, {0, 1, 0, 1, 2, 1, 0, 1, 0}},
    {3, 3, 9, {1, 1, 1, 1, 1, 1, 1, 1, 1}},
    {3, 3, 10, {1, 1, 1, 1, 2, 1, 1, 1, 1}},
    {3, 3, 16, {1, 2, 1, 2, 4, 2, 1, 2, 1}},
    {3, 3, 1, {0, -1, 0, -1, 5, -1, 0, -1, 0}},
    {3, 3, 9, {-1, -1, -1, -1, 8, -1, -1, -1, -1}},
    {3, 3, 1, {1, -2, 1, -2, 5, -2, 1, -2, 1}},
    {3, 3, 1, {0, 0, 0, -1, 1, 0, 0, 0, 0}},
    {3, 3, 1, {0, -1, 0, 0, 1, 0, 0, 0, 0}},
    {3, 3, 1, {-1, 0, 0, 0, 1, 0, 0, 0, 0}},
    {3, 3, 1, {0, 1, 0, 1, -4, 1, 0, 1, 0}},
    {3, 3, 1, {-1, -1, -1, -1, 8, -1, -1, -1, -1}},
    {3, 3, 1, {-1, -1, -1, -1, 9, -1, -1, -1, -1}},
    {3, 3, 1, {1, -2, 1, -2, 4, -2, 1, -2, 1}},
    {3, 3, 1, {1, 1, 1, 1, -2, 1, -1, -1, -1}},
    {3, 3, 1, {1, 1, 1, -1, -2, 1, -1, -1, 1}},
    {3, 3, 1, {-1, 1, 1, -1, -2, 1, -1, 1, 1}},
    {3, 3, 1, {-1, -1, 1, -1, -2, 1, 1, 1, 1}},
    {3, 3, 1, {-1, -1, -1, 1, -2, 1, 1, 1, 1}},
    {3, 3, 1, {1, -1, -1, 1, -2, -1, 1, 1, 1}},
    {3, 3, 1, {1, 1, -1, 1, -2, -1, 1, 1, -1}},
    {3, 3, 1, {1, 1, 1, 1, -2, -1, 1, -1, -1}},
    {3, 3, 9, {1, 1, 1, 1, 1, 1, 1, 1, 1}},
    {5, 3, 1, {-1, 0, 1, -1, 0, 1, -1, 0, 1, -1, 0, 1, -1, 0, 1}},
    {3, 5, 1, {-1, -1, -1, -1, -1, 0, 0, 0, 0, 0, 1, 1, 1, 1, 1}},
};
// The id is the index into the table, so a new kernel needs the same place in the enum, before
// Median.
static_assert(std::size(stockKernels) == ConvolveMatrix::Median);

}  // namespace

ConvolveMatrix::ConvolveMatrix(StockFilter id) : median_(id == Median) {
  if (id < 0 || id >= Median) return;
  Kernel const& kernel = stockKernels[id];
  setWeights(kernel.rows, kernel.cols, kernel.divisor, kernel.weights);
}

ConvolveMatrix::ConvolveMatrix(int rows, int cols, int divisor, int const* weights) {
  if (weights) setWeights(rows, cols, divisor, weights);
}

ConvolveMatrix* ConvolveMatrix::clone() const {
  auto* const copy = new ConvolveMatrix(*this);
  std::ranges::fill(copy->cells_, abyss);
  return copy;
}

int ConvolveMatrix::rows() const { return rows_; }

int ConvolveMatrix::cols() const { return cols_; }

void ConvolveMatrix::setRow(int row, unsigned char const* values) {
  std::copy_n(values, cols_, cells_.begin() + row * cols_);
}

void ConvolveMatrix::setRow(int row, int first, int last, unsigned char const* values) {
  if (first <= last)
    std::copy_n(values, last - first + 1, cells_.begin() + row * cols_ + first);
}

void ConvolveMatrix::setMember(int row, int col, unsigned char value) {
  cells_[row * cols_ + col] = value;
}

void ConvolveMatrix::setToAbyss(int row) {
  std::fill_n(cells_.begin() + row * cols_, cols_, abyss);
}

void ConvolveMatrix::setToAbyss(int row, int col) { cells_[row * cols_ + col] = abyss; }

unsigned char ConvolveMatrix::value() {
  if (median_) {
    sortMedianArray();
    // The samples 10, 20, 30 and 40 give index 3 / 2 = 1, so 20.
    return sorted_.empty() ? 0 : sorted_[(sorted_.size() - 1) / 2];
  }
  std::int64_t sum = 0;
  for (std::size_t i = 0; i < cells_.size(); ++i)
    if (cells_[i] != abyss) sum += std::int64_t(cells_[i]) * weights_[i];
  // Abyss cells add nothing, but the divisor stays: SmoothCross over samples of 100 gives 600 / 6
  // = 100, and 500 / 6 = 83 when a cell of weight 1 is abyss.
  return std::uint8_t(std::clamp<std::int64_t>(sum / divisor_, 0, 255));
}

// Makes every cell abyss again, so it has to come before the samples.
void ConvolveMatrix::setMedianDimensions(int rows, int cols) {
  if (median_) setSize(rows, cols);
}

void ConvolveMatrix::sortMedianArray() {
  sorted_.clear();
  for (std::int16_t const cell : cells_)
    if (cell != abyss) sorted_.push_back(std::uint8_t(cell));
  std::ranges::sort(sorted_);
}

void ConvolveMatrix::setSize(int rows, int cols) {
  // Dividing keeps the test itself from overflowing. A size that is refused becomes 0 x 0.
  if (rows < 1 || cols < 1 || rows > std::numeric_limits<int>::max() / cols)
    rows = cols = 0;
  cells_.assign(std::size_t(rows) * cols, abyss);
  rows_ = rows;
  cols_ = cols;
}

// setSize comes first because the number of cells says how many weights are read: rows * cols, or
// none after a refused size.
void ConvolveMatrix::setWeights(int rows, int cols, int divisor, int const* weights) {
  setSize(rows, cols);
  divisor_ = divisor == 0 ? 1 : divisor;
  weights_.assign(weights, weights + cells_.size());
}

}  // namespace InternalFilters
