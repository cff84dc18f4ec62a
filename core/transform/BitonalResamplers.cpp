/*
 * Scales 1-bit images by adding up weighted ink and turning each sum into a mixture of the two
 * colours. All three filters make their input bitonal, build BitonalShades from its model and then
 * start their base class with a kernel. For each output row the ink is gathered as shares from 0
 * to 255, which BitonalShades looks up in a table. Pixels are handled in words of 64, so that
 * stretches without ink cost little.
 */
#include "core/transform/BitonalResamplers.h"

#include <Imath/half.h>

#include <algorithm>
#include <bit>
#include <utility>

#include "core/blit/BitWords.h"
#include "core/blit/PixelAccess.h"
#include "core/image/Ink.h"
#include "core/model/HalfRows.h"
#include "core/transform/ResampleKernels.h"
#include "core/transform/Samples.h"
#include "core/transform/VisibleColors.h"

namespace Orvi {

namespace {

constexpr int wordBits = 64;

// Rounds up: 100 pixels take 2 words, and the buffers then hold 128 entries. The surplus takes in
// whatever the padding bits add.
int wordsOf(int width) { return (width + wordBits - 1) / wordBits; }

// The threshold passed in is for the flat kernel alone, which steps in when the type has no other.
std::unique_ptr<Resampler> newKernel(Resample::FilterTypes type, double flatThreshold) {
  auto kernel = newResampleKernel(type, 1e-4);
  if (!kernel) kernel = std::make_unique<FlatResampler>(flatThreshold);
  return kernel;
}

BitonalModel const& bitonalModel(RowProviderInterface const* rows) {
  // The fallback is never deleted, so the reference stays good even while static objects are
  // destroyed at exit.
  static BitonalModel const& withoutEntries = *new BitonalModel;
  auto const* model = dynamic_cast<BitonalModel const*>(rows->dataModel());
  return model ? *model : withoutEntries;
}

/// Adds to the sums of all pixels that are summed.
template <typename Sum>
void addBits(std::span<WeightedRow const> rows, BitonalShades const& shades,
             std::vector<Sum>& sums, std::vector<char>* filled) {
  int const words = int(sums.size()) / wordBits;
  for (WeightedRow const& row : rows) {
    // With weights that add up to 1, a pixel that is ink in all rows reaches 255.
    Sum const share = 255 * row.weight;
    for (int word = 0; word < words; ++word) {
      std::uint64_t bits = shades.summedBits(row.pixels, word);
      if (!bits) continue;
      if (filled) (*filled)[word] = true;
      Sum* const first = &sums[std::size_t(word) * wordBits];
      while (bits) {
        // The first pixel of a word is its highest bit, so the number of leading zeros is the
        // pixel's place. Clearing that bit leads on to the next one, and the loop runs once for
        // each ink pixel instead of 64 times.
        int const place = std::countl_zero(bits);
        first[place] += share;
        bits ^= std::uint64_t(1) << 63 >> place;
      }
    }
  }
}

}  // namespace

std::unique_ptr<RgbModel const> mixtureOf(BitonalModel const& bitonal) {
  for (int bit = 0; bit < 2; ++bit) {
    RgbColor const color = bitonal.colorOfBit(bit);
    int const gray = color.gray();
    // A colour equals the grey made from it when its channels agree and it is opaque; a single one
    // that differs calls for RGBA.
    if (color != RgbColor(gray, gray, gray)) return std::make_unique<RgbModel>();
  }
  return std::make_unique<RgbGrayModel>();
}

BitonalShades::BitonalShades(BitonalModel const& bitonal)
    : model_(mixtureOf(bitonal)), colors_{bitonal.colorOfBit(0), bitonal.colorOfBit(1)} {
  // Where ink is the bit 0, all bits are flipped on loading, so that a set bit means ink from
  // there on.
  int const ink = bitOf(Ink::Dark, bitonal);
  complement_ = ink ? 0 : ~std::uint64_t(0);
  auto const channelsOf = [&](int bit) {
    std::uint32_t const pixel = colors_[bit];
    return channelsAt(reinterpret_cast<std::uint8_t const*>(&pixel));
  };
  Channels const ground = channelsOf(!ink), drawn = channelsOf(ink);
  // A share of 51 is a fifth of ink: black on white gives 204. The 0.5 makes the cut to int round.
  for (int share = 0; share < 256; ++share) {
    VisibleSum sum;
    sum.add(ground, float(255 - share) / 255);
    sum.add(drawn, float(share) / 255);
    Channels const mixed = sum.mixed(0.5f) + 0.5f;
    shades_[share] = RgbColor(int(mixed[0]), int(mixed[1]), int(mixed[2]), int(mixed[3]));
  }
}

void BitonalShades::draw(std::span<unsigned char const> shares,
                         unsigned char* out) const {
  // In a grey mixture the colour channels are equal, so the low byte of a shade is the grey.
  if (model_->dataModelType() == DataModelAttributes::TypeRgbGray)
    for (unsigned char const share : shares) *out++ = std::uint8_t(shades_[share]);
  else
    for (std::size_t i = 0; i < shares.size(); ++i)
      storePixel(out, std::ptrdiff_t(i), shades_[shares[i]]);
}

std::uint64_t BitonalShades::summedBits(unsigned char const* row, int word) const {
  return OneBit::loadWord(row + std::size_t(word) * 8) ^ complement_;
}

void BitonalShades::convertColor(ImagePixel& color) const {
  if (color.pixelType != DataModelAttributes::PixelBitonal) return;
  // The colour is read before the pixel is replaced by one of the new type.
  RgbColor const shown = colors_[color.value[0] != 0];
  color = ImagePixel(model_->pixelType());
  if (color.pixelType == DataModelAttributes::PixelGray)
    color.set(std::uint8_t(shown.gray()));
  else
    color.set(std::uint32_t(shown));
}

BitonalColumns::BitonalColumns(std::span<ContributerList const> columns)
    : columns_(columns) {
  // Beside the edges the ends of a list needn't be its outermost samples.
  for (ContributerList const& column : columns_) {
    // The minimum and maximum are dereferenced, so each list needs at least one sample. Samples 60
    // to 70 give the blocks 0 to 1.
    auto const [first, last] = std::minmax_element(
        column.contributers, column.contributers + column.count,
        [](Contributer const& a, Contributer const& b) { return a.pixel < b.pixel; });
    ranges_.push_back({first->pixel / wordBits, last->pixel / wordBits});
  }
}

template <typename Sum>
void BitonalColumns::resample(std::vector<float> const& samples,
                              std::vector<char> const& filled,
                              std::vector<unsigned char>& shares) const {
  shares.resize(columns_.size());
  unsigned char* out = shares.data();
  Range const* range = ranges_.data();
  for (ContributerList const& column : columns_) {
    // The range includes its last block, hence the + 1. If none of its blocks has ink, the sum
    // stays at 0.5 and the share is 0.
    bool const empty = std::find(&filled[range->first], &filled[range->last] + 1, true) ==
                       &filled[range->last] + 1;
    ++range;
    Sum sum = 0.5;
    if (!empty)
      for (int k = 0; k < column.count; ++k)
        sum += samples[column.contributers[k].pixel] * column.contributers[k].weight;
    *out++ = std::uint8_t(limited<255>(float(sum)));
  }
}

BitonalResampler::BitonalResampler(RowProviderInterface* input, Size size,
                                   Resample::FilterTypes type) {
  connectInput(input, BitonalModel());
  // The model comes from input(0), not from the parameter, since a conversion to bitonal may have
  // been put in between.
  shades_.emplace(bitonalModel(this->input(0)));
  int const width = input->size().width;
  auto kernel = newKernel(type, 1e-4);
  // The table needs the kernel before start takes it over, and columns_ merely views the table's
  // lists, so table_ must outlive it unchanged.
  table_.emplace(*kernel, width, size.width);
  columns_.emplace(table_->columns());
  filled_.resize(wordsOf(width));
  sums_.resize(filled_.size() * wordBits);
  samples_.resize(sums_.size());
  start(size, std::move(kernel), shades_->model());
}

void BitonalResampler::combineRows(std::span<WeightedRow const> rows,
                                   unsigned char* out) {
  // The buffers are shared by all rows, so what the last one left has to go first.
  std::fill(sums_.begin(), sums_.end(), 0);
  std::fill(filled_.begin(), filled_.end(), false);
  addBits(rows, *shades_, sums_, &filled_);
  // Between the passes the samples are half floats.
  Imath::half halves[wordBits];
  for (std::size_t word = 0; word < filled_.size(); ++word) {
    float* const samples = &samples_[word * wordBits];
    // samples_ still holds the previous row here, so blocks without ink are set to 0.
    if (!filled_[word]) {
      std::fill_n(samples, wordBits, 0.0f);
      continue;
    }
    for (int i = 0; i < wordBits; ++i) samples[i] = float(sums_[word * wordBits + i]);
    // The way there and back rounds the sums to what a half float can hold: 200.3 becomes 200.25,
    // as the steps are 1/8 between 128 and 256.
    floatToHalf(samples, halves, wordBits);
    halfToFloat(halves, samples, wordBits);
  }
  columns_->resample<double>(samples_, filled_, shares_);
  shades_->draw(shares_, out);
}

void BitonalResampler::convertColor(ImagePixel& color) const {
  // The base class goes first; what is bitonal after it is then changed to the colour that the bit
  // has in the output.
  ImageFilter::convertColor(color);
  shades_->convertColor(color);
}

BitonalXResampler::BitonalXResampler(RowProviderInterface* input, int width,
                                     Resample::FilterTypes type) {
  connectInput(input, BitonalModel());
  shades_.emplace(bitonalModel(this->input(0)));
  filled_.resize(wordsOf(inputWidth()));
  samples_.resize(filled_.size() * wordBits);
  start(width, newKernel(type, 1e-8), &shades_->model());
  // The lists of columns() are viewed after start has been given the kernel and width they depend
  // on.
  columns_.emplace(columns());
}

void BitonalXResampler::resampleRow(unsigned char const* row, unsigned char* out) {
  for (std::size_t word = 0; word < filled_.size(); ++word) {
    std::uint64_t const bits = shades_->summedBits(row, int(word));
    filled_[word] = bits != 0;
    float* const samples = &samples_[word * wordBits];
    // Pixel i is bit 63 - i. Every block is written, empty ones too, so nothing is left over from
    // the row before.
    for (int i = 0; i < wordBits; ++i) samples[i] = bits >> (63 - i) & 1 ? 255.0f : 0.0f;
  }
  columns_->resample<float>(samples_, filled_, shares_);
  shades_->draw(shares_, out);
}

void BitonalXResampler::convertColor(ImagePixel& color) const {
  ImageFilter::convertColor(color);
  shades_->convertColor(color);
}

BitonalYResampler::BitonalYResampler(RowProviderInterface* input, int height,
                                     Resample::FilterTypes type) {
  connectInput(input, BitonalModel());
  shades_.emplace(bitonalModel(this->input(0)));
  int const width = input->size().width;
  sums_.resize(std::size_t(wordsOf(width)) * wordBits);
  // The shares are exactly as many as the output's pixels, while the sums are rounded up to words.
  // This keeps padding out of the drawn row.
  shares_.resize(width);
  start(Size(width, height), newKernel(type, 1e-8), shades_->model());
}

void BitonalYResampler::combineRows(std::span<WeightedRow const> rows,
                                    unsigned char* out) {
  // Starting at 0.5 makes the later cut to a byte round. limited comes before that cut, because a
  // sum beyond 255 wouldn't fit.
  std::fill(sums_.begin(), sums_.end(), 0.5f);
  addBits(rows, *shades_, sums_, nullptr);
  for (std::size_t x = 0; x < shares_.size(); ++x)
    shares_[x] = std::uint8_t(limited<255>(sums_[x]));
  shades_->draw(shares_, out);
}

void BitonalYResampler::convertColor(ImagePixel& color) const {
  ImageFilter::convertColor(color);
  shades_->convertColor(color);
}

}  // namespace Orvi
