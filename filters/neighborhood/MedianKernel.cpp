#include "filters/neighborhood/RowKernel.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <vector>

namespace InternalFilters {

namespace {

using Rows = RowKernel::Rows;

/// Puts the lesser value of two cells into the first.
struct Exchange {
  int low, high;
};

/// An odd-even merge sort, without the exchanges that can't reach the cell `wanted`.
std::vector<Exchange> selectionNetwork(int numCells, int wanted) {
  std::vector<Exchange> all;
  for (int merged = 1; merged < numCells; merged *= 2)
    for (int apart = merged; apart > 0; apart /= 2)
      for (int first = apart % merged; first + apart < numCells; first += 2 * apart)
        for (int i = first; i < std::min(first + apart, numCells - apart); ++i)
          if (i / (2 * merged) == (i + apart) / (2 * merged))
            all.push_back({i, i + apart});

  std::vector<Exchange> network;
  std::vector<bool> matters(numCells);
  matters[wanted] = true;
  for (auto step = all.rbegin(); step != all.rend(); ++step) {
    if (!matters[step->low] && !matters[step->high]) continue;
    matters[step->low] = matters[step->high] = true;
    network.push_back(*step);
  }
  std::ranges::reverse(network);
  return network;
}

/// The samples of a neighbourhood that moves along the row.
class RunningMedian {
 public:
  explicit RunningMedian(int rank) : rank_(rank) {}

  /// Adds a column with 1, and takes it away with -1.
  void count(Rows rows, int x, int change) {
    int below = 0;
    for (std::uint8_t const* const row : rows) {
      counts_[row[x]] += change;
      below += row[x] < median_;
    }
    below_ += change * below;
  }

  std::uint8_t median() {
    while (below_ > rank_) below_ -= counts_[--median_];
    while (below_ + counts_[median_] <= rank_) below_ += counts_[median_++];
    return std::uint8_t(median_);
  }

 private:
  std::array<int, 256> counts_{};
  int rank_;  // how many samples of all lie before the median
  int median_ = 0;
  int below_ = 0;  // samples less than median_
};

class MedianKernel : public RowKernel {
 public:
  MedianKernel(int rows, int cols, int width)
      : left_(cols / 2),
        right_(cols - 1 - cols / 2),
        width_(width),
        rank_((rows * cols - 1) / 2) {
    if (rows * cols > mostNetworkCells || width < cols) return;
    network_ = selectionNetwork(rows * cols, rank_);
    cells_.resize(rows * cols);
  }

  void apply(Rows rows, std::uint8_t* out) override {
    if (cells_.empty()) return byHistogram(rows, 0, width_, out);
    int const end = width_ - right_;
    byHistogram(rows, 0, left_, out);
    for (int x = left_; x < end; x += std::min(lanes, end - x))
      byNetwork(rows, x, std::min(lanes, end - x), out);
    byHistogram(rows, end, width_, out);
  }

 private:
  /// Beyond this the histogram is faster.
  static constexpr int mostNetworkCells = 64;
  static constexpr int lanes = 256;
  /// One cell of the neighbourhoods of pixels side by side.
  struct alignas(16) Cell {
    std::uint8_t samples[lanes];
  };

  static void exchange(std::uint8_t* __restrict low, std::uint8_t* __restrict high) {
    for (int i = 0; i < lanes; ++i) {
      std::uint8_t const a = low[i], b = high[i];
      low[i] = a < b ? a : b;
      high[i] = a > b ? a : b;
    }
  }

  /// For pixels that have all their columns.
  void byNetwork(Rows rows, int x, int count, std::uint8_t* out) {
    Cell* const cells = cells_.data();
    Cell* next = cells;
    for (std::uint8_t const* const row : rows)
      for (int shift = -left_; shift <= right_; ++shift)
        std::memcpy(next++->samples, row + x + shift, count);
    for (auto const [low, high] : network_)
      exchange(cells[low].samples, cells[high].samples);
    std::memcpy(out + x, cells[rank_].samples, count);
  }

  void byHistogram(Rows rows, std::int64_t first, std::int64_t end,
                   std::uint8_t* out) const {
    if (first == end) return;
    RunningMedian samples(rank_);
    auto const count = [&](std::int64_t x, int change) {
      samples.count(rows, int(std::clamp<std::int64_t>(x, 0, width_ - 1)), change);
    };
    for (std::int64_t x = first - left_; x < first + right_; ++x) count(x, 1);
    for (std::int64_t x = first; x < end; ++x) {
      count(x + right_, 1);
      out[x] = samples.median();
      count(x - left_, -1);
    }
  }

  int left_;  // columns on each side of the pixel
  int right_;
  int width_;
  int rank_;
  std::vector<Exchange> network_;
  std::vector<Cell> cells_;
};

}  // namespace

std::unique_ptr<RowKernel> newMedianKernel(ConvolveMatrix const& matrix, int width) {
  return std::make_unique<MedianKernel>(matrix.rows(), matrix.cols(), width);
}

}  // namespace InternalFilters
