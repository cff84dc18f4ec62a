#include "core/transform/BitonalResamplers.h"

#include <Imath/half.h>

#include <algorithm>
#include <bit>
#include <utility>

#include "core/model/HalfRows.h"
#include "core/transform/ResampleKernels.h"
#include "core/transform/Samples.h"

namespace Orvi {

namespace {

constexpr int wordBits = 64;

int wordsOf(int width) { return (width + wordBits - 1) / wordBits; }

std::unique_ptr<Resampler> newKernel(Resample::FilterTypes type, double flatThreshold) {
  auto kernel = newResampleKernel(type, 1e-4);
  if (!kernel) kernel = std::make_unique<FlatResampler>(flatThreshold);
  return kernel;
}

BitonalModel const& bitonalModel(RowProviderInterface const* rows) {
  static BitonalModel const& withoutEntries = *new BitonalModel;
  auto const* model = dynamic_cast<BitonalModel const*>(rows->dataModel());
  return model ? *model : withoutEntries;
}

/// Adds to the sums of all pixels that are summed.
template <typename Sum>
void addBits(std::span<WeightedRow const> rows, BitonalGrays const& grays,
             std::vector<Sum>& sums, std::vector<char>* filled) {
  int const words = int(sums.size()) / wordBits;
  for (WeightedRow const& row : rows) {
    Sum const share = 255 * row.weight;
    for (int word = 0; word < words; ++word) {
      std::uint64_t bits = grays.summedBits(row.pixels, word);
      if (!bits) continue;
      if (filled) (*filled)[word] = true;
      Sum* const first = &sums[std::size_t(word) * wordBits];
      while (bits) {
        int const place = std::countl_zero(bits);
        first[place] += share;
        bits ^= std::uint64_t(1) << 63 >> place;
      }
    }
  }
}

}  // namespace

BitonalGrays::BitonalGrays(BitonalModel const& bitonal) {
  int const summed = bitonal.darkerBit().value_or(1);
  complement_ = summed ? 0 : ~std::uint64_t(0);
  for (int bit = 0; bit < 2; ++bit) bitGrays_[bit] = bitonal.colorOfBit(bit).gray();
  int const from = bitGrays_[!summed];
  int const to = bitGrays_[summed];
  for (int share = 0; share < 256; ++share)
    grays_[share] = (from * (255 - share) + to * share + 127) / 255;
  // A transparent background stays transparent.
  if (bitonal.colorOfBit(0).alpha() == 0) model_.setTransparent(bitGrays_[0]);
}

std::uint64_t BitonalGrays::summedBits(unsigned char const* row, int word) const {
  std::uint64_t bits;
  __builtin_memcpy(&bits, row + std::size_t(word) * sizeof bits, sizeof bits);
  if constexpr (std::endian::native == std::endian::little)
    bits = __builtin_bswap64(bits);
  return bits ^ complement_;
}

void BitonalGrays::convertColor(ImagePixel& color) const {
  if (color.pixelType != DataModelAttributes::PixelBitonal) return;
  color.pixelType = DataModelAttributes::PixelGray;
  color.value[0] = bitGrays_[color.value[0] != 0];
}

BitonalColumns::BitonalColumns(std::span<ContributerList const> columns)
    : columns_(columns) {
  // Beside the edges the ends of a list needn't be its outermost samples.
  for (ContributerList const& column : columns_) {
    auto const [first, last] = std::minmax_element(
        column.contributers, column.contributers + column.count,
        [](Contributer const& a, Contributer const& b) { return a.pixel < b.pixel; });
    ranges_.push_back({first->pixel / wordBits, last->pixel / wordBits});
  }
}

template <typename Sum>
void BitonalColumns::resample(std::vector<float> const& samples,
                              std::vector<char> const& filled, BitonalGrays const& grays,
                              unsigned char* out) const {
  Range const* range = ranges_.data();
  for (ContributerList const& column : columns_) {
    bool const empty = std::find(&filled[range->first], &filled[range->last] + 1, true) ==
                       &filled[range->last] + 1;
    ++range;
    Sum sum = 0.5;
    if (!empty)
      for (int k = 0; k < column.count; ++k)
        sum += samples[column.contributers[k].pixel] * column.contributers[k].weight;
    *out++ = grays[limited<255>(float(sum))];
  }
}

BitonalResampler::BitonalResampler(RowProviderInterface* input, Size size,
                                   Resample::FilterTypes type) {
  connectInput(input, BitonalModel());
  grays_.emplace(bitonalModel(this->input(0)));
  int const width = input->size().width;
  auto kernel = newKernel(type, 1e-4);
  table_.emplace(*kernel, width, size.width);
  columns_.emplace(table_->columns());
  filled_.resize(wordsOf(width));
  sums_.resize(filled_.size() * wordBits);
  samples_.resize(sums_.size());
  start(size, std::move(kernel), grays_->model());
}

void BitonalResampler::combineRows(std::span<WeightedRow const> rows,
                                   unsigned char* out) {
  std::fill(sums_.begin(), sums_.end(), 0);
  std::fill(filled_.begin(), filled_.end(), false);
  addBits(rows, *grays_, sums_, &filled_);
  // Between the passes the samples are half floats.
  Imath::half halves[wordBits];
  for (std::size_t word = 0; word < filled_.size(); ++word) {
    float* const samples = &samples_[word * wordBits];
    if (!filled_[word]) {
      std::fill_n(samples, wordBits, 0.0f);
      continue;
    }
    for (int i = 0; i < wordBits; ++i) samples[i] = float(sums_[word * wordBits + i]);
    floatToHalf(samples, halves, wordBits);
    halfToFloat(halves, samples, wordBits);
  }
  columns_->resample<double>(samples_, filled_, *grays_, out);
}

void BitonalResampler::convertColor(ImagePixel& color) const {
  ImageFilter::convertColor(color);
  grays_->convertColor(color);
}

BitonalXResampler::BitonalXResampler(RowProviderInterface* input, int width,
                                     Resample::FilterTypes type) {
  connectInput(input, BitonalModel());
  grays_.emplace(bitonalModel(this->input(0)));
  filled_.resize(wordsOf(inputWidth()));
  samples_.resize(filled_.size() * wordBits);
  start(width, newKernel(type, 1e-8), &grays_->model());
  columns_.emplace(columns());
}

void BitonalXResampler::resampleRow(unsigned char const* row, unsigned char* out) {
  for (std::size_t word = 0; word < filled_.size(); ++word) {
    std::uint64_t const bits = grays_->summedBits(row, int(word));
    filled_[word] = bits != 0;
    float* const samples = &samples_[word * wordBits];
    for (int i = 0; i < wordBits; ++i) samples[i] = bits >> (63 - i) & 1 ? 255.0f : 0.0f;
  }
  columns_->resample<float>(samples_, filled_, *grays_, out);
}

void BitonalXResampler::convertColor(ImagePixel& color) const {
  ImageFilter::convertColor(color);
  grays_->convertColor(color);
}

BitonalYResampler::BitonalYResampler(RowProviderInterface* input, int height,
                                     Resample::FilterTypes type) {
  connectInput(input, BitonalModel());
  grays_.emplace(bitonalModel(this->input(0)));
  int const width = input->size().width;
  sums_.resize(std::size_t(wordsOf(width)) * wordBits);
  start(Size(width, height), newKernel(type, 1e-8), grays_->model());
}

void BitonalYResampler::combineRows(std::span<WeightedRow const> rows,
                                    unsigned char* out) {
  std::fill(sums_.begin(), sums_.end(), 0.5f);
  addBits(rows, *grays_, sums_, nullptr);
  for (int x = 0; x < size().width; ++x) out[x] = (*grays_)[limited<255>(sums_[x])];
}

void BitonalYResampler::convertColor(ImagePixel& color) const {
  ImageFilter::convertColor(color);
  grays_->convertColor(color);
}

}  // namespace Orvi
