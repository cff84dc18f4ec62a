/*
 * Shrinks an image by taking the mean of blocks of input pixels. Each call of getNextRow() lets
 * addRows() sum weighted input rows in 16-bit integers, then addColumns() sum those along the row
 * as floats, and divides by the covered area. Output rows have to be taken in order: an input row
 * cut by a border stays in inputRow_ for the next block.
 */
#include "core/transform/BlockMean.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "core/transform/VisibleColors.h"

namespace Orvi {

namespace {

/// Pixels are read with what follows them.
constexpr int roomBehindRow = 16;

float pixelAt(std::uint16_t const* sums, int x, float) { return sums[x]; }

/// All at once, which compilers don't make of one channel after the other.
Channels pixelAt(std::uint16_t const* sums, int x, Channels) {
  using Eight = std::uint16_t __attribute__((vector_size(16)));
  using Four = std::int32_t __attribute__((vector_size(16)));
  Eight channels;
  std::memcpy(&channels, sums + 4 * std::ptrdiff_t(x), sizeof channels);
  // Zeros between the lower four channels make each a 32-bit integer where the low byte comes
  // first. The upper four belong to what follows the pixel and are dropped.
  auto const widened =
      __builtin_shufflevector(channels, Eight{}, 0, 8, 1, 9, 2, 10, 3, 11);
  return __builtin_convertvector(std::bit_cast<Four>(widened), Channels);
}

}  // namespace

BlockMean::BlockMean(RowProviderInterface* input, Size const& size,
                     DataModel const& model) {
  connectAs(input, model);
  init(size);
  Size const from = input->size();
  for (int i = 1; i <= size.width; ++i) {
    double const end = double(from.width) * i / size.width;
    // From 10 columns to 4 the blocks end at 2.5, 5, 7.5 and 10, kept as {2, 0.5}, {5, 0}, {7,
    // 0.5} and {10, 0}.
    columns_.push_back({int(end), float(end - int(end))});
  }
  // From 1000 rows to 300 an input row has 257 * 300 / 1000 = 77 parts, and an output row takes
  // 256 or 257 of them. 257 * 255 is 65535, which just fits a 16-bit sum.
  parts_ = int(std::int64_t(most) * size.height / from.height);
  inputRow_.setSize(input->bytesPerRow());
  rowSums_.resize(std::size_t(inputRow_.numBytes()) + roomBehindRow);
  int const bytes = DataModel::bitsPerPixel(model.bitsPerPixel()) / 8;
  sums_.resize(bytes * columns_.size());
}

int BlockMean::rowsRemaining() { return size().height - rowsDone_; }

int BlockMean::addRows() {
  std::int64_t const height = std::int64_t(parts_) * input(0)->size().height;
  std::int64_t const begin = height * rowsDone_ / size().height;
  std::int64_t const end = height * ++rowsDone_ / size().height;
  std::fill(rowSums_.begin(), rowSums_.end(), 0);
  for (std::int64_t at = begin; at < end;) {
    int const done = int(at % parts_);
    // A row whose first parts went to the block before is still in inputRow_; reading here again
    // would lose its rest.
    if (done == 0) input(0)->getNextRow(inputRow_);
    int const weight = int(std::min<std::int64_t>(parts_ - done, end - at));
    at += weight;
    unsigned char const* const samples = inputRow_.dataPtr();
    std::uint16_t* const sums = rowSums_.data();
    int const count = inputRow_.numBytes();
    for (int i = 0; i < count; ++i) sums[i] += std::uint16_t(samples[i] * weight);
  }
  return int(end - begin);
}

template <typename Pixel>
void BlockMean::addColumns() {
  std::uint16_t const* const rows = rowSums_.data();
  float* out = sums_.data();
  int x = 0;
  Pixel sum = {};
  for (End const& end : columns_) {
    for (; x < end.pixel; ++x) sum += pixelAt(rows, x, sum);
    // The last block ends at the row's width, so this reads one pixel behind the row, with a share
    // of 0. That is what the room in rowSums_ is for.
    Pixel const last = pixelAt(rows, x++, sum), share = last * end.share;
    sum += share;
    std::memcpy(out, &sum, sizeof sum);
    out += sizeof sum / sizeof *out;
    // The rest of the border pixel opens the next block: with an end at 2.5, half of pixel 2 goes
    // to each side.
    sum = last - share;
  }
}

void BlockMean::getNextRow(DataBuffer& row) {
  int const weight = addRows();
  if (sums_.size() == columns_.size())
    addColumns<float>();
  else
    addColumns<Channels>();
  clearPadding(row);
  double const columns = double(input(0)->size().width) / size().width;
  // The covered area, in parts times input columns. Adding 0.5 below rounds the mean, as the cast
  // cuts off.
  float const factor = float(1 / (weight * columns));
  float const* const sums = sums_.data();
  unsigned char* const means = row.dataPtr();
  std::size_t const count = sums_.size();
  for (std::size_t i = 0; i < count; ++i)
    means[i] = (unsigned char)(int(sums[i] * factor + 0.5f));
}

}  // namespace Orvi
