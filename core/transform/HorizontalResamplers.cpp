/*
 * Changes the length of rows by weighted sums of source samples, with one class for each kind of
 * pixel. A constructor connects the input, then calls start(), which sets the output size and
 * builds the table of contributors, and lastly sizes its own buffers. getNextRow() reads an input
 * row and passes it to resampleRow(), which walks through the table. Most classes widen the
 * samples to float first and sum the columns in blocks; others go column by column, for gaps,
 * packed fields or sums in double precision. The buffers are reused from row to row.
 */
#include "core/transform/HorizontalResamplers.h"

#include <Imath/half.h>

#include <algorithm>
#include <limits>
#include <utility>

#include "core/model/ColorTable.h"
#include "core/model/HalfRows.h"
#include "core/model/RgbGrayModel.h"
#include "core/model/RgbModel.h"
#include "core/model/RgbModel16f.h"
#include "core/model/RgbModel16i.h"
#include "core/model/RgbModel32f.h"
#include "core/model/RgbModel5b.h"
#include "core/transform/MissingData.h"
#include "core/transform/ResampleKernels.h"
#include "core/transform/RoomBehindRow.h"
#include "core/transform/VisibleColors.h"

namespace Orvi {

namespace {

using Imath::half;

using Doubles = double __attribute__((vector_size(32)));

// The size of `floats` decides how many samples are read, so it has to be set to the row's length
// before. Whole numbers of 8 and 16 bits fit a float exactly.
template <typename Sample>
void toFloats(unsigned char const* row, std::vector<float>& floats) {
  auto const* samples = reinterpret_cast<Sample const*>(row);
  for (std::size_t i = 0; i < floats.size(); ++i) floats[i] = samples[i];
}

std::span<Contributer const> contributersOf(ContributerList const& list) {
  return {list.contributers, std::size_t(list.count)};
}

/// So many columns are summed before their results are made, all at once.
constexpr std::size_t blockSize = 64;

/// The sums of some columns, each from `start` on. `sampleAt(pixel)` is what counts for a
/// column. Two are summed side by side: neither waits for the other's additions.
template <typename Sum, typename SampleAt>
void sumColumns(std::span<ContributerList const> columns, Sum const& start,
                SampleAt sampleAt, Sum* sums) {
  std::size_t i = 0;
  for (; i + 1 < columns.size(); i += 2) {
    Contributer const* first = columns[i].contributers;
    Contributer const* second = columns[i + 1].contributers;
    // Lists may differ in length. With 5 and 7 contributors, five steps run side by side and the
    // last two are added to the second sum alone. Each sum still adds in the order of its own
    // list, as it would without a partner.
    int const both = std::min(columns[i].count, columns[i + 1].count);
    Sum one = start, other = start;
    for (int k = 0; k < both; ++k) {
      one += sampleAt(first[k].pixel) * first[k].weight;
      other += sampleAt(second[k].pixel) * second[k].weight;
    }
    for (int k = both; k < columns[i].count; ++k)
      one += sampleAt(first[k].pixel) * first[k].weight;
    for (int k = both; k < columns[i + 1].count; ++k)
      other += sampleAt(second[k].pixel) * second[k].weight;
    sums[i] = one, sums[i + 1] = other;
  }
  // An odd number of columns leaves one without a partner.
  for (; i < columns.size(); ++i) {
    Sum sum = start;
    for (Contributer const& from : contributersOf(columns[i]))
      sum += sampleAt(from.pixel) * from.weight;
    sums[i] = sum;
  }
}

/// `finish` makes a result of a sum.
template <typename Sum, typename Sample, typename Result, typename Finish>
void resampleSamples(std::span<ContributerList const> columns, Sample const* samples,
                     Sum start, Result* out, Finish finish) {
  Sum sums[blockSize];
  // A row of 150 columns is done in blocks of 64, 64 and 22, so the sums need a small fixed array
  // whatever the width. `start` goes into each sum from the beginning; with 0.5, cutting off the
  // fraction in `finish` rounds to the nearest number.
  while (!columns.empty()) {
    std::size_t const count = std::min(columns.size(), blockSize);
    sumColumns<Sum>(
        columns.first(count), start, [&](int pixel) { return Sum(samples[pixel]); },
        sums);
    for (std::size_t i = 0; i < count; ++i) out[i] = finish(sums[i]);
    columns = columns.subspan(count);
    out += count;
  }
}

template <typename Result, typename Finish>
void resamplePixels(std::span<ContributerList const> columns, float const* samples,
                    float start, Result* out, Finish finish) {
  Channels sums[blockSize];
  while (!columns.empty()) {
    std::size_t const count = std::min(columns.size(), blockSize);
    sumColumns(
        columns.first(count), Channels{start, start, start, start},
        [&](int pixel) {
          Channels channels;
          // Copied because a vector of floats is not bound to start at a multiple of 16 bytes,
          // which a direct read as Channels would rely on.
          __builtin_memcpy(&channels, samples + 4 * std::size_t(pixel), sizeof channels);
          return channels;
        },
        sums);
    // From here on the sums are a flat run of floats, four to a column, so that `finish` can treat
    // one channel at a time.
    auto const* const channels = reinterpret_cast<float const*>(sums);
    for (std::size_t i = 0; i < 4 * count; ++i) out[i] = finish(channels[i]);
    columns = columns.subspan(count);
    out += 4 * count;
  }
}

/// RGBA pixels whose alphas differ. Sums are cut off, after `start` was added.
template <typename Result, typename Finish>
void resampleVisible(std::span<ContributerList const> columns, float const* samples,
                     float start, Result* out, Finish finish) {
  for (ContributerList const& column : columns) {
    VisibleSum sum;
    for (Contributer const& from : contributersOf(column))
      sum.add(channelsAt(samples + 4 * std::size_t(from.pixel)), from.weight);
    // `start` is added after the mixing, not put into the sum beforehand as in sumColumns(), so
    // that mixed() works on the bare weighted samples.
    Channels const pixel = sum.mixed(1 - start) + start;
    for (int channel = 0; channel < 4; ++channel) *out++ = Result(finish(pixel[channel]));
  }
}

/// RGBA pixels of whole numbers.
template <typename Sample, typename Finish>
void resampleColors(std::span<ContributerList const> columns, DataModel const& model,
                    unsigned char const* row, std::vector<float>& samples, float start,
                    unsigned char* out, Finish finish) {
  auto const* const pixels = reinterpret_cast<Sample const*>(row);
  auto* const results = reinterpret_cast<Sample*>(out);
  toFloats<Sample>(row, samples);
  // Decided anew for each row, on the samples as they came in. A model without alpha, or a row
  // whose alphas are all the same, takes the faster way in blocks; just a row with differing
  // alphas is mixed pixel by pixel.
  if (hasAlpha(model) && alphaOfAll(pixels, int(samples.size() / 4)) == unequalAlphas)
    resampleVisible(columns, samples.data(), start, results, finish);
  else
    resamplePixels(columns, samples.data(), start, results, finish);
}

}  // namespace

HorizontalResampler::~HorizontalResampler() = default;

void HorizontalResampler::start(int width, std::unique_ptr<Resampler const> kernel,
                                DataModel const* model) {
  RowProviderInterface* connected = input(0);
  Size const from = connected->size();
  // Without a model of its own the output keeps that of the connected input, which is the
  // converted one where the constructor asked for a conversion.
  init(Size(width, from.height), model ? *model : *connected->dataModel());
  rowsRemaining_ = from.height;
  // Bits are read in words.
  inputRow_.setSize(bytesWithRoom(*connected, 8));
  setInput(connected);
  // A missing kernel leaves the table empty. The object can still be made then, but isValid()
  // answers false and getNextRow() goes to refuseRows().
  if (kernel) table_.emplace(*kernel, from.width, width);
}

void HorizontalResampler::getNextRow(DataBuffer& row) {
  if (!table_) refuseRows();
  input(0)->getNextRow(inputRow_);
  clearPadding(row);
  resampleRow(inputRow_.dataPtr(), row.dataPtr());
  --rowsRemaining_;
}

int HorizontalResampler::rowsRemaining() { return rowsRemaining_; }

bool HorizontalResampler::isValid() const { return table_ && ImageFilter::isValid(); }

void HorizontalResampler::skipNextRow(DataBuffer&) {
  if (rowsRemaining_ == 0) return;
  // The input's row goes into inputRow_, which has the room for it. The caller's buffer is meant
  // for output rows and may be shorter.
  XResampler::skipNextRow(inputRow_);
  // The rows are counted here and not asked of the input, so a skipped row has to be counted off
  // just like a delivered one.
  --rowsRemaining_;
}

GrayXResampler::GrayXResampler(RowProviderInterface* input, int width,
                               Resample::FilterTypes type) {
  connectInput(input, RgbGrayModel());
  start(width, newResampleKernel(type, 1e-4));
  samples_.resize(inputWidth());
}

void GrayXResampler::resampleRow(unsigned char const* row, unsigned char* out) {
  toFloats<unsigned char>(row, samples_);
  // Starting at 0.5 rounds: a sum of 99.7 becomes 100.2 and is cut to 100.
  resampleSamples(columns(), samples_.data(), 0.5f, out, limited<255>);
}

// The range is taken from the input before anything is connected, so `input` must not be null.
// resampleRow() takes the row for one 16-bit sample a pixel; the range chooses between signed and
// unsigned.
Data16XResampler::Data16XResampler(RowProviderInterface* input, int width,
                                   Resample::FilterTypes type)
    : range_(*input->dataModel()) {
  connectInput(input);
  start(width, newResampleKernel(type, 1e-6));
  samples_.resize(inputWidth());
}

void Data16XResampler::resampleRow(unsigned char const* row, unsigned char* out) {
  // The type of `results` fixes how samples are read as well as written. It matters: the same 16
  // bits are -1 when signed and 65535 when not.
  auto const resample = [&]<typename Sample>(Sample* results) {
    toFloats<Sample>(row, samples_);
    resampleSamples(columns(), samples_.data(), range_.start(), results,
                    [&](float sum) { return sampleOf<Sample>(sum, range_); });
  };
  if (range_.isSigned)
    resample(reinterpret_cast<std::int16_t*>(out));
  else
    resample(reinterpret_cast<std::uint16_t*>(out));
}

Data32XResampler::Data32XResampler(RowProviderInterface* input, int width,
                                   Resample::FilterTypes type)
    : range_(*input->dataModel()) {
  connectInput(input);
  start(width, newResampleKernel(type, 1e-6));
}

void Data32XResampler::resampleRow(unsigned char const* row, unsigned char* out) {
  // In double precision: a float doesn't hold every 32-bit sample.
  auto const resample = [&]<typename Sample>(Sample* results) {
    // The samples are taken straight from the row, with no copy as floats in between. In a float
    // 16777217 would already have become 16777216.
    resampleSamples(columns(), reinterpret_cast<Sample const*>(row),
                    double(range_.start()), results,
                    [&](double sum) { return sampleOf<Sample>(sum, range_); });
  };
  if (range_.isSigned)
    resample(reinterpret_cast<std::int32_t*>(out));
  else
    resample(reinterpret_cast<std::uint32_t*>(out));
}

HalfXResampler::HalfXResampler(RowProviderInterface* input, int width,
                               Resample::FilterTypes type) {
  connectInput(input);
  start(width, newResampleKernel(type, 1e-6));
  samples_.resize(inputWidth());
  sums_.resize(width);
}

void HalfXResampler::resampleRow(unsigned char const* row, unsigned char* out) {
  halfToFloat(reinterpret_cast<half const*>(row), samples_.data(), int(samples_.size()));
  // The highest half is 65504, and a kernel with negative weights can overshoot it. So the sums
  // are limited while they are still floats, and packed afterwards. They start at 0, since no
  // whole numbers are made.
  resampleSamples(columns(), samples_.data(), 0.0f, sums_.data(), limitedToHalf);
  floatToHalf(sums_.data(), reinterpret_cast<half*>(out), int(sums_.size()));
}

Float32XResampler::Float32XResampler(RowProviderInterface* input, int width,
                                     Resample::FilterTypes type, float const* noData) {
  // The value is copied, so the pointer need not outlive the constructor. Null leaves noData_ at
  // its initial value.
  if (noData) noData_ = *noData;
  connectInput(input);
  start(width, newResampleKernel(type, 1e-10));
}

void Float32XResampler::resampleRow(unsigned char const* row, unsigned char* out) {
  auto const* samples = reinterpret_cast<float const*>(row);
  auto* result = reinterpret_cast<float*>(out);
  for (ContributerList const& column : columns()) {
    // Samples and weights are passed as functions of k, together with noData_, so that
    // resampleWithGaps() can look at each sample before it counts.
    Contributer const* from = column.contributers;
    *result++ = resampleWithGaps(
        column.count, [&](int k) { return samples[from[k].pixel]; },
        [&](int k) { return from[k].weight; }, noData_);
  }
}

RgbXResampler::RgbXResampler(RowProviderInterface* input, int width,
                             Resample::FilterTypes type, bool) {
  connectAs(input, RgbModel());
  start(width, newResampleKernel(type, 1e-4));
  samples_.resize(4 * std::size_t(inputWidth()));
}

void RgbXResampler::resampleRow(unsigned char const* row, unsigned char* out) {
  resampleColors<unsigned char>(columns(), *dataModel(), row, samples_, 0.5f, out,
                                limited<255>);
}

Rgb5bXResampler::Rgb5bXResampler(RowProviderInterface* input, int width,
                                 Resample::FilterTypes type, bool) {
  connectAs(input, RgbModel5b(RgbModelAttributes::Rgba, DataModelAttributes::OrderRgb,
                              DataModelAttributes::Fields555));
  start(width, newResampleKernel(type, 1e-4));
}

void Rgb5bXResampler::resampleRow(unsigned char const* row, unsigned char* out) {
  PackedFields const fields(dataModel()->bitFields());
  auto const* pixels = reinterpret_cast<std::uint16_t const*>(row);
  auto* result = reinterpret_cast<std::uint16_t*>(out);
  for (ContributerList const& column : columns()) {
    // Each result starts with the alpha bits of the layout, and the colour fields are added to
    // them. The alpha of the source pixels isn't read.
    unsigned word = fields.alpha;
    for (PackedField const& field : fields.colors) {
      // The sum is rounded to a half after every addition; between 16 and 32 a half has steps of
      // 1/64. A float in its place could change results. It starts at 0.5, like the other sums
      // that end as whole numbers.
      half sum = 0.5f;
      for (int k = 0; k < column.count; ++k)
        sum = field.of(pixels[column.contributers[k].pixel]) *
                  column.contributers[k].weight +
              float(sum);
      word |= field.packed(sum);
    }
    *result++ = std::uint16_t(word);
  }
}

RgbFloatXResampler::RgbFloatXResampler(RowProviderInterface* input, int width,
                                       Resample::FilterTypes type) {
  connectAs(input, RgbModel32f(RgbModelAttributes::Rgba, DataModelAttributes::OrderBgr));
  start(width, newResampleKernel(type, 1e-8));
}

void RgbFloatXResampler::resampleRow(unsigned char const* row, unsigned char* out) {
  auto* result = reinterpret_cast<float*>(out);
  for (ContributerList const& column : columns()) {
    Doubles sum = {};
    for (int k = 0; k < column.count; ++k) {
      Channels pixel;
      // A pixel is four floats, hence 16 bytes. The position is counted in std::size_t, so that it
      // doesn't overflow an int in long rows.
      __builtin_memcpy(&pixel, row + 16 * std::size_t(column.contributers[k].pixel),
                       sizeof pixel);
      // The products are made in float and widened before they are added. Small contributions next
      // to large ones thus aren't lost in the sum, as they could be in a float.
      sum += __builtin_convertvector(pixel * column.contributers[k].weight, Doubles);
    }
    for (int channel = 0; channel < 4; ++channel)
      *result++ = limitedToFloat(sum[channel]);
  }
}

RgbHalfXResampler::RgbHalfXResampler(RowProviderInterface* input, int width,
                                     Resample::FilterTypes type) {
  connectAs(input, RgbModel16f());
  start(width, newResampleKernel(type, 1e-8));
  samples_.resize(4 * std::size_t(inputWidth()));
  sums_.resize(4 * std::size_t(width));
}

void RgbHalfXResampler::resampleRow(unsigned char const* row, unsigned char* out) {
  halfToFloat(reinterpret_cast<half const*>(row), samples_.data(), int(samples_.size()));
  // All four channels are summed with the same weights, alpha like the colours, whether or not the
  // alphas differ. `finish` passes the sums on, as they are packed into halves in one go below.
  resamplePixels(columns(), samples_.data(), 0.0f, sums_.data(),
                 [](float sum) { return sum; });
  floatToHalf(sums_.data(), reinterpret_cast<half*>(out), int(sums_.size()));
}

RgbInt16XResampler::RgbInt16XResampler(RowProviderInterface* input, int width,
                                       Resample::FilterTypes type) {
  connectAs(input, RgbModel16i(RgbModelAttributes::Rgba, DataModelAttributes::OrderBgr));
  start(width, newResampleKernel(type, 1e-8));
  samples_.resize(4 * std::size_t(inputWidth()));
}

void RgbInt16XResampler::resampleRow(unsigned char const* row, unsigned char* out) {
  // Between 32768 and 65536 a float has steps of 1/256, fine enough to round by adding 0.5:
  // 65534.75 becomes 65535.25 and is cut to 65535.
  resampleColors<std::uint16_t>(columns(), *dataModel(), row, samples_, 0.5f, out,
                                limited<65535>);
}

}  // namespace Orvi
